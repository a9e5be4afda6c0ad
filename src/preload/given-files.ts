type FilePaths = (files: File[]) => Promise<string[]>;

/**
 * Knows where the files lie that the user drops or chooses. The page asks for a path while it handles the event, and
 * the browser tells it only after a while: so the event is held back until the paths are known, and then repeated.
 */
export function watchGivenFiles(filePaths: FilePaths): (file: File) => string {
  const paths = new WeakMap<File, string>();

  async function learnPaths(files: File[]): Promise<void> {
    const found = await filePaths(files);
    files.forEach((file, i) => {
      paths.set(file, found[i] ?? '');
    });
  }

  function holdBack(event: Event, files: File[], repeat: () => Event): void {
    const target = event.composedPath()[0]!;
    event.stopImmediatePropagation();
    learnPaths(files)
      .catch(reportError)
      .finally(() => target.dispatchEvent(repeat()));
  }

  addEventListener(
    'drop',
    (event) => {
      const files = [...(event.dataTransfer?.files ?? [])];
      if (!event.isTrusted || files.length === 0) return;
      event.preventDefault();
      const { clientX, clientY, ctrlKey, shiftKey, altKey, metaKey } = event;
      holdBack(event, files, () => {
        const dataTransfer = new DataTransfer();
        for (const file of files) dataTransfer.items.add(file);
        const init = { bubbles: true, cancelable: true, composed: true, dataTransfer };
        return new DragEvent('drop', { ...init, clientX, clientY, ctrlKey, shiftKey, altKey, metaKey });
      });
    },
    true,
  );

  addEventListener(
    'change',
    (event) => {
      const input = event.composedPath()[0];
      if (!event.isTrusted || !(input instanceof HTMLInputElement) || !input.files?.length) return;
      holdBack(event, [...input.files], () => new Event('change', { bubbles: true }));
    },
    true,
  );

  // A file that misses its place would be opened in the window.
  for (const type of ['dragover', 'drop'] as const) addEventListener(type, (event) => event.preventDefault());

  return (file) => paths.get(file) ?? '';
}
