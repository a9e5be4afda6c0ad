import { z } from 'zod';
import { filledText } from './common.ts';

export const dataExportSubjectSchema = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('profile'), profileId: filledText }),
  z.object({ kind: z.literal('instance'), instanceId: filledText }),
]);
export type DataExportSubject = z.infer<typeof dataExportSubjectSchema>;

export const dataExportOptionsSchema = z.object({
  format: z.enum(['csv', 'jsonl']),
  /** Each record carries the id of its entity. */
  enrichEntityId: z.boolean(),
  /** Null exports everything. */
  limit: z.int().min(1).nullable(),
  /** Null writes one file. */
  recordsPerFile: z.int().min(1).nullable(),
});
export type DataExportOptions = z.infer<typeof dataExportOptionsSchema>;

/** Of a file in the folder that the user chose, and in no other. */
const fileName = filledText.refine((name) => !/^\.\.?$|[/\\]/.test(name), 'must be a file name without a folder');

export const dataExportRequestSchema = z.object({
  runId: filledText,
  subject: dataExportSubjectSchema,
  targetDir: filledText,
  baseName: fileName,
  options: dataExportOptionsSchema,
});
export type DataExportRequest = z.infer<typeof dataExportRequestSchema>;
