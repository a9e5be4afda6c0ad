/*
 * Checks the texts that datasets are shown with: titles made from file names, and byte sizes. The
 * sizes depend on a formatter locale that is shared state, so a test that changes it has to set it
 * back.
 */
import { expect, it } from 'vitest';
import { setFormatterLocale } from '../../../shared/format.ts';
import { formatBytes } from '../../lib/format-bytes.ts';
import { datasetTitle, fileTitle } from './file-title.ts';

// In '.env' the dot has nothing before it, so it isn't cut off as an extension. '___.csv' leaves
// no words at all and falls back to the whole name.
it.each([
  ['customer_list-2024.csv', 'Customer List 2024'],
  ['/home/ida/myFileName.xlsx', 'My File Name'],
  ['C:\\data\\report.v2.final.csv', 'Report V2 Final'],
  ['.env', 'Env'],
  ['___.csv', '___.csv'],
  ['östra  kunder', 'Östra Kunder'],
])('titles %s as %s', (fileName, title) => {
  expect(fileTitle(fileName)).toBe(title);
});

it('titles records without an import by their day', () => {
  expect(datasetTitle({ kind: 'direct', fileName: 'direct-2026-03-01.json' })).toBe('2026-03-01');
  expect(datasetTitle({ fileName: 'crm-2026-03-01.csv' })).toBe('Crm 2026 03 01');
});

it.each([
  [0, '—'],
  [1023, '1023 B'],
  [1536, '1.5 KB'],
  [5 * 1024 ** 3, '5.0 GB'],
])('writes %d bytes as %s', (bytes, text) => {
  expect(formatBytes(bytes)).toBe(text);
});

it('goes no further than the largest unit asked for', () => {
  expect(formatBytes(5 * 1024 ** 3, { largestUnit: 'MB' })).toBe('5120.0 MB');
});

it('writes sizes in the language of the page', () => {
  setFormatterLocale('de');
  expect(formatBytes(1536)).toBe('1,5 KB');
  setFormatterLocale('en');
});
