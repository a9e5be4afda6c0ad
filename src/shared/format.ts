/** The language of all numbers and dates that this process writes: a page sets its own, the main process keeps English. */
let activeLocale = 'en';

export function setFormatterLocale(locale: string): void {
  activeLocale = locale;
}

export function formatNumber(value: number, options?: Intl.NumberFormatOptions): string {
  return numberFormat(activeLocale, options).format(value);
}

/** Takes the times of our own programs and services: check what people wrote with `parseDateTime` first. */
export function formatDateTime(value: Date | number | string, options?: Intl.DateTimeFormatOptions): string {
  return writtenDate(activeLocale, value, options);
}

/** What is no time stands there as it came: the formatter would throw, and take the whole page away. */
function writtenDate(locale: string, value: Date | number | string, options?: Intl.DateTimeFormatOptions): string {
  const date = new Date(value);
  return Number.isNaN(date.getTime()) ? String(value) : dateTimeFormat(locale, options).format(date);
}

/** The same for one language, whatever the process writes in. */
export function formattersOf(locale: string) {
  return {
    formatNumber: (value: number, options?: Intl.NumberFormatOptions) => numberFormat(locale, options).format(value),
    formatDateTime: (value: Date | number | string, options?: Intl.DateTimeFormatOptions) =>
      writtenDate(locale, value, options),
  };
}

const numberFormat = cached((locale, options?: Intl.NumberFormatOptions) => new Intl.NumberFormat(locale, options));
const dateTimeFormat = cached(
  (locale, options?: Intl.DateTimeFormatOptions) => new Intl.DateTimeFormat(locale, options),
);

/** Making a formatter takes a hundred times as long as using it, and a table formats thousands of cells. */
function cached<Options, Formatter>(make: (locale: string, options?: Options) => Formatter) {
  const formatters = new Map<string, Formatter>();
  return (locale: string, options?: Options): Formatter => {
    const key = `${locale} ${JSON.stringify(options)}`;
    const known = formatters.get(key);
    if (known) return known;
    const formatter = make(locale, options);
    formatters.set(key, formatter);
    return formatter;
  };
}
