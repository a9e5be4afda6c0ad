const EDITING_KEYS = new Set(['a', 'c', 'v', 'x', 'y', 'z']);
const ZOOM_KEYS = new Set(['+', '-', '=', '0']);

/** Keys that mean something to a browser and nothing to a desktop program: new tabs, printing, reloading, history. */
function isBrowserKey({ key, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean {
  if (/^F\d+$/.test(key)) return true;
  // Ctrl and Alt together write characters on many keyboards.
  if ((ctrlKey || metaKey) && !altKey) {
    return key.length === 1 && !EDITING_KEYS.has(key.toLowerCase()) && !ZOOM_KEYS.has(key);
  }
  return altKey && !ctrlKey && !metaKey && ['ArrowLeft', 'ArrowRight', 'Home'].includes(key);
}

function isTextField(target: EventTarget | undefined): boolean {
  return (
    target instanceof HTMLInputElement ||
    target instanceof HTMLTextAreaElement ||
    (target instanceof HTMLElement && target.isContentEditable)
  );
}

/** An editor has commands on some of these keys, and passes over those that are taken already. */
function isEditor(target: EventTarget | undefined): boolean {
  return target instanceof Element && target.closest('[contenteditable]') !== null;
}

/** Takes the browser's own commands from the window; the page's shortcuts go on working. */
export function quietBrowserKeys(): void {
  const take = (event: KeyboardEvent) => {
    if (isBrowserKey(event)) event.preventDefault();
  };
  // On their way down, since menus stop some keys on their way up.
  addEventListener('keydown', (event) => isEditor(event.composedPath()[0]) || take(event), true);
  addEventListener('keydown', take);
  addEventListener(
    'contextmenu',
    (event) => {
      if (!isTextField(event.composedPath()[0])) event.preventDefault();
    },
    true,
  );
  window.print = () => {};
}
