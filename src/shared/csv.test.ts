/*
 * Pins down which cells get quotes and how lines join into a document.
 */
import { expect, it } from 'vitest';
import { escapeCsv, toCsv } from './csv.ts';

// The zero byte alone triggers the quotes and is then dropped, so "Be\0rg" comes out quoted though
// the text left has no special character.
it.each([
  ['Berg', 'Berg'],
  ['Ulm an der Donau', 'Ulm an der Donau'],
  ['Berg, Anna', '"Berg, Anna"'],
  ['"Bergs"', '"""Bergs"""'],
  ['Ulm\nDonau', '"Ulm\nDonau"'],
  ['se;no', '"se;no"'],
  ['se|no', '"se|no"'],
  [' Berg', '" Berg"'],
  ['Be\0rg', '"Berg"'],
])('writes the cell %j as %j', (cell, written) => {
  expect(escapeCsv(cell)).toBe(written);
});

it('writes a document without a last line break', () => {
  expect(toCsv(['id', 'name'], [['1', 'Berg, Anna']])).toBe('id,name\n1,"Berg, Anna"');
  expect(toCsv(['id'], [])).toBe('id');
  expect(toCsv(['id'], [[''], ['2']])).toBe('id\n""\n2');
});
