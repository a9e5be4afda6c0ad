import { isGone } from './is-gone.ts';

/**
 * A button that removes itself, or the row that it stands in, would take the keyboard with it: from then on keys reach
 * nothing. What is left round it gets the focus instead, so that they scroll it and Tab goes on from there. A button that
 * only rests while its work runs gets it back.
 */
export function keepFocus(): () => void {
  /** Where the focus was before it went into a dialog: what had opened that may be gone when it closes. */
  let outsideDialogs: HTMLElement[] = [];
  const onFocusOut = ({ target, relatedTarget }: FocusEvent) => {
    const left = target as HTMLElement;
    const around = ancestorsOf(left);
    if (!left.closest('dialog')) outsideDialogs = around;
    if (relatedTarget) return;
    // By then whoever has a better place for it has put it there.
    requestAnimationFrame(() => {
      if (left.matches(':disabled')) focusOnceEnabled(left);
      if (!isGone(left) || document.activeElement !== document.body) return;
      const rest = [...around, ...outsideDialogs].find((element) => !isGone(element));
      if (rest) focusForNow(rest);
    });
  };
  document.addEventListener('focusout', onFocusOut);
  return () => document.removeEventListener('focusout', onFocusOut);
}

function ancestorsOf(element: HTMLElement): HTMLElement[] {
  const ancestors: HTMLElement[] = [];
  for (let next = element.parentElement; next && next !== document.body; next = next.parentElement)
    ancestors.push(next);
  return ancestors;
}

/** Unless the user has gone on by then: the next Enter tries again what was refused. */
function focusOnceEnabled(control: HTMLElement): void {
  const observer = new MutationObserver(() => {
    if (control.matches(':disabled')) return;
    observer.disconnect();
    if (document.activeElement === document.body) control.focus({ preventScroll: true });
  });
  observer.observe(control, { attributeFilter: ['disabled'] });
}

/** It can't be reached by keys otherwise, and shows no sign of the focus. */
function focusForNow(element: HTMLElement): void {
  if (!element.hasAttribute('tabindex')) {
    element.tabIndex = -1;
    element.dataset.focusKept = '';
    element.addEventListener(
      'blur',
      () => {
        element.removeAttribute('tabindex');
        delete element.dataset.focusKept;
      },
      { once: true },
    );
  }
  element.focus({ preventScroll: true });
}
