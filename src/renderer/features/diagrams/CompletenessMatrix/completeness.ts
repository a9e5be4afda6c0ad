import { type Record as EntityRecord, getFieldValue } from '../../../../shared/record-fields.ts';
import type { FieldDef, SchemaConfig } from '../../../../shared/use-cases.ts';
import { groupRecords } from '../../../lib/entity-graph.ts';
import { type RecordBlock, rankedGroups, recordBlocks } from '../records/ranked-groups.ts';

export interface Completeness {
  /** The records as the rows show them, group by group. */
  records: EntityRecord[];
  columns: readonly FieldDef[];
  /** For each row, whether the record fills the column's field. */
  present: boolean[][];
  /** For each column, the share of records that fill it. */
  shares: number[];
  blocks: RecordBlock[];
}

export function buildCompleteness(
  entityRecords: readonly EntityRecord[],
  config: SchemaConfig,
  groupBy: string,
  unknownLabel: string,
): Completeness {
  const columns = config.fields;
  const { records, blocks } = recordBlocks(rankedGroups(groupRecords(entityRecords, groupBy, config), unknownLabel));
  // What was delivered counts, not what the engine made of it.
  const present = records.map((record) => columns.map(({ id }) => getFieldValue(record, id) !== ''));
  const shares = columns.map((_, column) => present.filter((row) => row[column]).length / Math.max(1, records.length));
  return { records, columns, present, shares, blocks };
}

export const WIDTH = 1100;
export const CELL = 13;
export const GRID_TOP = 100;
const BELOW_GRID = 78;

export function placeGrid({ records, columns }: Pick<Completeness, 'records' | 'columns'>) {
  const width = CELL * columns.length;
  const height = CELL * records.length;
  return {
    x: (980 - width) / 2 + 16,
    width,
    height,
    bottom: GRID_TOP + height,
    viewHeight: GRID_TOP + height + BELOW_GRID,
  };
}
