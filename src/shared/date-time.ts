/** Each names one day everywhere; "02/01/2024" doesn't, and stays unread. */
const DAY_FORMS: readonly RegExp[] = [
  /^(?<year>\d{4})(?:-(?<month>\d\d)(?:-(?<day>\d\d))?)?$/,
  /^(?<year>\d{4})\/(?<month>\d\d?)\/(?<day>\d\d?)$/,
  /^(?<day>\d\d?)\.(?<month>\d\d?)\.(?<year>\d{4})$/,
  /^(?<day>\d\d?)(?:\.? |-)(?<name>\p{L}+)(?:\.? |-)(?<year>\d{4})$/u,
  /^(?<name>\p{L}+)\.? (?<day>\d\d?), (?<year>\d{4})$/u,
];
const TIME_FORM =
  /(?:T|,? )(?<hours>\d\d?):(?<minutes>\d\d)(?::(?<seconds>\d\d)(?:[.,](?<fraction>\d+))?)?(?:\s?(?<half>[AP]M))?(?: ?(?<zone>Z|UTC|GMT|[+-](?:[01]\d|2[0-3])(?::?[0-5]\d)?))?$/i;
/** In English and German. */
const MONTHS: readonly string[][] = [
  ['jan', 'january', 'januar'],
  ['feb', 'february', 'februar'],
  ['mar', 'march', 'mär', 'mrz', 'märz'],
  ['apr', 'april'],
  ['may', 'mai'],
  ['jun', 'june', 'juni'],
  ['jul', 'july', 'juli'],
  ['aug', 'august'],
  ['sep', 'sept', 'september'],
  ['oct', 'october', 'okt', 'oktober'],
  ['nov', 'november'],
  ['dec', 'december', 'dez', 'dezember'],
];

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;

/**
 * The instant that a date or a date and time names, in milliseconds since 1970, or `undefined`.
 *
 * Never `Date.parse`: it takes "01.02.2024" for January, "2024-02-31" for March and "Anna 5" for a day in May, and
 * the newest date of an entity's records decides which address is shown.
 */
export function parseDateTime(text: string): number | undefined {
  const written = readWritten(text);
  if (!written) return undefined;
  const { wallClock, zone } = written;
  return zone === undefined ? fromLocal(wallClock) : wallClock - offsetOf(zone);
}

/** What calendar and clock show where the text was written, as if that were in UTC. */
export function parseWallClock(text: string): number | undefined {
  return readWritten(text)?.wallClock;
}

/** What the calendar and clock of this computer show at an instant: "2024-05-01T02:00:00.000". */
export function localWallClock(time: number): string {
  return new Date(time - new Date(time).getTimezoneOffset() * MINUTE_MS).toISOString().slice(0, -1);
}

function readWritten(text: string): { wallClock: number; zone: string | undefined } | undefined {
  const trimmed = text.trim();
  const time = TIME_FORM.exec(trimmed);
  const midnight = readDay(time ? trimmed.slice(0, time.index) : trimmed);
  if (midnight === undefined) return undefined;
  if (!time) return { wallClock: midnight, zone: 'Z' }; // a day without a time begins in UTC
  const { hours, minutes, seconds = 0, fraction = '', half, zone } = time.groups!;
  const hour = half ? (Number(hours) % 12) + (/p/i.test(half) ? 12 : 0) : Number(hours);
  const sinceMidnight = timeOfDay(hour, Number(minutes), Number(seconds));
  if (sinceMidnight === undefined) return undefined;
  return { wallClock: midnight + sinceMidnight + Number(fraction.slice(0, 3).padEnd(3, '0')), zone };
}

function readDay(text: string): number | undefined {
  for (const form of DAY_FORMS) {
    const { year, name, month = name ? monthOf(name) : 1, day = 1 } = form.exec(text)?.groups ?? {};
    if (year !== undefined) return utcMidnight(Number(year), Number(month), Number(day));
  }
}

/** From 1; 0 for a word that is none, which no day has. */
function monthOf(name: string): number {
  return MONTHS.findIndex((names) => names.includes(name.toLowerCase())) + 1;
}

function utcMidnight(year: number, month: number, day: number): number | undefined {
  const date = new Date(0);
  date.setUTCFullYear(year, month - 1, day); // `Date.UTC` would move the years 0 to 99 into the 20th century
  const exists = date.getUTCMonth() === month - 1 && date.getUTCDate() === day;
  return exists ? date.getTime() : undefined;
}

function timeOfDay(hours: number, minutes: number, seconds: number): number | undefined {
  const exists = minutes < 60 && seconds < 60 && (hours < 24 || (hours === 24 && minutes + seconds === 0));
  return exists ? hours * HOUR_MS + minutes * MINUTE_MS + seconds * 1000 : undefined;
}

function offsetOf(zone: string): number {
  if (/^[a-z]/i.test(zone)) return 0;
  const sign = zone.startsWith('-') ? -1 : 1;
  return sign * (Number(zone.slice(1, 3)) * HOUR_MS + Number(zone.slice(3).replace(':', '')) * MINUTE_MS);
}

/** The instant at which the clocks of this computer show what `wallClock` shows in UTC. */
function fromLocal(wallClock: number): number {
  const shown = new Date(wallClock);
  const local = new Date(0);
  local.setFullYear(shown.getUTCFullYear(), shown.getUTCMonth(), shown.getUTCDate());
  local.setHours(shown.getUTCHours(), shown.getUTCMinutes(), shown.getUTCSeconds(), shown.getUTCMilliseconds());
  return local.getTime();
}
