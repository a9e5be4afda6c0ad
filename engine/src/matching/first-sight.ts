/*
 * Keeps a few numbers for each record, by handle, so that many pairs can be told apart without a
 * whole comparison. `add` derives them from names and birthday and counts initials and days;
 * `areOthers` and `areNamesakes` weigh them against each other. Where a number that a check needs
 * is unknown, that check rules nothing out. Answers may change as records come and go, since a
 * day's share of all records matters.
 */
import type { FirstSight } from './evidence.ts';
import { kindredNamesIn } from './first-names.ts';
import { plainText } from './letters/folding.ts';
import { writingOf } from './letters/name-sounds.ts';
import { isInitial } from './letters/other-scripts.ts';
import type { PersonValues } from './person-fields.ts';
import type { ReferenceLists } from './reference-lists.ts';
import { shareText, type Texts } from './texts.ts';
import type { Handle } from './value-index.ts';

const ARE_OTHERS = 1;
const MAY_BE_ONE = 2;
/** What is known of a record in which these are missing or manifold. */
const UNKNOWN = 0;
/** In another month, that is no error. */
const FAR_DAYS = 40;
const GENERATION_YEARS = 15;
/** What more records have is a default birthday, and tells nothing. */
const COMMON_SHARE = 0.01;

export interface PeopleAtFirstSight extends FirstSight<PersonValues> {
  /** How many have this initial for a first name, or any. With a second name, M. isn't counted: he may be Mehmet Ali. */
  countInitials(this: void, initial?: string): number;
}

export function peopleAtFirstSight(lists: ReferenceLists): PeopleAtFirstSight {
  // The empty text takes number 0, which is `UNKNOWN`, so the numbers of listed names start at 1.
  const listed = ['', ...new Set(lists.entries('given-names').map(plainText))];
  const areKindred = kindredNamesIn(lists);
  const numbers = new Map(listed.map((name, number) => [name, number]));
  /** The names that each of the list stands for. */
  const forms: (Texts | undefined)[] = [];
  // A byte for each ordered pair of names, so 1000 names take a million. 0 means not judged yet:
  // `areOtherNames` fills it in when first asked.
  const verdicts = new Uint8Array(listed.length ** 2);
  const firstNames: number[] = [];
  /** Those of the surnames that are first names, too. */
  const surnames: (number | Texts)[] = [];
  const initials: number[] = [];
  const initialsOfFirst: number[] = [];
  const birthdays: number[] = [];
  const years: number[] = [];
  /** How many records have each day. */
  const holders = new Uint32Array(dayIn('0000-12-31') + 1);
  let recordCount = 0;
  const initialCounts = new Map<string, number>();
  const countedInitials = new Map<Handle, string>();
  // The empty text holds the total, for `countInitials` without an initial.
  function countInitial(initial: string, change: 1 | -1): void {
    for (const letter of [initial, '']) initialCounts.set(letter, (initialCounts.get(letter) ?? 0) + change);
  }

  function numberOf({ ownName, firstName, furtherName }: PersonValues): number {
    const number = ownName.length === 1 && furtherName.length === 0 ? numbers.get(ownName[0]!) : undefined;
    if (number === undefined) return UNKNOWN;
    // The first record with a name fixes its forms. One with other forms gets `UNKNOWN`, since a
    // verdict is kept by number and must hold for whoever has it.
    forms[number] ??= firstName;
    const known = forms[number];
    return known.length === firstName.length && known.every((name, at) => name === firstName[at]) ? number : UNKNOWN;
  }
  function areOtherNames(number: number, other: number): boolean {
    const place = number * listed.length + other;
    if (verdicts[place] === UNKNOWN) {
      const isOne =
        shareText(forms[number]!, forms[other]!) ||
        writingOf(listed[number]!) === writingOf(listed[other]!) ||
        areKindred(forms[number]!, forms[other]!);
      verdicts[place] = isOne ? MAY_BE_ONE : ARE_OTHERS;
    }
    return verdicts[place] === ARE_OTHERS;
  }

  /** The names may be in each other's columns. */
  function isSurnameOf(handle: Handle, number: number): boolean {
    const surname = surnames[handle]!;
    return typeof surname === 'number' ? surname === number : surname.includes(listed[number]!);
  }
  // Among 5000 records, a day is common from 51 holders on. Among fewer than 100, one holder is
  // enough, so birthdays rule nobody out there.
  const isCommon = (day: number) => holders[day]! > COMMON_SHARE * recordCount;
  /** Father and son, whatever else they share. */
  function areOfTwoGenerations(a: Handle, b: Handle): boolean {
    const [day, otherDay] = [birthdays[a]!, birthdays[b]!];
    if (day === UNKNOWN || otherDay === UNKNOWN || day === otherDay) return false;
    return Math.abs(years[a]! - years[b]!) >= GENERATION_YEARS && !isCommon(day) && !isCommon(otherDay);
  }

  return {
    add(handle, values) {
      firstNames[handle] = numberOf(values);
      const { surname } = values;
      surnames[handle] = surname.length === 1 ? (numbers.get(surname[0]!) ?? UNKNOWN) : surname;
      initials[handle] = initialsIn(surname);
      initialsOfFirst[handle] = initialsIn(values.ownName);
      const day = values.birthday.length === 1 ? dayIn(values.birthday[0]!) : UNKNOWN;
      birthdays[handle] = day;
      years[handle] = Number(values.birthday[0]?.slice(0, 4));
      holders[day]!++;
      recordCount++;
      const [initial = ''] = values.ownName;
      if (isInitial(initial) && (initial !== 'm' || values.furtherName.length === 0)) {
        countedInitials.set(handle, initial);
        countInitial(initial, 1);
      }
    },
    countInitials: (initial = '') => initialCounts.get(initial) ?? 0,
    // Expects a handle that was added and not removed since: day and record are counted down
    // unchecked. Its numbers stay until it is added again.
    remove(handle) {
      const initial = countedInitials.get(handle);
      if (initial !== undefined && countedInitials.delete(handle)) countInitial(initial, -1);
      holders[birthdays[handle]!]!--;
      recordCount--;
    },
    areOthers(a, b) {
      if (areOfTwoGenerations(a, b)) return true;
      const [number, other] = [firstNames[a]!, firstNames[b]!];
      if (number === UNKNOWN || other === UNKNOWN || number === other || !areOtherNames(number, other)) return false;
      // Otto Paul and Paul Otto may be one person with the columns swapped, so a surname that is
      // the other's first name prevents the verdict.
      return !isSurnameOf(a, other) && !isSurnameOf(b, number);
    },
    areNamesakes(a, b) {
      const [surname, other] = [initials[a]!, initials[b]!];
      // A common bit is an initial that both surnames share, or one's surname and the other's own
      // name. Different letters on one bit merely leave the pair to be compared.
      const mayBeOne = (surname & (other | initialsOfFirst[b]!)) | (other & initialsOfFirst[a]!);
      if (surname === UNKNOWN || other === UNKNOWN || mayBeOne !== 0) return false;
      const [day, otherDay] = [birthdays[a]!, birthdays[b]!];
      return areFarApart(day, otherDay) && !isCommon(day) && !isCommon(otherDay);
    },
  };
}

/** Each letter is a bit. */
const initialsIn = (names: Texts) => names.reduce((letters, name) => letters | (1 << (name.charCodeAt(0) & 31)), 0);

/** 314 is the 14th of March. Where only the year is known, some files have the first of January. */
function dayIn(date: string): number {
  // Of a bare year both slices are empty and count as 0, so the sum is `UNKNOWN`.
  const day = 100 * Number(date.slice(5, 7)) + Number(date.slice(8));
  return day === 101 ? UNKNOWN : day;
}

function areFarApart(day: number, other: number): boolean {
  if (day === UNKNOWN || other === UNKNOWN) return false;
  const [month, otherMonth] = [Math.floor(day / 100), Math.floor(other / 100)];
  // Months count as 30.5 days. 31 December and 2 January give 364.5, which the shorter way round
  // the year below turns into 0.5.
  const days = Math.abs(30.5 * (month - otherMonth) + (day % 100) - (other % 100));
  // One slip may explain these: 304 and 403, for example, are the same date with day and month
  // swapped.
  const isOneWrong =
    month === otherMonth || day % 100 === other % 100 || (day % 100 === otherMonth && other % 100 === month);
  return !isOneWrong && Math.min(days, 365 - days) > FAR_DAYS;
}
