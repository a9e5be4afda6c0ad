/** The language of all numbers and dates that this process writes: a page sets its own, the main process keeps English. */
let activeLocale = 'en';

export function setFormatterLocale(locale: string): void {
  activeLocale = locale;
}

export function formatNumber(value: number, options?: Intl.NumberFormatOptions): string {
  return numberFormat(activeLocale, options).format(value);
}

/** Takes valid dates only: check a text with `parseDateTime` first. */
export function formatDateTime(value: Date | number | string, options?: Intl.DateTimeFormatOptions): string {
  return dateTimeFormat(activeLocale, options).format(new Date(value));
}

/** The same for one language, whatever the process writes in. */
export function formattersOf(locale: string) {
  return {
    formatNumber: (value: number, options?: Intl.NumberFormatOptions) => numberFormat(locale, options).format(value),
    formatDateTime: (value: Date | number | string, options?: Intl.DateTimeFormatOptions) =>
      dateTimeFormat(locale, options).format(new Date(value)),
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
