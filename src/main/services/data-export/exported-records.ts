import type { ExportSource } from './export-source.ts';
import type { ExportedDatasets } from './exported-datasets.ts';
import { instanceSource } from './instance-source.ts';
import { localSource } from './local-source.ts';
import type { QueriedInstance } from './queried-instance.ts';

/** What to export, as it reaches the thread that reads and writes it. */
export type ExportedRecords = ExportedDatasets | QueriedInstance;

export function sourceOf(records: ExportedRecords): ExportSource {
  return 'downloadURL' in records ? instanceSource(records) : localSource(records);
}
