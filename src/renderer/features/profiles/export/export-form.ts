import { datasetsExportName, exportPartName } from '../../../../shared/export-filenames.ts';
import type { DataExportOptions } from '../../../../shared/ipc-contracts/export.ts';

/** All of something, or a number of them as it was typed. */
export interface AmountChoice {
  isLimited: boolean;
  amount: string;
}

export interface ExportForm {
  format: DataExportOptions['format'];
  enrichEntityId: boolean;
  limit: AmountChoice;
  split: AmountChoice;
}

export const NEW_EXPORT: ExportForm = {
  format: 'jsonl',
  enrichEntityId: true,
  limit: { isLimited: false, amount: '10000' },
  split: { isLimited: false, amount: '100000' },
};

/** Null for all: that is what no usable number means, too. */
function chosenAmount({ isLimited, amount }: AmountChoice): number | null {
  // As number fields take it: "1e5" isn't 1.
  const number = Math.floor(Number(amount));
  return isLimited && number >= 1 ? Math.min(number, Number.MAX_SAFE_INTEGER) : null;
}

export function exportOptions({ format, enrichEntityId, limit, split }: ExportForm): DataExportOptions {
  return { format, enrichEntityId, limit: chosenAmount(limit), recordsPerFile: chosenAmount(split) };
}

export interface PlannedFiles {
  /** What all their names are made of. */
  baseName: string;
  count: number;
  /** Up to so many of them, in the order of writing. */
  names(atMost?: number): string[];
}

/** Of a profile or an instance. `recordCount` is what there is to export; null when nobody knows. */
export function plannedFiles(
  { format, limit, recordsPerFile }: DataExportOptions,
  { name, recordCount }: { name: string; recordCount: number | null },
  time?: Date,
): PlannedFiles {
  const baseName = datasetsExportName(name, format, time);
  if (recordsPerFile === null) return { baseName, count: 1, names: () => [baseName] };
  const count = Math.max(1, Math.ceil((expectedRecords(limit, recordCount) ?? 0) / recordsPerFile));
  return {
    baseName,
    count,
    names: (atMost = count) =>
      Array.from({ length: Math.min(count, atMost) }, (_, index) => exportPartName(baseName, index + 1)),
  };
}

export function expectedRecords(limit: number | null, recordCount: number | null): number | null {
  return limit === null ? recordCount : Math.min(limit, recordCount ?? limit);
}
