/*
 * Draws one row's status as an icon and a word, with the reason as the tooltip. A small chip
 * follows when the row differs from the run before; the look and all wording come from the
 * vocabulary module.
 */
import { useTranslation } from 'react-i18next';
import type { BatchSearchRow } from '../../../shared/batch-search.ts';
import './StatusCell.css';
import { changeLabel, changeTitle, reasonText, STATUS_LOOK, statusLabel } from './vocabulary.ts';

/** What became of a row, and what is different from the run before. */
export function StatusCell({ row }: { row: BatchSearchRow }) {
  const { t } = useTranslation();
  const { status } = row;
  const { icon: Icon, color } = STATUS_LOOK[status];
  const label = statusLabel(status, t);
  return (
    <span className="vr-status-cell" title={reasonText(row, t)}>
      <Icon size={16} strokeWidth={2.75} aria-hidden style={{ color }} />
      <span className="vr-cut">{label}</span>
      <ChangeChip change={row.change} />
    </span>
  );
}

function ChangeChip({ change }: Pick<BatchSearchRow, 'change'>) {
  const { t } = useTranslation();
  if (!change) return null;
  const { kind, entityMoves } = change;
  // An unchanged row still gets a chip if its entities moved: one entry in entityMoves gives the
  // kind "moved", an empty list gives no chip at all.
  const hasMoved = kind === 'unchanged' && entityMoves.length > 0;
  if (kind === 'unchanged' && !hasMoved) return null;
  return (
    <em data-kind={hasMoved ? 'moved' : kind} title={changeTitle(change, t) || undefined}>
      {hasMoved ? t('batchSearch.lists.change.entityMoved') : changeLabel(kind, t)}
    </em>
  );
}
