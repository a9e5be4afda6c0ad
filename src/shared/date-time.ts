const ISO_FORM =
  /^(\d{4})(?:-(\d\d)(?:-(\d\d))?)?(?:[T ](\d\d):(\d\d)(?::(\d\d)(?:[.,](\d+))?)?(?: ?(Z|[+-](?:[01]\d|2[0-3])(?::?[0-5]\d)?))?)?$/i;

const SLASH_FORM = /^(\d{4})\/(\d\d?)\/(\d\d?)(?:(?:T|,? )(\d\d?)(:.+))?$/i;

/** As our tables and exports write it: "May 1, 2024" or "May 1, 2024, 2:00 AM". */
const SHOWN_FORM = /^([A-Z][a-z]{2}) (\d{1,2}), (\d{4})(?:, (\d{1,2}):(\d\d)\s(AM|PM))?$/;
const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];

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
  const [, year, month = 1, day = 1, hours, minutes, seconds = 0, fraction = '', zone] =
    ISO_FORM.exec(trimmed) ?? ISO_FORM.exec(inIsoForm(trimmed)) ?? [];
  const midnight = year === undefined ? undefined : utcMidnight(Number(year), Number(month), Number(day));
  if (midnight === undefined) return undefined;
  if (hours === undefined) return { wallClock: midnight, zone: 'Z' }; // a day without a time begins in UTC
  const time = timeOfDay(Number(hours), Number(minutes), Number(seconds));
  if (time === undefined) return undefined;
  return { wallClock: midnight + time + Number(fraction.slice(0, 3).padEnd(3, '0')), zone };
}

/**
 * "1.2.2024 9:30", "2024/02/01" and "Feb 1, 2024" name one day everywhere; "02/01/2024" doesn't, and stays unread.
 */
function inIsoForm(text: string): string {
  const [, name = '', date = '', shownYear, hour, minutes, half] = SHOWN_FORM.exec(text) ?? [];
  if (shownYear !== undefined) {
    const isoDay = `${shownYear}-${twoDigits(MONTHS.indexOf(name) + 1)}-${twoDigits(date)}`;
    return hour === undefined
      ? isoDay
      : `${isoDay}T${twoDigits((Number(hour) % 12) + (half === 'PM' ? 12 : 0))}:${minutes}`;
  }
  const yearFirst = text.replace(/^(\d\d?)\.(\d\d?)\.(\d{4})/, '$3/$2/$1');
  const [, year, month = '', day = '', hours, rest] = SLASH_FORM.exec(yearFirst) ?? [];
  if (year === undefined) return '';
  const isoDay = `${year}-${twoDigits(month)}-${twoDigits(day)}`;
  return hours === undefined ? isoDay : `${isoDay}T${twoDigits(hours)}${rest}`;
}

function twoDigits(number: string | number): string {
  return String(number).padStart(2, '0');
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
  if (zone === 'Z' || zone === 'z') return 0;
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
