import type { Entity, Record as EntityRecord } from '../../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { groupRecords, pairsOf } from '../../../lib/entity-graph.ts';
import { type RecordBlock, rankedGroups, recordBlocks } from '../records/ranked-groups.ts';

export interface MatrixCell {
  column: number;
  /** By how many rules the two records are linked. */
  count: number;
}

/** Every record against every other. Only cells of linked records are kept: a full table of 5,000 has 25 million. */
export interface MatchMatrixModel {
  records: EntityRecord[];
  blocks: RecordBlock[];
  /** Row by row, from left to right, the diagonal at full strength. */
  rows: MatrixCell[][];
  maxCount: number;
}

export function buildMatchMatrixModel(
  { records, edges }: Pick<Entity, 'records' | 'edges'>,
  groupBy: string,
  config: SchemaConfig,
  unknownLabel: string,
): MatchMatrixModel {
  const ordered = recordBlocks(rankedGroups(groupRecords(records, groupBy, config), unknownLabel));
  const placeOf = new Map(ordered.records.map(({ id }, place) => [id, place]));
  const linked: MatrixCell[][] = ordered.records.map(() => []);
  let maxCount = 1;
  for (const { a, b, rules } of pairsOf(edges)) {
    const [x, y] = [placeOf.get(a), placeOf.get(b)];
    if (x === undefined || y === undefined || x === y) continue;
    linked[x]!.push({ column: y, count: rules.length });
    linked[y]!.push({ column: x, count: rules.length });
    maxCount = Math.max(maxCount, rules.length);
  }
  // Both halves are the same: column by column, every row is filled from left to right.
  const rows: MatrixCell[][] = ordered.records.map(() => []);
  for (const [place, cells] of linked.entries()) {
    for (const { column, count } of cells) rows[column]!.push({ column: place, count });
    rows[place]!.push({ column: place, count: maxCount });
  }
  return { ...ordered, rows, maxCount };
}

/** By how many rules two different records are linked. */
export function countAt({ rows }: MatchMatrixModel, row: number, column: number): number {
  return rows[row]?.find((cell) => cell.column === column)?.count ?? 0;
}
