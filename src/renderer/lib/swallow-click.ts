/** The end of a drag isn't a click, too. The click, if there is one, comes with the release of the button. */
export function swallowClick({ isReleased }: { isReleased: boolean }): void {
  const swallow = (event: MouseEvent) => {
    event.preventDefault();
    event.stopPropagation();
  };
  window.addEventListener('click', swallow, { capture: true, once: true });
  const stop = () => setTimeout(() => window.removeEventListener('click', swallow, { capture: true }));
  if (isReleased) stop();
  else window.addEventListener('pointerup', stop, { capture: true, once: true });
}
