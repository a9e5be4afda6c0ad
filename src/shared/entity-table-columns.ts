import { getGoldenRecordFields, type SchemaConfig } from './use-cases.ts';

/** A column of a table of entities, as the table and agents name it. */
export interface EntityTableColumn {
  readonly key: string;
  /** The key of its header text. */
  readonly textKey: string;
}

function columns(texts: string, textOfKey: Readonly<Record<string, string>>): readonly EntityTableColumn[] {
  return Object.entries(textOfKey).map(([key, text]) => ({ key, textKey: `${texts}.${text}` }));
}

// What agents sort by isn't always a column: "name" and "risk" are for the tables to read.

export const SEARCH_RESULTS_COLUMNS = columns('lookup.results', {
  entity: 'colEntity',
  size: 'colEntitySize',
  score: 'colScore',
  shared: 'colShared',
  fingerprint: 'colFingerprint',
  matchingRecords: 'colMatchingRecords',
});
export const SEARCH_RESULTS_SORT_KEYS: readonly string[] = ['name', 'size', 'shared', 'score'];

/** Entities of imported datasets that overlap. */
export const DATASETS_MATCHED_COLUMNS = columns('exploration.charts.matchedTable', {
  entity: 'colEntity',
  size: 'colEntitySize',
  coherence: 'colCoherence',
  fingerprint: 'colFingerprint',
  composition: 'colComposition',
});
export const DATASETS_MATCHED_SORT_KEYS: readonly string[] = ['name', 'risk', 'coherence', 'size'];

/** The same for the datasets of an external instance, which sorts them itself. */
export const EXTERNAL_DATASETS_COLUMNS = DATASETS_MATCHED_COLUMNS;
export const EXTERNAL_DATASETS_SORT_KEYS: readonly string[] = ['size'];

export const RELATED_ENTITIES_COLUMNS = columns('exploration.related', {
  entity: 'colEntity',
  size: 'colSize',
  coherence: 'colCoherence',
  shared: 'colShared',
  fingerprint: 'colFingerprint',
  composition: 'colComposition',
});
export const RELATED_ENTITIES_SORT_KEYS: readonly string[] = ['name', 'size', 'shared'];

/** The column that shows one field of the entities' golden records, once the user or an agent has added it. */
export function goldenColumnKey(fieldId: string): string {
  return `golden.${fieldId}`;
}

/** In the order of the golden record. */
export function goldenColumnKeys(config: SchemaConfig): string[] {
  return getGoldenRecordFields(config).map(({ id }) => goldenColumnKey(id));
}
