/*
 * Checks forbidden characters, endings and device names; `console.csv` shows that a device name
 * must match whole.
 */
import { expect, it } from 'vitest';
import { isWindowsName } from './windows-names.ts';

it.each([
  ['Kunden 2026 (neu), Ä&Ö.csv', true],
  ['Kunden: 2026.csv', false],
  ['who?.csv', false],
  ['export. ', false],
  ['nul.csv', false],
  ['COM1', false],
  ['console.csv', true],
])('tells whether Windows stores “%s”: %s', (name, isStored) => {
  expect(isWindowsName(name)).toBe(isStored);
});
