import { type FocusEvent, type ReactNode, useMemo, useRef, useState } from 'react';
import { useLatestCallback } from '../../lib/use-latest-callback.ts';
import { BodyRow, type BodyRowProps } from './BodyRow.tsx';
import { LastRows, type LastRowsProps } from './LastRows.tsx';
import type { RichTableProps } from './props.ts';
import { type Range, useTableWindow } from './table-window.ts';
import { FIRST_ROW_INDEX, useRowKeys } from './use-row-keys.ts';

export interface TableBodyProps<Row>
  extends Omit<BodyRowProps<Row>, 'row' | 'rowIndex' | 'dimmed' | 'mark' | 'rail' | 'onHover'>,
    Pick<RichTableProps<Row>, 'rowKey' | 'isRowDimmed' | 'rowMark' | 'rowRail' | 'onRowHover'>,
    LastRowsProps {
  /** The drawn rows. */
  rows: readonly Row[];
  /** In px; all rows have it. */
  rowHeight: number;
  /** Of the visible columns, in px. */
  widths: readonly number[];
}

/** The rows of a table, of which only those in view are in the document. */
export function TableBody<Row>(props: TableBodyProps<Row>) {
  const { rows, rowHeight, widths, rowKey, isRowDimmed, rowMark, rowRail, onRowHover, ...others } = props;
  const { notice, drawMore, pageMoreText, loadMore, rowClick, ...rowProps } = others;
  // With the one that fills what the others leave free.
  const colSpan = props.cols.length + 1 + (props.selection ? 1 : 0) + (props.actions ? 1 : 0);
  const body = useRef<HTMLTableSectionElement>(null);
  const inView = useTableWindow(body, { drawn: rows.length, rowHeight, widths });
  // By its key: a list that is read again has new rows.
  const [focusedKey, setFocusedKey] = useState<string>();
  const hasFocusAt = useMemo(
    () => (focusedKey === undefined ? -1 : rows.findIndex((row) => rowKey(row) === focusedKey)),
    [rows, rowKey, focusedKey],
  );
  const { wantedAt, onKeyDown } = useRowKeys(body, { drawn: rows.length, drawMore, loadMore });
  const focusedAt = wantedAt === -1 ? hasFocusAt : wantedAt;

  const followFocus = (event: FocusEvent) => {
    // On its way through the head, Tab has scrolled to the last column: the rows would begin out of sight.
    if (event.target.matches('tr') && event.relatedTarget?.closest('thead')) {
      event.target.closest('.vr-table-box')?.scrollTo({ left: 0 });
    }
    const index = event.target.closest('tr')?.ariaRowIndex;
    const row = index ? rows[Number(index) - FIRST_ROW_INDEX] : undefined;
    setFocusedKey(row && rowKey(row));
  };

  // Rows that stay as they are aren't drawn again when their owner hands over new functions.
  const clickLabel = rowClick?.label;
  const onClick = useLatestCallback((row: Row) => rowClick?.onClick(row));
  const onHover = useLatestCallback((row: Row | undefined) => onRowHover?.(row));
  const sameClick = useMemo(
    () => (clickLabel === undefined ? undefined : { label: clickLabel, onClick }),
    [clickLabel, onClick],
  );

  const forgetFocus = (event: FocusEvent) => {
    // Somebody who looks at another window comes back to the same row.
    if (document.activeElement !== event.target) setFocusedKey(undefined);
  };

  const parts: ReactNode[] = [];
  let next = 0;
  const fillUpTo = (from: number) => {
    if (from > next) {
      parts.push(
        <tr key={`\0${next}`} aria-hidden className="vr-row-gap">
          <td colSpan={colSpan} style={{ height: (from - next) * rowHeight }} />
        </tr>,
      );
    }
  };
  for (const { from, to } of withFocused(inView.rows, focusedAt)) {
    fillUpTo(from);
    for (let at = from; at < to; at++) {
      const row = rows[at]!;
      parts.push(
        <BodyRow
          key={rowKey(row)}
          {...rowProps}
          // A control that has the focus stays too, however far the table is scrolled sideways.
          {...(at === focusedAt ? undefined : inView.cols)}
          row={row}
          rowIndex={at + FIRST_ROW_INDEX}
          dimmed={isRowDimmed?.(row)}
          mark={rowMark?.(row)}
          rail={rowRail?.(row)}
          rowClick={rowClick?.enabled?.(row) === false ? undefined : sameClick}
          onHover={onRowHover && onHover}
        />,
      );
    }
    next = to;
  }
  fillUpTo(rows.length);
  return (
    <tbody
      ref={body}
      className="vr-table-rows"
      style={{ ['--vr-row-height' as string]: `${rowHeight}px` }}
      onFocus={followFocus}
      onBlur={forgetFocus}
      onKeyDown={onKeyDown}
    >
      {parts}
      <LastRows {...{ colSpan, notice, drawMore, pageMoreText, loadMore }} />
    </tbody>
  );
}

/** The row that has the focus stays, or the next key would begin at the top of the page. */
function withFocused(range: Range, focusedAt: number): Range[] {
  const focused = { from: focusedAt, to: focusedAt + 1 };
  if (focusedAt === -1 || (focusedAt >= range.from && focusedAt < range.to)) return [range];
  return focusedAt < range.from ? [focused, range] : [range, focused];
}
