/*
 * Reads dates in many notations as year-month-day texts, keeping every reading where the notation
 * is ambiguous. Both readable and run go through datesOf, which drops placeholders and days still
 * to come from what readingsOfDate finds. Only when no date is left does run look for a strange
 * one, a bare year or an impossible day.
 */
import { plainText } from '../letters/folding.ts';
import { distinct, NONE, type TransformerType, valuesOfCell } from './transformer.ts';

export const normalizeDate: TransformerType = {
  inputs: ['default'],
  outputs: ['main', 'strange'],
  create(lists) {
    const placeholders = new Set(lists.entries('placeholders'));
    // If 1900-01-01 is a placeholder, the year 1900 alone is one too.
    const isReal = (date: string) => !placeholders.has(date) && !placeholders.has(`${date}-01-01`);
    const datesOf = (text: string) =>
      readingsOfDate(text).filter((date) => !placeholders.has(date) && Date.parse(date) <= Date.now());
    return {
      readable([text]) {
        if (text === undefined) return {};
        const [date, ...others] = datesOf(text);
        // With two readings left, the text stays as written, for choosing one would be a guess.
        return { dateOfBirth: date === undefined || others.length > 0 ? text : date };
      },
      run(texts) {
        const dates = distinct(valuesOfCell(texts).flatMap(datesOf));
        const strange =
          dates.length > 0 ? [] : texts.flatMap((text) => strangeDate.exec(text)?.[1] ?? []).filter(isReal);
        return [dates, strange.length > 0 ? strange : NONE];
      },
    };
  },
};

/** A year alone still tells something, and so does a day that there never was: 1972-95-18 is close to 1972-05-18. */
const strangeDate = /^([12]\d{3}(?=$|-00-00$)|\d{4}-\d\d-\d\d$)/;

// The first three letters tell the months apart in English, German, French, Spanish, Italian, Dutch and Polish.
const months = new Map(
  [
    'jan ene gen sty',
    'feb fev lut',
    'mar mrz maa mae',
    'apr avr abr kwi',
    'may mai mei mag maj',
    'jun giu cze',
    'jul lug lip',
    'aug aou ago sie',
    'sep set wrz',
    'oct okt ott paz',
    'nov lis',
    'dec dez dic gru',
  ].flatMap((names, at) => names.split(' ').map((name) => [name, at + 1] as const)),
);

/** Every way to read a date: 03/04/1980 is two days, 1.2.05 may be of two centuries. */
export function readingsOfDate(text: string): string[] {
  const iso = /^(\d{4})[-/.](\d{1,2})[-/.](\d{1,2})(?:$|[T ])/.exec(text) ?? /^(\d{4})(\d\d)(\d\d)$/.exec(text);
  // An impossible day ends here with no reading, and strangeDate can still pick it up in run.
  if (iso) return isoDate(iso[1]!, iso[2]!, iso[3]!);

  const numbers = /^(\d{1,2})([-/. ]+)(\d{1,2})[-/. ]+(\d{4}|\d\d)(?:$|[T ]+\d?\d:)/.exec(text);
  if (numbers) {
    const [, first, separator, second, year] = numbers;
    const dayFirst = yearsOf(year!).flatMap((full) => isoDate(full, second!, first!));
    // Dots mean that the day comes first. With other separators 03/04/1980 gives 1980-04-03 and
    // 1980-03-04, 25/12/1980 only one date as there is no month 25, and 03/03/1980 the same date
    // twice, hence distinct.
    if (separator === '.') return dayFirst;
    return [...distinct([...dayFirst, ...yearsOf(year!).flatMap((full) => isoDate(full, first!, second!))])];
  }

  const words = plainText(text).split(' ');
  const name = words.find((word) => /^\p{L}{3}/u.test(word) && months.has(word.slice(0, 3)));
  // The first number is taken as the day and the second as the year, wherever the month's name
  // stands.
  const [day, year] = words.flatMap((word) => /^\d+/.exec(word)?.[0] ?? []);
  if (name === undefined || day === undefined || year === undefined || words.length > 5) return [];
  return yearsOf(year).flatMap((full) => isoDate(full, String(months.get(name.slice(0, 3))), day));
}

/**
 * Two digits compare as text: 05 gives 2005 and 1905, but 80 only 1980.
 */
const yearsOf = (year: string) =>
  year.length === 4 ? [year] : year < '30' ? [`20${year}`, `19${year}`] : [`19${year}`];

function isoDate(year: string, month: string, day: string): string[] {
  const date = `${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}`;
  // Date.UTC counts months from 0, so this is day 0 of the following month, the last of the one
  // meant: 29 for February 1980.
  const lastDay = new Date(Date.UTC(Number(year), Number(month), 0)).getUTCDate();
  const exists = Number(month) >= 1 && Number(month) <= 12 && Number(day) >= 1 && Number(day) <= lastDay;
  return exists ? [date] : [];
}
