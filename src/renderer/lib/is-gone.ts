/** Whether nobody sees the element any more; a dialog that has been closed may still fade. */
export const isGone = (element: Element): boolean =>
  !element.checkVisibility() || element.closest('dialog:not([open])') !== null;
