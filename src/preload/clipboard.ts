import type { MainProcess } from './main-process.ts';

/** The clipboard takes no other kind of image. */
async function toPng(image: Blob): Promise<Blob> {
  const bitmap = await createImageBitmap(image).catch(() => {
    throw new Error('The bytes could not be decoded as an image.');
  });
  const canvas = new OffscreenCanvas(bitmap.width, bitmap.height);
  canvas.getContext('bitmaprenderer')?.transferFromImageBitmap(bitmap);
  return canvas.convertToBlob({ type: 'image/png' });
}

/** Only a page can write to the system's clipboard. */
export function offerClipboard(main: MainProcess): void {
  main.answer('write text', (text: string) => navigator.clipboard.writeText(text));
  main.answer('write image', async (image: Uint8Array<ArrayBuffer>) => {
    const png = await toPng(new Blob([image]));
    await navigator.clipboard.write([new ClipboardItem({ 'image/png': png })]);
  });
}
