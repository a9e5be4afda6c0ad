/*
 * Pins the exact names of export files, with a fixed time passed in so that no result depends on
 * when the tests run.
 */
import { expect, it } from 'vitest';
import {
  batchRecordsExportName,
  datasetsExportName,
  diagramExportName,
  exportPartName,
  exportStamp,
  linkedRecordsExportName,
} from './export-filenames.ts';

/**
 * Half past midnight at +02:00 is still 22:30 of the day before in UTC, so the two days differ.
 */
const time = new Date('2026-02-01T00:30:00+02:00');

it('stamps the UTC day, not the local one', () => {
  expect(exportStamp(time)).toBe('2026-01-31');
});

// A name part is cut at 100 bytes without splitting a letter: at three bytes each, 33 of these 80
// letters fit, which is sixteen pairs and one more.
it.each([
  [datasetsExportName('Жители (neu)', undefined, time), 'datasets-Жители__neu_-2026-01-31.csv'],
  [datasetsExportName('顧客'.repeat(40), 'jsonl', time), `datasets-${'顧客'.repeat(16)}顧-2026-01-31.jsonl`],
  [batchRecordsExportName('b1', 'jsonl', time), 'upload-b1-2026-01-31.jsonl'],
  [diagramExportName('exploration', 'chord', time), 'exploration-chord-2026-01-31.png'],
  [linkedRecordsExportName('../../a:b\\c', undefined, time), 'linked-records-.._.._a_b_c-2026-01-31.csv'],
  [linkedRecordsExportName('x'.repeat(5000), undefined, time), `linked-records-${'x'.repeat(100)}-2026-01-31.csv`],
])('names an export %s', (name, expected) => {
  expect(name).toBe(expected);
});

it.each([
  ['datasets-2026-01-31.jsonl', 2, 'datasets-2026-01-31-part-002.jsonl'],
  ['people.v2.csv', 1000, 'people.v2-part-1000.csv'],
  ['people', 1, 'people-part-001'],
  ['.people', 1, '.people-part-001'],
])('names part %s %i', (name, part, expected) => {
  expect(exportPartName(name, part)).toBe(expected);
});
