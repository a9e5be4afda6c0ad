/*
 * Describes the columns of the decision history: what value the table gets from a row and, where
 * plain text isn't enough, how the cell is drawn. Texts come from the caller's `t` and record
 * labels from its `labelOf`, so the columns must be built again when either changes. A separate
 * map leads other words for a field to the column ids.
 */
import type { TFunction } from 'i18next';
import type { RichTableColumn } from '../../components/rich-table/column.ts';
import { RecordsCell, VerdictCell } from './HistoryCells.tsx';
import type { HistoryRow } from './history-rows.ts';

/** `labelOf` tells what a record says; nothing for a record that isn't in the entity any more. */
export function historyColumns(
  t: TFunction,
  labelOf: (recordId: string) => string | undefined,
): RichTableColumn<HistoryRow>[] {
  const text = (key: string) => t(`review.history.${key}`);
  const decisionOf = ({ keep }: HistoryRow) => text(keep === null ? 'noChange' : keep ? 'kept' : 'rejected');
  const columns: RichTableColumn<HistoryRow>[] = [
    {
      id: 'when',
      label: text('colWhen'),
      kind: 'date',
      match: 'dateprefix',
      width: 176,
      display: 'datetime',
      getValue: ({ decidedAt }) => decidedAt,
    },
    { id: 'who', label: text('colWho'), kind: 'string', width: 168, getValue: ({ actorName }) => actorName },
    {
      id: 'decision',
      label: text('colDecision'),
      kind: 'enum',
      width: 140,
      getValue: decisionOf,
      // Value and cell both use `decisionOf`, so the table works with the same word that is on
      // screen.
      cell: (row) => <VerdictCell keep={row.keep} text={decisionOf(row)} />,
    },
    {
      id: 'records',
      label: text('colRecords'),
      kind: 'id',
      match: 'token',
      width: 380,
      // Ids are joined by a space to stand as separate tokens: `r1` and `r2` give "r1 r2", two
      // equal ids give one, and a decision without links gives an empty text.
      getValue: ({ a, b }) => [...new Set([a, b])].filter((id) => id !== '').join(' '),
      cell: (row) => <RecordsCell row={row} labelOf={labelOf} />,
    },
    { id: 'note', label: text('colNote'), kind: 'string', width: 240, getValue: ({ reason }) => reason },
  ];
  // Sorting is off for all columns at once: only the pages read so far could be sorted, and a
  // further page would then push rows between those on screen.
  return columns.map((column) => ({ ...column, sortable: false }));
}

/** Names that people type for the columns. */
export const HISTORY_FIELD_ALIASES: Readonly<Record<string, string>> = {
  date: 'when',
  decided: 'when',
  decidedat: 'when',
  decided_at: 'when',
  actor: 'who',
  by: 'who',
  verdict: 'decision',
  keep: 'decision',
  record: 'records',
  link: 'records',
  pair: 'records',
  id: 'records',
  reason: 'note',
};
