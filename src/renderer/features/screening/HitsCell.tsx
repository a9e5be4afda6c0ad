/*
 * Shows how many entities a row hit in bold, with a '+' if there are more, and puts struck-through
 * text before it when the comparison lost some.
 */
import { useTranslation } from 'react-i18next';
import type { BatchSearchRow } from '../../../shared/batch-search.ts';
import { useFormatters } from '../../providers/LocaleProvider.tsx';
import './HitsCell.css';

/** How many entities a row hit; before that, those that it doesn't hit any more. */
export function HitsCell({ row: { hits, totalHits, moreHits, change } }: { row: BatchSearchRow }) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  // A row without a change counts as having lost nothing. With three lost entities the first label
  // is struck through, followed by ' +2', and the title names all three.
  const lost = change?.lostEntities ?? [];
  return (
    <span className="vr-hits-cell">
      {lost[0] && (
        <span title={t('batchSearch.lists.lostTitle', { names: lost.map(({ label }) => label).join(', ') })}>
          <s>{lost[0].label}</s>
          {lost.length > 1 && ` +${lost.length - 1}`}
        </span>
      )}
      <b title={totalHits === undefined ? undefined : t('batchSearch.table.totalHits', { n: formatNumber(totalHits) })}>
        {formatNumber(hits.length)}
        {moreHits && '+'}
      </b>
    </span>
  );
}
