const ISO_FORM =
  /^(\d{4})(?:-(\d\d)(?:-(\d\d))?)?(?:[T ](\d\d):(\d\d)(?::(\d\d)(?:[.,](\d+))?)?(?: ?(Z|[+-](?:[01]\d|2[0-3])(?::?[0-5]\d)?))?)?$/i;

const SLASH_FORM = /^(\d{4})\/(\d\d?)\/(\d\d?)(?:(?:T|,? )(\d\d?)(:.+))?$/i;

/** As our exports write it: "May 1, 2024, 2:00 AM". */
const EXPORT_FORM = /^([A-Z][a-z]{2}) (\d{1,2}), (\d{4}), (\d{1,2}):(\d\d)\s(AM|PM)$/;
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
  const trimmed = text.trim();
  const iso = ISO_FORM.exec(trimmed) ?? ISO_FORM.exec(inIsoForm(trimmed));
  if (iso) {
    const [, year, month = 1, day = 1, hours, minutes, seconds = 0, fraction = '', zone] = iso;
    const midnight = utcMidnight(Number(year), Number(month), Number(day));
    if (midnight === undefined || hours === undefined) return midnight; // a day without a time begins in UTC
    const time = timeOfDay(Number(hours), Number(minutes), Number(seconds));
    if (time === undefined) return undefined;
    const wallClock = midnight + time + Number(fraction.slice(0, 3).padEnd(3, '0'));
    return zone === undefined ? fromLocal(wallClock) : wallClock - offsetOf(zone);
  }
  const exported = EXPORT_FORM.exec(trimmed);
  if (exported) {
    const [, month = '', day, year, hours, minutes, half] = exported;
    const midnight = utcMidnight(Number(year), MONTHS.indexOf(month) + 1, Number(day));
    const time = timeOfDay((Number(hours) % 12) + (half === 'PM' ? 12 : 0), Number(minutes), 0);
    return midnight === undefined || time === undefined ? undefined : fromLocal(midnight + time);
  }
  return undefined;
}

/** "1.2.2024 9:30" and "2024/02/01" name one day everywhere; "02/01/2024" doesn't, and stays unread. */
function inIsoForm(text: string): string {
  const yearFirst = text.replace(/^(\d\d?)\.(\d\d?)\.(\d{4})/, '$3/$2/$1');
  const [, year, month = '', day = '', hours, rest] = SLASH_FORM.exec(yearFirst) ?? [];
  if (year === undefined) return '';
  const date = `${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}`;
  return hours === undefined ? date : `${date}T${hours.padStart(2, '0')}${rest}`;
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
