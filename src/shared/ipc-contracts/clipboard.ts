/*
 * Checks an image for the clipboard; its bytes must be a real `Uint8Array`, no plain array.
 */
import { z } from 'zod';

export const clipboardImageSchema = z.object({
  mime: z.string('clipboard.writeImage: mime must be text'),
  data: z.custom<Uint8Array>((data) => data instanceof Uint8Array, 'clipboard.writeImage: data must be a byte array'),
});
export type ClipboardImage = z.infer<typeof clipboardImageSchema>;
