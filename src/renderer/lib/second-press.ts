import { isGone } from './is-gone.ts';

/**
 * The second press of a double click selects text. Where the first one took its button away, or the whole page with it,
 * that would be all of what stands there now.
 */
export function ignoreSecondPress(): () => void {
  let pressed: Element | null = null;
  const onMouseDown = (event: MouseEvent) => {
    if (event.detail > 1 && pressed && isGone(pressed)) event.preventDefault();
    else pressed = event.target as Element;
  };
  document.addEventListener('mousedown', onMouseDown, { capture: true });
  return () => document.removeEventListener('mousedown', onMouseDown, { capture: true });
}
