import type { MainProcess } from './main-process.ts';

/** Only a page can write to the system's clipboard. */
export function offerClipboard(main: MainProcess): void {
  main.answer('write text', (text: string) => navigator.clipboard.writeText(text));
  main.answer('write png', (png: Uint8Array<ArrayBuffer>) =>
    navigator.clipboard.write([new ClipboardItem({ 'image/png': new Blob([png], { type: 'image/png' }) })]),
  );
}
