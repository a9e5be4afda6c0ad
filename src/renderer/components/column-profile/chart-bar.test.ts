/*
 * Tests the link between a chart's bars and the filters they set. The first table fixes the filter
 * value and the words of single number bars. The second makes a round trip: cells are profiled
 * into a chart, its bars become buckets, each bucket becomes filter chips, and the rows passing
 * those chips must be as many as the bar has counted.
 */
import { expect, it } from 'vitest';
import {
  buildNumericHistogram,
  type ColumnKind,
  deriveMatch,
  inferKind,
  type MatchMode,
  nextChipsForBucket,
  type ProfileChart,
  TableIndex,
} from '../../../shared/column-profile.ts';
import { barOf, numericBin } from './chart-bar.ts';

// From 0 to 120, twelve bars are 10 wide each. The last value ends in "]" because its range
// includes the maximum; the other ranges leave their end to the next bar. From 1 to 5 there is a
// bar per number, so index 2 is 3, with no range at all.
it.each([
  ['a bar for each whole number', ['1', '2', '3', '5'], true, 2, { value: '3', words: '3' }],
  ['the first of twelve', ['0', '7', '120'], true, 0, { value: '0..10', words: '0 – 10' }],
  ['the last one, with its end', ['0', '7', '120'], true, 11, { value: '110..120]', words: '110 – 120' }],
  ['fractions', ['0', '0.7', '1'], false, 1, { value: '0.083333..0.166667', words: '0.08 – 0.17' }],
  ['equal values', ['2.5', '2.5'], false, 0, { value: '2.5..2.5]', words: '2.50' }],
])('%s', (_case, values, areWhole, index, bin) => {
  expect(numericBin(buildNumericHistogram(values, areWhole)!, index)).toEqual(bin);
});

/**
 * Gives the buckets that a user could pick. A uniform chart has none, the summing row of a top
 * chart is dropped, and so are histogram bars without rows, which barOf would still describe.
 */
const bucketsOf = (chart: ProfileChart) => {
  if (chart.kind === 'uniform') return [];
  if (chart.kind === 'topN') return chart.data.filter(({ other }) => !other);
  return chart.data.flatMap(({ n }, index) => (n > 0 ? [barOf(chart, index)!.bucket] : []));
};
/**
 * Two of every cell and a third of the first. Cells that were all different could give a uniform
 * chart, which has no bars to check.
 */
const repeated = (...cells: string[]) => [...cells, ...cells, cells[0]!];
/**
 * The numbers are handed over as strings, since the profile reads cells as text.
 */
const numbers = (count: number, of: (i: number) => number) => Array.from({ length: count }, (_, i) => String(of(i)));

// What a mark counts is what its click keeps.
const columns: [name: string, cells: string[], kind?: ColumnKind, match?: MatchMode][] = [
  [
    'names in different case, and blanks that nobody sees',
    repeated('Anna', 'ANNA', ' anna', 'Anna  Berg', 'anna berg'),
  ],
  ['addresses, one of them missing', repeated('a@x.org', 'b@X.org ', 'c@y.org', 'n/a', 'N/A', 'x.org'), 'email'],
  ['addresses without a domain', repeated('a@x.org', 'nobody@', '@'), 'email'],
  [
    'phone numbers in every writing',
    repeated(
      '+49 30 123',
      '+4930123',
      ' +49(30)123',
      '+4',
      '+1 555 0142',
      '+15550142',
      '0301',
      '03012',
      'n/a',
      '+353 1',
    ),
    'phone',
  ],
  ['texts of any length', repeated('x'.repeat(5000), `${'x'.repeat(5000)}y`)],
  ['whole numbers', numbers(9, (i) => i % 5)],
  ['whole numbers, a few to a bar', numbers(13, (i) => i), 'int'],
  ['whole numbers with a fraction between', [...numbers(30, (i) => i % 6), '2.5'], 'int'],
  ['numbers with thousands, and what is none', ['990', '1,000', '1010', '52,5', 'n/a', ''], 'int'],
  ['latitudes with many digits', numbers(50, (i) => 52.52000659999999 + i * 0.0137000001)],
  ['latitudes that are nearly the same', numbers(50, (i) => 52.52 + i * 1e-9)],
  ['the largest numbers there are', ['-1.7e308', '3', '1.7e308'], 'float'],
  ['days', repeated('2024-05-01', '31.05.2024', '2024/05/07', 'unknown')],
  ['times around midnight', repeated('2024-05-01 00:10:00', '2024-05-01T23:30:00Z', '2024-05-02T00:30:00+02:00')],
  ['dates over centuries', repeated('0001-01-01', '1999-12-31', '2000-01-01', '24.06.1971', '9999-12-31')],
  ['dates that all are none', repeated('unknown', 'Unknown', '0000-00-00'), 'date'],
  ['numbers that all are none', repeated('n/a', '1..5', '-'), 'float'],
  ['sets', repeated('NAME MAIL', 'mail', 'NAME NAME'), 'enum', 'token'],
];

it.each(columns)('each bar counts the rows that it finds: %s', (name) => {
  // The row is looked up again by its name, so names must be unique in the table. A missing kind
  // is inferred from the cells, and a missing match mode is derived from that kind.
  const [, cells, kind = inferKind(cells), match = deriveMatch(kind)] = columns.find((column) => column[0] === name)!;
  const index = new TableIndex(cells);
  const getValue = (cell: string) => cell;
  const counted = bucketsOf(index.profile(getValue, kind, match).chart);
  const found = counted.map((bucket) => {
    // Starts from no chips, so the bucket's own filter is the sole condition; the search term is
    // empty too.
    const chips = nextChipsForBucket([], 'f', bucket)!;
    const passes = index.passing({ chips, term: '', fields: [{ id: 'f', getValue }], searched: [] })!;
    // The bar's count is replaced by the number of rows found, and the rest of the bucket is kept.
    // Comparing whole buckets then names the failing bar along with both counts.
    return { ...bucket, n: passes.filter(Boolean).length };
  });
  expect(found).toEqual(counted);
  // Without this, a case whose chart has no bars to pick would pass by comparing two empty lists.
  expect(counted).not.toEqual([]);
});
