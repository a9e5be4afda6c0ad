import { numeric } from '../../../shared/column-profile/cell-values.ts';
import type { CellReader } from '../../../shared/column-profile/table-index.ts';
import { localWallClock, parseDateTime } from '../../../shared/date-time.ts';
import type { useFormatters } from '../../providers/LocaleProvider.tsx';
import type { RichTableColumn } from './column.ts';

type Formatters = Pick<ReturnType<typeof useFormatters>, 'formatNumber' | 'formatDateTime'>;
type Shown = Pick<RichTableColumn<never>, 'display' | 'decimals'>;

/** A value as its cell shows it: what can't be read as a number or a date stands there as it is. */
export function shownText(value: string, { display, decimals }: Shown, formatters: Formatters): string {
  const { formatNumber, formatDateTime } = formatters;
  if (display === 'number' || decimals !== undefined) {
    const number = numeric(value);
    if (Number.isNaN(number)) return value;
    return formatNumber(number, { minimumFractionDigits: decimals, maximumFractionDigits: decimals });
  }
  if (display !== 'date' && display !== 'datetime') return value;
  const time = parseDateTime(value);
  if (time === undefined) return value;
  // A day without a time begins in UTC, and would be the day before in America.
  if (!value.includes(':')) return formatDateTime(time, { dateStyle: 'medium', timeZone: 'UTC' });
  return formatDateTime(time, { dateStyle: 'medium', ...(display === 'datetime' && { timeStyle: 'short' }) });
}

/** The same in a form that filters and charts compare: rounded, and by the clock of this computer. */
export function shownValue(value: string, { display, decimals }: Shown): string {
  if (decimals !== undefined) {
    const number = numeric(value);
    return Number.isNaN(number) ? value : number.toFixed(decimals);
  }
  if ((display !== 'date' && display !== 'datetime') || !value.includes(':')) return value;
  const time = parseDateTime(value);
  return time === undefined ? value : localWallClock(time);
}

/** What finds the rows of a table by a column, while the values themselves sort them. */
export interface ColumnReaders<Row> {
  /** For filters on the column and for its chart. */
  compared: CellReader<Row>;
  /** For a search of all columns. */
  searched: readonly CellReader<Row>[];
}

export function columnReaders<Row>(
  column: Shown & Pick<RichTableColumn<Row>, 'getValue'>,
  formatters: Formatters,
): ColumnReaders<Row> {
  const { getValue, display, decimals } = column;
  const isDate = display === 'date' || display === 'datetime';
  const isRounded = decimals !== undefined;
  return {
    compared: isDate || isRounded ? (row) => shownValue(getValue(row), column) : getValue,
    searched:
      isDate || isRounded || display === 'number'
        ? [getValue, (row) => shownText(getValue(row), column, formatters)]
        : [getValue],
  };
}
