import type { Clipboard } from '../shell/shell.ts';
import type { Registry } from './registry.ts';

export function registerClipboardHandlers({ handle }: Registry, clipboard: Clipboard): void {
  handle('clipboard.writeImage', async ({ mime, data }) => {
    try {
      await clipboard.writeImage(data);
    } catch (error) {
      throw new Error(`clipboard.writeImage (${mime}): ${(error as Error).message}`, { cause: error });
    }
  });
}
