/*
 * Only the folder with its file names is checked at runtime, refusing empty texts; the sample
 * shapes are plain types.
 */
import { z } from 'zod';
import { filledText } from './common.ts';

export const existingFilesSchema = z.object({ dir: filledText, names: z.array(filledText) });
export type ExistingFiles = z.infer<typeof existingFilesSchema>;

export interface SampleFile {
  name: string;
  absPath: string;
  sizeBytes: number;
}

export type SampleSaveResult = { ok: true; savedPath: string } | { ok: false; canceled: true };
