/*
 * Shows the rows of a data file under heads in which the user picks the record field for each
 * column, with a toolbar above and notices and the next step below. The caller owns the data:
 * rows, query, chips and mapping come in as props, and changes go out through callbacks, to return
 * as new props. Only the column layout and widths are handled by hooks in here, by table type.
 * Head and body are fed separately, so that a new chart or another chosen field can redraw a head
 * without giving the body new columns.
 */
import { Sparkles } from 'lucide-react';
import { type ReactNode, useMemo, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { orderedColumns } from '../../../shared/column-order.ts';
import type { FilterChip } from '../../../shared/column-profile.ts';
import type { FileRow } from '../../../shared/file-profile.ts';
import { useLatestCallback } from '../../lib/use-latest-callback.ts';
import { useInCard } from '../in-card.ts';
import { columnMatch, type RichTableColumn } from '../rich-table/column.ts';
import { columnWidth } from '../rich-table/HeadCells.tsx';
import type { BoxHeight, LoadMore, SearchSetup, TableHeader } from '../rich-table/props.ts';
import '../rich-table/RichTable.css';
import { useSearchSetup } from '../rich-table/search-setup.ts';
import { TableBody } from '../rich-table/TableBody.tsx';
import { TableTitleBar } from '../rich-table/TableTitleBar.tsx';
import { TableToolbar } from '../rich-table/TableToolbar.tsx';
import type { TableType } from '../rich-table/table-types.ts';
import { useBoxMaxHeight } from '../rich-table/use-box-max-height.ts';
import { useColumnLayout } from '../rich-table/use-column-layout.ts';
import { useColumnWidths } from '../rich-table/use-column-widths.ts';
import { useEndReached } from '../rich-table/use-drawn-rows.ts';
import { useFirstRows } from '../rich-table/use-kept-place.ts';
import { useTableState } from '../rich-table/use-table-state.ts';
import { Button } from '../ui/Button.tsx';
import { useInDialog } from '../ui/in-dialog.ts';
import { ActionRow, type MappingTableActionRow } from './ActionRow.tsx';
import { type FieldOption, type MappingColumn, MappingHead } from './MappingHead.tsx';
import './MappingTable.css';
import { type TemplatesBlock, TemplatesMenu } from './TemplatesMenu.tsx';

export interface MappingTableProps {
  tableType: TableType;
  header: TableHeader;
  /**
   * Names must be unique: they serve as column ids, as React keys, as keys of the widths and to
   * look up values in a row.
   */
  columns: readonly MappingColumn[];
  /** The option that skips a column comes first. */
  fields: readonly FieldOption[];
  /**
   * An empty field means that the column is skipped. The choice shows once the caller passes it
   * back in `columns`.
   */
  onMap: (column: string, field: string) => void;
  onAutoMap: () => void;
  templates?: TemplatesBlock | undefined;
  /** Filtered by the caller, who holds the filters too. */
  rows: readonly FileRow[];
  search: SearchSetup<FileRow>;
  query: string;
  /** `term` is what to search for: empty while the text reads as an expression. */
  onQueryChange: (text: string, term: string) => void;
  chips: readonly FilterChip[];
  onChipsChange: (chips: FilterChip[]) => void;
  loadMore: LoadMore;
  boxHeight?: BoxHeight;
  emptyText: ReactNode;
  noMatchText?: ReactNode;
  notices?: readonly MappingNotice[];
  actionRow: MappingTableActionRow;
}

export interface MappingNotice {
  key: string;
  /** "danger" for what keeps the user from the next step. */
  tone: 'danger' | 'neutral';
  /** For what the next step is going to leave out: stays in view with its button, as what keeps the user from it does. */
  isUrgent?: true;
  content: ReactNode;
}

/**
 * Splits the notices into two groups: these stand directly above the action row, and neutral ones
 * that aren't urgent stand before them.
 */
const isAtButton = ({ tone, isUrgent }: MappingNotice) => tone === 'danger' || isUrgent === true;

const ROW_HEIGHT = 34;
const NO_NOTICES: readonly never[] = [];

/** The rows of a data file, under the record fields that its columns feed. */
export function MappingTable(props: MappingTableProps) {
  const { tableType, header, columns, fields, templates, rows, search, query, chips, loadMore } = props;
  const { boxHeight = 'fill', notices = NO_NOTICES } = props;
  const { t } = useTranslation();
  // The array makes both hooks run on every render. Joined by `||`, the second would be left out
  // whenever the first returns true, and hooks must not be called conditionally.
  const isFramed = ![useInDialog(), useInCard()].includes(true);
  const box = useRef<HTMLDivElement>(null);
  const grid = useRef<HTMLTableElement>(null);

  const tableColumns = useFileColumns(columns);
  const names = useSearchSetup(tableColumns, search);
  // Query and chips are controlled from outside, and no rows are passed in, since the caller has
  // already filtered them. The state is still needed for the toolbar, for picking a bucket in a
  // head and for `filtersActive`.
  const table = useTableState<FileRow>({
    ...names,
    columns: tableColumns,
    query: { value: query, onChange: props.onQueryChange },
    chips: { value: chips, onChange: props.onChipsChange },
  });
  const layout = useColumnLayout(
    tableType,
    columns.map(({ name }) => name),
    { labelOf: (name) => name },
  );
  const { widths: userWidths, setWidth, resetWidth } = useColumnWidths(tableType);
  // MappingHead is memoised, so a callback that is a new function on each render would redraw all
  // heads. That is why these three go through useLatestCallback before they are passed down.
  const onMap = useLatestCallback(props.onMap);
  const onResize = useLatestCallback(setWidth);
  const onResetWidth = useLatestCallback(resetWidth);
  const cols = useMemo(
    () => orderedColumns(tableColumns, layout.visibleKeys, ({ id }) => id),
    [tableColumns, layout.visibleKeys],
  );
  // These widths are for the body; the heads call columnWidth themselves with the same user
  // widths, so a change to one has to be made to the other.
  const widths = useMemo(() => cols.map((column) => columnWidth(column, userWidths)), [cols, userWidths]);

  // File rows carry no id, so the position serves as key: the third row gets "2". The lookup goes
  // by object identity, so `rows` must hold a separate object for each line, even where two lines
  // have equal values.
  const rowKeys = useMemo(() => new Map(rows.map((row, index) => [row, String(index)])), [rows]);
  const maxHeight = useBoxMaxHeight(boxHeight, box);
  useFirstRows(box, [query, chips]);
  // Switched off while a page is loading, so that staying at the end doesn't ask for more before
  // the last request is done.
  useEndReached(grid, loadMore.hasMore && !loadMore.loading, loadMore.onLoadMore);
  // Tells a file without rows from filters that leave none.
  const noRowsText = table.filtersActive ? (props.noMatchText ?? t('ui.richTable.noMatch')) : props.emptyText;

  // While more rows can be loaded, aria-rowcount is -1, which in ARIA stands for an unknown total.
  // After that the head row is counted too, so 20 rows give 21.
  return (
    <section className="vr-table vr-mapping" data-framed={isFramed || undefined}>
      <TableTitleBar header={header} />
      <TableToolbar
        table={table}
        layout={layout}
        menuColumns={orderedColumns(tableColumns, layout.order, ({ id }) => id)}
        placeholder={search.placeholder}
        inputTitle={search.title}
        chipLabel={names.chipLabel}
        chipValueLabel={names.chipValueLabel}
        controls={
          <>
            <Button size="sm" variant="outline" onClick={props.onAutoMap}>
              <Sparkles aria-hidden />
              {t('ui.mappingTable.autoMap')}
            </Button>
            {templates && <TemplatesMenu templates={templates} />}
          </>
        }
      />
      <div ref={box} className="vr-table-box" data-scroll="box" data-column-scroller style={{ maxHeight }}>
        <table ref={grid} aria-rowcount={loadMore.hasMore ? -1 : rows.length + 1}>
          <thead>
            <tr aria-rowindex={1}>
              {orderedColumns(columns, layout.visibleKeys, ({ name }) => name).map(({ name, profile, field }) => (
                <MappingHead
                  key={name}
                  name={name}
                  profile={profile}
                  field={field}
                  fields={fields}
                  onMap={onMap}
                  pinned={chips.find((chip) => chip.field === name)}
                  onPick={table.pickBucket}
                  drag={layout.drag}
                  width={columnWidth({ id: name, label: name }, userWidths)}
                  onResize={onResize}
                  onResetWidth={onResetWidth}
                />
              ))}
              <td className="vr-head" />
            </tr>
          </thead>
          <TableBody
            rows={rows}
            rowHeight={ROW_HEIGHT}
            widths={widths}
            cols={cols}
            rowKey={(row) => rowKeys.get(row)!}
            emptyCells="null"
            notice={rows.length === 0 && { kind: 'empty', children: noRowsText }}
            loadMore={loadMore.hasMore && loadMore}
          />
        </table>
      </div>
      <div className="vr-visually-hidden" role="status" aria-live="polite">
        {layout.drag.announcement}
      </div>
      <div className="vr-mapping-foot">
        <Notices notices={notices.filter((notice) => !isAtButton(notice))} />
        <div className="vr-mapping-next">
          <Notices notices={notices.filter(isAtButton)} />
          <ActionRow {...props.actionRow} />
        </div>
      </div>
    </section>
  );
}

function Notices({ notices }: { notices: readonly MappingNotice[] }) {
  return notices.map(({ key, tone, content }) => (
    <div key={key} className="vr-mapping-notice" data-tone={tone}>
      {content}
    </div>
  ));
}

/** New ones only when the rows have to be drawn anew, which other charts in the head are no reason for. */
function useFileColumns(columns: readonly MappingColumn[]): readonly RichTableColumn<FileRow>[] {
  // Compares the columns by content instead of identity. Moving a column from one field to another
  // leaves the text the same, since it holds only whether the field is empty; skipping the column
  // changes it and makes new columns.
  const shape = JSON.stringify(columns.map(({ name, profile, field }) => [name, profile.kind, field === '']));
  return useMemo(() => {
    // Read back from the text and not from `columns`, so that the memo depends on nothing but
    // `shape`.
    const shapes: [string, MappingColumn['profile']['kind'], boolean][] = JSON.parse(shape);
    return shapes.map(([name, kind, isSkipped]) => {
      // Column names come from the file, so one may be called "constructor" or "toString"; the
      // own-property check keeps inherited members from being read as values. A row without the
      // column gives an empty text.
      const getValue = (row: FileRow) => (Object.hasOwn(row, name) ? row[name]! : '');
      const column = { id: name, label: name, kind, match: columnMatch({ kind }), sortable: false, getValue };
      // A skipped column differs only in how its cells are drawn; `getValue` stays the same, so
      // its values remain readable to whatever uses the column.
      return isSkipped ? { ...column, cell: (row) => <SkippedValue value={getValue(row)} /> } : column;
    });
  }, [shape]);
}

function SkippedValue({ value }: { value: string }) {
  return (
    <span className="vr-mapping-skipped" title={value}>
      {value}
    </span>
  );
}
