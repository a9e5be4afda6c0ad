/*
 * Checks which texts are read as an instant and which are refused. Texts with a zone, or with a
 * day alone, must give the same instant on every computer; a time without a zone is read by the
 * local clock. The tests therefore run in a fixed time zone and compare results in UTC.
 */
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { parseDateTime } from './date-time.ts';
import { formatDateTime } from './format.ts';

const iso = (text: string) => {
  const time = parseDateTime(text);
  return time === undefined ? undefined : new Date(time).toISOString();
};

describe('parseDateTime', () => {
  // Berlin is one hour ahead of UTC in winter and two in summer, so 10:00 becomes 09:00 in January
  // and 08:00 in July.
  beforeAll(() => vi.stubEnv('TZ', 'Europe/Berlin'));
  afterAll(() => vi.unstubAllEnvs());

  // Fractions are cut or padded to milliseconds: .12345 gives 123 and .5 gives 500. Hour 24 is
  // accepted only as 24:00 sharp, the start of the next day.
  it.each([
    ['2024', '2024-01-01T00:00:00.000Z'],
    ['2024-05', '2024-05-01T00:00:00.000Z'],
    [' 2024-02-29 ', '2024-02-29T00:00:00.000Z'],
    ['0001-01-01', '0001-01-01T00:00:00.000Z'],
    ['2024-05-01T10:00:00Z', '2024-05-01T10:00:00.000Z'],
    ['2024-05-01t10:00:00.12345z', '2024-05-01T10:00:00.123Z'],
    ['2024-05-01 10:00:00.5+02:00', '2024-05-01T08:00:00.500Z'],
    ['2024-05-01 10:00:00 -0530', '2024-05-01T15:30:00.000Z'],
    ['2024-05-01 10:00:00+00', '2024-05-01T10:00:00.000Z'],
    ['2024-12-31T24:00Z', '2025-01-01T00:00:00.000Z'],
    ['01.02.2024', '2024-02-01T00:00:00.000Z'],
    ['1.2.2024', '2024-02-01T00:00:00.000Z'],
    ['Feb 1, 2024', '2024-02-01T00:00:00.000Z'],
    ['2024/02/01', '2024-02-01T00:00:00.000Z'],
    ['2024/02/01 10:00:30+02:00', '2024-02-01T08:00:30.000Z'],
  ])('"%s" is %s', (text, instant) => {
    expect(iso(text)).toBe(instant);
  });

  it.each([
    ['2024-01-15T10:00', '2024-01-15T09:00:00.000Z'],
    ['2024-07-15 10:00:30', '2024-07-15T08:00:30.000Z'],
    ['May 1, 2024, 2:00 AM', '2024-05-01T00:00:00.000Z'],
    ['01.07.2024 10:00', '2024-07-01T08:00:00.000Z'],
    ['1.1.2024, 9:05:07', '2024-01-01T08:05:07.000Z'],
    ['Dec 31, 2024, 12:05 PM', '2024-12-31T11:05:00.000Z'],
    ['Jan 1, 2024, 12:05 AM', '2023-12-31T23:05:00.000Z'],
  ])('"%s" is local time', (text, instant) => {
    expect(iso(text)).toBe(instant);
  });

  it('reads back what an export writes', () => {
    // Months count from 0, so this is 30 September, 23:07 in Berlin. It is a whole minute because
    // the short time style drops seconds.
    const time = Date.UTC(2024, 8, 30, 21, 7);
    expect(parseDateTime(formatDateTime(time, { dateStyle: 'medium', timeStyle: 'short' }))).toBe(time);
  });

  it.each([
    '',
    '2024-02-31',
    '2023-02-29',
    '2024-13-01',
    '2024-00-10',
    '2024-05-01T25:00',
    '2024-05-01T10:60Z',
    '2024-05-01T10',
    '2024-05-01T10:00+99:00',
    '31.02.2024',
    '12.31.2024',
    '01.02.24',
    '01.02.2024 Berlin',
    '05/01/2024',
    'Foo 1, 2024, 2:00 AM',
    'Feb 30, 2024, 2:00 AM',
    'Anna 5',
    '12',
    '1714557600000',
  ])('"%s" is no date', (text) => {
    expect(parseDateTime(text)).toBeUndefined();
  });
});
