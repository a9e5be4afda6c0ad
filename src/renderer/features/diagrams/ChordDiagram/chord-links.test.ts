/*
 * Checks the path text of links and what the pointer hits, on four records a quarter turn apart
 * with one bent and one straight link.
 */
import { expect, it } from 'vitest';
import { chordPath, linkAt, recordAt } from './chord-links.ts';

/** Right, below, left and above the middle. */
const angles = new Float32Array([0, Math.PI / 2, Math.PI, -Math.PI / 2]);
const across = { a: 0, b: 2 };
const round = { a: 0, b: 1 };

it('draws links through the middle', () => {
  expect(chordPath([round, across], angles)).toBe('M720.0 260.0Q550 260 550.0 430.0M720.0 260.0Q550 260 380.0 260.0');
});

it.each([
  ['on a record', { x: 715, y: 257 }, 0, across],
  ['between two links, nearer to the bent one', { x: 592, y: 300 }, undefined, round],
  ['on the straight one', { x: 450, y: 263 }, undefined, across],
  ['inside the bow, on none', { x: 660, y: 380 }, undefined, undefined],
  ['where no link goes', { x: 550, y: 150 }, undefined, undefined],
])('finds what the pointer is on: %s', (_case, place, record, link) => {
  // At 715, 257 the record at 720, 260 is about 5.8 away, within its reach of 11. The straight
  // link is also hit there, as the two searches are independent.
  expect(recordAt(place, angles)).toBe(record);
  expect(linkAt(place, [round, across], angles)).toBe(link);
});
