import type { ColumnKind, TableIndex } from '../../../../../shared/column-profile.ts';
import type { DatasetEntity } from '../../../../../shared/dataset-overlap.ts';
import type { SortDir } from '../../../../components/rich-table/column.ts';
import { RECORD_COLLATOR } from '../../../../components/rich-table/use-shown-rows.ts';
import { coherenceRank, type MatchedEntityRow, messiness, nameOf, riskScore } from './matched-entity-row.ts';

/** More than any entity can be messy. */
const PER_RANK = 1000;

interface Order {
  kind: ColumnKind;
  getValue: (row: MatchedEntityRow) => string;
}

const BY_SIZE: Order = { kind: 'int', getValue: ({ entity }) => String(entity.recordCount) };

/** How the table's own columns sort. The worse of two entities with the same tier is the one with more values too many. */
const ORDERS: Readonly<{ [column: string]: Order }> = {
  entity: { kind: 'string', getValue: nameOf },
  coherence: { kind: 'int', getValue: (row) => String(coherenceRank(row) * PER_RANK - messiness(row)) },
  fingerprint: { kind: 'int', getValue: (row) => String(riskScore(row) * PER_RANK + messiness(row)) },
};

export interface RowQuery {
  term: string;
  column: string;
  dir: SortDir;
  /** The columns that the user added. They are searched too. */
  added: readonly ({ id: string } & Order)[];
}

/** What a search looks at, apart from added columns. */
const ownText = (row: MatchedEntityRow) => [nameOf(row), row.entity.id, row.facts?.email].join(' ');

/** The rows that a search leaves, in the order of a column. Neither holds up the page, however many there are. */
export async function findRows(
  index: TableIndex<MatchedEntityRow>,
  { term, column, dir, added }: RowQuery,
  signal: AbortSignal,
): Promise<MatchedEntityRow[]> {
  const order = ORDERS[column] ?? added.find(({ id }) => id === column) ?? BY_SIZE;
  await index.read(order.getValue, signal);
  const searched = [ownText, ...added.map(({ getValue }) => getValue)];
  if (term !== '' && !index.isSearchable(searched)) await index.makeSearchable(searched, signal);
  signal.throwIfAborted();
  const passes = index.passing({ chips: [], term, fields: [], searched });
  const found: MatchedEntityRow[] = [];
  for (const at of index.order(order.getValue, order.kind, dir, RECORD_COLLATOR.compare)) {
    if (passes?.[at] !== 0) found.push(index.rows[at]!);
  }
  return found;
}

/** Without reading any record. Entities of one size keep their order in both directions. */
export function orderedBySize(entities: readonly DatasetEntity[], dir: SortDir): DatasetEntity[] {
  const sign = dir === 'asc' ? 1 : -1;
  return entities.toSorted((a, b) => sign * (a.recordCount - b.recordCount));
}
