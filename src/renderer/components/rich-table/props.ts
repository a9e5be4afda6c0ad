import type { LucideIcon } from 'lucide-react';
import type { ReactNode, Ref } from 'react';
import type { ColumnProfile, FilterChip, MatchMode } from '../../../shared/column-profile.ts';
import type { CardTitleRowProps } from '../Card.tsx';
import type { RichTableColumn, SortDir } from './column.ts';
import type { TableType } from './table-types.ts';

/** What the user of a table hands over. Without `remote` the table filters, sorts and pages the rows itself. */
export interface RichTableProps<Row> {
  tableType: TableType;
  /** Tables that are about no one connection keep one layout for the whole program. */
  layoutScope?: 'connection' | 'app' | undefined;
  rows: readonly Row[];
  rowKey: (row: Row) => string;
  columns: readonly RichTableColumn<Row>[];
  addableColumns?: readonly RichTableColumn<Row>[] | undefined;
  header?: TableHeader | undefined;
  search: SearchSetup<Row>;
  quickFilters?: readonly QuickFilter[] | undefined;
  miniDiagrams?: boolean | undefined;
  defaultSort?: TableSorting | undefined;
  remote?: RemoteTable | undefined;
  rowClick?: RowClick<Row> | undefined;
  isRowDimmed?: ((row: Row) => boolean) | undefined;
  selection?: RowSelection<Row> | undefined;
  compare?: RowCompare<Row> | undefined;
  actions?: RowActions<Row> | undefined;
  scroll?: 'page' | 'box' | undefined;
  boxHeight?: BoxHeight | undefined;
  loading?: boolean | undefined;
  /** How many rows are likely to come: a box keeps their room free while it loads, for what stands below it. */
  expectedRows?: number | undefined;
  refreshing?: boolean | undefined;
  loadMore?: LoadMore | undefined;
  pageSize?: number | undefined;
  pageMoreText?: ((remaining: number) => string) | undefined;
  emptyText?: ReactNode;
  noMatchText?: ReactNode;
  footer?: false | TableFooter<Row> | undefined;
  csvExport?: CsvExport<Row> | undefined;
  steering?: TableSteering | undefined;
  emptyCells?: EmptyCells | undefined;
  /** In px, for cells that are taller than their table's identities. */
  rowHeight?: number | undefined;
  filterRef?: Ref<TableFilterHandle> | undefined;
  onFilterChange?: ((filter: FilterReport<Row>) => void) | undefined;
  filterToggle?: RichTableFilterToggle | undefined;
  onRowHover?: ((row: Row | undefined) => void) | undefined;
  rowMark?: ((row: Row) => RowMark | undefined) | undefined;
  rowRail?: ((row: Row) => string | undefined) | undefined;
}

/** "fill" reaches to the end of the view; "rest" leaves room there for what follows the table on its page. */
export type BoxHeight = 'small' | 'medium' | 'large' | 'fill' | 'rest';
export type EmptyCells = 'dash' | 'null';
export type RowMark = 'hover' | 'anchor';

export type TableHeader = Pick<CardTitleRowProps, 'title' | 'description' | 'action' | 'controls'>;

export interface TableSorting {
  column: string;
  dir: SortDir;
}

export interface SearchSetup<Row> {
  placeholder: string;
  /** The search box's tooltip. */
  title: string;
  fields?: readonly SearchField<Row>[] | undefined;
  /** A name that the user may type, and the column or field that it means. */
  aliases?: Readonly<Record<string, string>> | undefined;
}

/** A field that filters without being a column. */
export interface SearchField<Row> {
  id: string;
  label: string;
  getValue: (row: Row) => string;
  match?: MatchMode | undefined;
  inFreeText?: boolean | undefined;
  valueLabel?: ((value: string) => string) | undefined;
}

/** A chip that one click sets. */
export interface QuickFilter {
  id: string;
  label: string;
  icon: LucideIcon;
  field: string;
  op?: FilterChip['op'] | undefined;
  value: string;
  match?: MatchMode | undefined;
}

/** A filter set from outside the table, such as by a click in a diagram. */
export interface FilterChange {
  /** A column, a search field, or a name that the search box would take. */
  field: string;
  values: readonly string[];
  op?: FilterChip['op'] | undefined;
  match?: MatchMode | undefined;
  /** The chip becomes the only one. */
  replace?: boolean | undefined;
  /** The same chip, where it is there already, is removed instead. */
  toggle?: boolean | undefined;
}

export interface TableFilterHandle {
  addFilter: (change: FilterChange) => void;
  clearFilters: () => void;
}

export interface FilterReport<Row> {
  /** Every row that passes, in the given order. */
  rows: readonly Row[];
  chips: readonly Pick<FilterChip, 'field' | 'op' | 'values'>[];
  active: boolean;
}

/** The caller holds the rows of a query that filters and sorts them elsewhere. */
export interface RemoteTable {
  query: string;
  /** `term` is what to search for: empty while the text reads as an expression. */
  onQueryChange: (text: string, term: string) => void;
  sort: TableSorting;
  onSortChange: (column: string, dir: SortDir) => void;
  chips?: readonly FilterChip[] | undefined;
  onChipsChange?: ((chips: FilterChip[]) => void) | undefined;
  profiles?: Readonly<Record<string, ColumnProfile>> | undefined;
  onAddedColumnsChange?: ((keys: readonly string[]) => void) | undefined;
}

export interface RowClick<Row> {
  /** The row's tooltip. */
  label: string;
  onClick: (row: Row) => void;
  enabled?: ((row: Row) => boolean) | undefined;
}

export interface RowSelection<Row> {
  label: string;
  hint: string;
  isSelected: (row: Row) => boolean;
  onToggle: (row: Row) => void;
  rowLabel: (row: Row) => string;
  /** Why a row can't be ticked. */
  disabled?: ((row: Row) => string | undefined) | undefined;
  badge?: ((row: Row) => 'A' | 'B' | undefined) | undefined;
}

export interface RowCompare<Row> {
  hint: string;
  rowLabel: (row: Row) => string;
  onCompare: (first: Row, second: Row) => void;
}

export interface RowActions<Row> {
  items: readonly RowAction<Row>[];
  width?: number | undefined;
}

export interface RowAction<Row> {
  id: string;
  label: string;
  labelFor?: ((row: Row) => string) | undefined;
  icon: LucideIcon;
  onClick: (row: Row) => void;
  hidden?: ((row: Row) => boolean) | undefined;
  /** Why it can't be used for a row. */
  disabled?: ((row: Row) => string | undefined) | undefined;
  destructive?: boolean | undefined;
}

/** Rows that the caller still has to fetch. */
export interface LoadMore {
  hasMore: boolean;
  loading: boolean;
  onLoadMore: () => void;
  label: string;
}

export interface TableFooter<Row> {
  summary?: ((counts: TableCounts) => string) | undefined;
  hints?: readonly string[] | ((shown: readonly Row[]) => readonly string[]) | undefined;
}

export interface TableCounts {
  /** After filtering. */
  shown: number;
  /** On screen, or would be on scrolling there. */
  drawn: number;
  /** As given. */
  total: number;
  filtered: boolean;
}

/** The shown rows are written, unless `rows` or a finished `document` is given, or `save` does it all. */
export interface CsvExport<Row> {
  fileName: () => string;
  save?: (() => Promise<void>) | undefined;
  document?: (() => Promise<string>) | undefined;
  rows?: (() => Promise<readonly Row[]>) | undefined;
  columns?: readonly { header: string; getValue: (row: Row) => string }[] | undefined;
  header?: ((column: RichTableColumn<Row>) => string) | undefined;
}

export interface TableSteering {
  key: string;
  filter?: 'expressions' | undefined;
  /** An agent's name of a sort, and the column that it means. */
  sortKeys?: Readonly<Record<string, string>> | undefined;
}

/** A switch beside the filter chips. */
export interface RichTableFilterToggle {
  label: string;
  title: string;
  on: boolean;
  onChange: (on: boolean) => void;
}
