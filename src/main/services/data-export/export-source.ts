import type { Record as StoredRecord } from '../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../shared/use-cases.ts';

export interface ExportItem {
  record: StoredRecord;
  /** The name of the dataset that it belongs to. */
  dataset: string | null;
  entityId: string | null;
  /** How many records the entity has. */
  entitySize: number | null;
}

/** Where the records of a profile or an instance come from, one by one. */
export interface ExportSource {
  readonly config: SchemaConfig;
  /** Null when it can't be known before. */
  readonly total: number | null;
  readonly hasDatasets: boolean;
  /** Counts what can't be read; complete once all items have been taken. */
  readonly counters: { skipped: number };
  iterate(signal: AbortSignal): AsyncIterable<ExportItem>;
}
