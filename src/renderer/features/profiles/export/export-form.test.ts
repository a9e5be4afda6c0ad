/*
 * Checks how typed amounts become export options, and how options and a record count become a plan
 * of files.
 */
import { expect, it } from 'vitest';
import { exportOptions, NEW_EXPORT, plannedFiles } from './export-form.ts';

// "2.9" is rounded down to 2. "many" gives NaN, which fails the comparison with 1 and so means no
// limit.
it.each([
  ['25', 25],
  ['1e5', 100_000],
  ['2.9', 2],
  ['', null],
  ['0', null],
  ['-3', null],
  ['many', null],
])('reads "%s" as an amount of %s', (amount, expected) => {
  const chosen = { isLimited: true, amount };
  const options = exportOptions({ ...NEW_EXPORT, limit: chosen, split: chosen });
  expect(options).toMatchObject({ limit: expected, recordsPerFile: expected });
  // The same text must have no effect while the choice is "all".
  expect(exportOptions({ ...NEW_EXPORT, limit: { isLimited: false, amount } }).limit).toBeNull();
});

// 250,000 records in parts of 100,000 round up to 3 files; an unknown count gives 0, which is
// raised to 1.
it.each([
  ['one file', null, null, 250_000, 1, ['datasets-Sales-2026-08-28.jsonl']],
  ['a file for each 100,000 records', null, 100_000, 250_000, 3, ['-part-001', '-part-002', '-part-003']],
  ['fewer files for fewer records', 150_000, 100_000, 250_000, 2, ['-part-001', '-part-002']],
  ['at least one part', null, 100_000, null, 1, ['-part-001']],
  ['as many parts as the limit needs', 200, 100, null, 2, ['-part-001', '-part-002']],
])('plans %s', (_case, limit, recordsPerFile, recordCount, count, names) => {
  const files = plannedFiles(
    { format: 'jsonl', enrichEntityId: true, limit, recordsPerFile },
    { name: 'Sales', recordCount },
    new Date('2026-08-28T23:00Z'),
  );
  expect(files.count).toBe(count);
  expect(files.names()).toEqual(names.map((name) => expect.stringContaining(name)));
  expect(files.names(1)).toHaveLength(1);
});
