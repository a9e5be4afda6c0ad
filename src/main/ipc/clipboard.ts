/*
 * Copies an image to the clipboard through the desktop. The MIME type is used only in the error
 * text.
 */
import { desktop } from '../desktop.ts';
import type { Registry } from './registry.ts';

export function registerClipboardHandlers({ handle }: Registry): void {
  handle('clipboard.writeImage', async ({ mime, data }) => {
    try {
      await desktop().clipboard.writeImage(data);
    } catch (error) {
      // Keeps the first error as the cause.
      throw new Error(`clipboard.writeImage (${mime}): ${(error as Error).message}`, { cause: error });
    }
  });
}
