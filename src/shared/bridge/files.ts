/*
 * Declares the calls for reading files, saving sample data and exporting. Paths are passed as text
 * and the answers carry parsed or profiled content, so callers don't read the files themselves.
 * The schemas that only these calls need are built here from the shared ones.
 */
import { z } from 'zod';
import { COLUMN_TYPES, type ColumnKind } from '../column-profile/column-kind.ts';
import type { FilterChip } from '../column-profile/filter-chip.ts';
import type { DataExportPlan, DataExportProgress, DataExportResult } from '../data-export.ts';
import type { FileHeader, FileProfile, ParsedRecords, PreviewRows } from '../file-profile.ts';
import { number, text } from '../ipc-contracts/coerced.ts';
import { type ColumnMapping, columnMappingSchema, useCaseIdSchema } from '../ipc-contracts/common.ts';
import {
  type DataExportRequest,
  type DataExportSubject,
  dataExportRequestSchema,
  dataExportSubjectSchema,
} from '../ipc-contracts/export.ts';
import {
  type ExistingFiles,
  existingFilesSchema,
  type SampleFile,
  type SampleSaveResult,
} from '../ipc-contracts/files.ts';
import { filterChipSchema } from '../ipc-contracts/screening.ts';
import type { UseCaseId } from '../use-cases.ts';
import { event, local, packed, request } from './members.ts';

/**
 * An empty list passes. `previewRows` requires the list, while `profileFile` may go without it.
 */
const filters = z.array(filterChipSchema);
/**
 * Accepts the keys of `COLUMN_TYPES`, so a kind added there is accepted here too. `Object.hasOwn`
 * keeps out inherited names: `'toString'` is refused, though `in` would find it.
 */
const kind = z.custom<ColumnKind>((value) => typeof value === 'string' && Object.hasOwn(COLUMN_TYPES, value));

/**
 * Optional arguments need `.optional()` on their schemas, as in `profileFile`, where the kinds can
 * be given only after the filters. `getPathForFile` is the one member declared with `local`: it
 * takes a `File` object and has no schema.
 */
export const fs = {
  pickFile: request<() => string | null>(),
  readFileHeader: request<(filePath: string) => FileHeader>(text),
  /** `kindOverrides` says which kind the user gave a column. */
  profileFile: request<
    (filePath: string, filters?: FilterChip[], kindOverrides?: Record<string, ColumnKind>) => FileProfile
  >(text, filters.optional(), z.record(z.string(), kind).optional()),
  previewRows: request<(filePath: string, filters: FilterChip[], offset: number, limit: number) => PreviewRows>(
    text,
    filters,
    number,
    number,
  ),
  /** Hands over no more than `maxRecords`, when given; the others are counted. */
  parseRecords: request<(filePath: string, columnMapping: ColumnMapping, maxRecords?: number) => ParsedRecords>(
    text,
    columnMappingSchema,
    z.number().optional(),
  ),
  pickDirectory: request<(defaultPath?: string) => string | null>(text),
  existingFiles: packed<(dir: string, names: string[]) => string[], ExistingFiles>(
    existingFilesSchema,
    (dir, names) => ({
      dir,
      names,
    }),
  ),
  showItemInFolder: request<(filePath: string) => null>(text),
  /** Empty for a file that was not dropped from a folder of this machine. */
  getPathForFile: local<(file: File) => string>(),
};

/**
 * All three take only a use case, checked by the same schema. Both downloads answer with a
 * `SampleSaveResult`.
 */
export const sampleData = {
  listFiles: request<(useCaseId: UseCaseId) => SampleFile[]>(useCaseIdSchema),
  downloadZip: request<(useCaseId: UseCaseId) => SampleSaveResult>(useCaseIdSchema),
  downloadHeader: request<(useCaseId: UseCaseId) => SampleSaveResult>(useCaseIdSchema),
};

/**
 * `plan` needs just the subject, `start` the whole request. Because `start` stays pending for the
 * length of the export, `cancel` is a call of its own that names the run by its id.
 */
export const dataExport = {
  plan: request<(subject: DataExportSubject) => DataExportPlan>(dataExportSubjectSchema),
  /** Answers when the export has ended; `onProgress` tells how it goes. */
  start: request<(request: DataExportRequest) => DataExportResult>(dataExportRequestSchema),
  cancel: request<(runId: string) => null>(text),
  onProgress: event<DataExportProgress>(),
};
