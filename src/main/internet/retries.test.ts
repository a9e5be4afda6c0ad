import { expect, it } from 'vitest';
import { parseRetryAfter } from './retries.ts';

it.each([
  [null, undefined],
  [' ', undefined],
  ['1.5', 1500],
  ['-3', 0],
  ['Wed, 30 Dec 2026 12:00:10 GMT', 10_000],
  ['Wed, 30 Dec 2026 11:00:00 GMT', 0],
  ['soon', undefined],
])('reads the header “retry-after: %s” as %s ms', (header, waitMs) => {
  expect(parseRetryAfter(header, Date.parse('2026-12-30T12:00:00Z'))).toBe(waitMs);
});
