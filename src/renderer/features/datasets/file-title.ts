import { baseName } from '../../../shared/file-names.ts';
import type { BatchHistoryEntry } from '../../../shared/ipc-contracts/batches.ts';

/** "customer_list-2024.csv" reads "Customer List 2024", "myFileName.xlsx" reads "My File Name". */
export function fileTitle(fileName: string): string {
  const words = baseName(fileName)
    .replace(/(?<=.)\.[^.]*$/, '')
    .replace(/(?<=[\p{Ll}\p{Nd}])(?=\p{Lu})/gu, ' ')
    .split(/[\s_.-]+/)
    .filter(Boolean);
  return words.map((word) => word.replace(/^./u, (letter) => letter.toUpperCase())).join(' ') || fileName;
}

/** A dataset of records that came without an import is named for its day. */
export function datasetTitle({ kind, fileName }: Pick<BatchHistoryEntry, 'kind' | 'fileName'>): string {
  return kind === 'direct' ? (/\d{4}-\d{2}-\d{2}/.exec(fileName)?.[0] ?? fileName) : fileTitle(fileName);
}
