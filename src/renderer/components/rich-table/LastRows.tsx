/*
 * Draws the rows that close a table body: a notice in place of rows, a button that draws more of
 * the rows at hand, and one that has the caller fetch more. The three don't depend on each other,
 * and what is false or left out adds no row. Each spans the table by `colSpan`, which therefore
 * has to count every column, extra cells included.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { useFormatters } from '../../providers/LocaleProvider.tsx';
import { Spinner } from '../ui/Spinner.tsx';
import { ViewState, type ViewStateProps } from '../ui/ViewState.tsx';
import './LastRows.css';
import type { LoadMore } from './props.ts';
import type { DrawnRows } from './use-drawn-rows.ts';

export interface LastRowsProps {
  /** What is said in place of rows. */
  notice?: Pick<ViewStateProps, 'kind' | 'children'> | false;
  /** For rows that are here and not drawn yet. */
  drawMore?: DrawnRows | false;
  /**
   * Replaces the general text on the button; it gets the bare number and has to format it itself.
   */
  pageMoreText?: ((remaining: number) => string) | undefined;
  /** For rows that the caller still has to fetch. */
  loadMore?: LoadMore | false | undefined;
}

/** What follows the drawn rows of a table. */
export function LastRows({ colSpan, notice, drawMore, pageMoreText, loadMore }: LastRowsProps & { colSpan: number }) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  // `count` lets i18next choose the plural form, while `formatted` is the same number written for
  // the user's locale.
  const moreText = (count: number) => t('ui.richTable.moreRows', { count, formatted: formatNumber(count) });
  // `drawMore` is called through a function of its own so that it doesn't receive the click event
  // as an argument.
  return (
    <>
      {notice && (
        <tr>
          <td colSpan={colSpan}>
            <div className="vr-table-across">
              <ViewState {...notice} />
            </div>
          </td>
        </tr>
      )}
      {drawMore && (
        <ButtonRow colSpan={colSpan} onClick={() => drawMore.drawMore()}>
          {(pageMoreText ?? moreText)(drawMore.remaining)}
        </ButtonRow>
      )}
      {loadMore && (
        <ButtonRow colSpan={colSpan} disabled={loadMore.loading} onClick={loadMore.onLoadMore}>
          {loadMore.loading && <Spinner />}
          {loadMore.loading ? t('ui.richTable.loadingMore') : loadMore.label}
        </ButtonRow>
      )}
    </>
  );
}

interface ButtonRowProps {
  colSpan: number;
  /**
   * Set while a fetch runs, so that a second click can't start another.
   */
  disabled?: boolean | undefined;
  onClick: () => void;
  children: ReactNode;
}

function ButtonRow({ colSpan, disabled, onClick, children }: ButtonRowProps) {
  return (
    <tr className="vr-last-row">
      <td colSpan={colSpan}>
        <button type="button" disabled={disabled} onClick={onClick}>
          <span>{children}</span>
        </button>
      </td>
    </tr>
  );
}
