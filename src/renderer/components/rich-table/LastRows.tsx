import { useTranslation } from 'react-i18next';
import { useFormatters } from '../../app/LocaleProvider.tsx';
import { Spinner } from '../ui/Spinner.tsx';
import './LastRows.css';
import type { LoadMore } from './props.ts';

export interface DrawMoreRowProps {
  colSpan: number;
  /** Rows that are here and not drawn yet. */
  remaining: number;
  text?: ((remaining: number) => string) | undefined;
  onClick: () => void;
}

export function DrawMoreRow({ colSpan, remaining, text, onClick }: DrawMoreRowProps) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  return (
    <tr className="vr-last-row">
      <td colSpan={colSpan}>
        <button type="button" onClick={onClick}>
          <span>
            {text?.(remaining) ?? t('ui.richTable.moreRows', { count: remaining, formatted: formatNumber(remaining) })}
          </span>
        </button>
      </td>
    </tr>
  );
}

/** For rows that the caller still has to fetch. */
export function LoadMoreRow({ colSpan, loadMore }: { colSpan: number; loadMore: LoadMore }) {
  const { t } = useTranslation();
  return (
    <tr className="vr-last-row">
      <td colSpan={colSpan}>
        <button type="button" disabled={loadMore.loading} onClick={loadMore.onLoadMore}>
          <span>
            {loadMore.loading && <Spinner />}
            {loadMore.loading ? t('ui.richTable.loadingMore') : loadMore.label}
          </span>
        </button>
      </td>
    </tr>
  );
}
