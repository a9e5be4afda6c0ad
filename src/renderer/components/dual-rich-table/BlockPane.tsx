import { type ReactNode, useMemo, useRef } from 'react';
import { EntityLabel } from '../EntityLabel.tsx';
import type { RichTableColumn } from '../rich-table/column.ts';
import type { RichTableProps } from '../rich-table/props.ts';
import { TableBody } from '../rich-table/TableBody.tsx';
import { type DrawnRows, useEndReached } from '../rich-table/use-drawn-rows.ts';
import { useFirstRows } from '../rich-table/use-kept-place.ts';

export interface TableBlock<Row> {
  /** A short text, such as A. */
  key: string;
  title: string;
  /** Stands before the title. */
  lead?: ReactNode;
  rows: readonly Row[];
}

export interface BlockPaneProps<Row>
  extends Pick<RichTableProps<Row>, 'rowKey' | 'emptyCells' | 'pageMoreText'>,
    Pick<TableBlock<Row>, 'title' | 'lead'> {
  /** Those that the filters leave, sorted; nothing while they are sorted for the first time. */
  rows: readonly Row[] | undefined;
  pages: DrawnRows;
  /** By what they are filtered and sorted. */
  order: readonly unknown[];
  pageSize: number;
  cols: readonly RichTableColumn<Row>[];
  /** Of the columns, in px like the height of the rows. */
  widths: readonly number[];
  rowHeight: number;
  noRowsText: ReactNode;
}

/** One of the two blocks, which scrolls by itself under the head that both share. */
export function BlockPane<Row>(props: BlockPaneProps<Row>) {
  const { title, lead, rows, pages, pageSize, cols, widths, rowHeight } = props;
  const pane = useRef<HTMLDivElement>(null);
  const grid = useRef<HTMLTableElement>(null);
  useFirstRows(pane, props.order);
  const drawn = useMemo(() => rows?.slice(0, pages.drawn) ?? [], [rows, pages.drawn]);
  useEndReached(grid, pages.remaining > 0, (viewHeight) =>
    pages.drawMore(Math.ceil(viewHeight / rowHeight / pageSize)),
  );
  return (
    <>
      <div className="vr-dual-title">
        <div>
          {lead}
          <span className="vr-cut" title={title}>
            <EntityLabel label={title} />
          </span>
        </div>
      </div>
      <div ref={pane} className="vr-dual-pane">
        <table ref={grid} aria-label={title} aria-rowcount={(rows?.length ?? 0) + 1}>
          <colgroup>
            {cols.map(({ id }, i) => (
              <col key={id} style={{ width: widths[i] }} />
            ))}
            <col />
          </colgroup>
          <TableBody
            rows={drawn}
            rowHeight={rowHeight}
            widths={widths}
            cols={cols}
            rowKey={props.rowKey}
            emptyCells={props.emptyCells}
            notice={rows?.length === 0 && { kind: 'empty', children: props.noRowsText }}
            drawMore={pages.remaining > 0 && pages}
            pageMoreText={props.pageMoreText}
          />
        </table>
      </div>
    </>
  );
}
