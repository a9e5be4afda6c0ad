/*
 * Checks that `Fingerprints` errs to one side only: a record that may share a searched value isn't
 * ruled out.
 */
import { expect, it } from 'vitest';
import { Fingerprints } from './fingerprints.ts';

it('rules out nearly all records with other values, and none that may share one', () => {
  const cities = new Fingerprints();
  const cityOf = (handle: number) => `City ${handle % 300}`;
  const textsOf = (handle: number) => [[], [cityOf(handle), 'Berlin'], [cityOf(handle)]][Math.min(handle % 10, 2)]!;
  const handles = Array.from({ length: 5000 }, (_, handle) => handle);
  for (const handle of handles) cities.put(handle, textsOf(handle));

  const isOther = cities.contradicting(['City 7', 'City 8']);
  const ruledOut = handles.filter(isOther);
  expect(ruledOut.filter((handle) => handle % 10 < 2 || ['City 7', 'City 8'].includes(cityOf(handle)))).toEqual([]);
  // Of the 4000 records with one value, 34 are in a searched city; others may pass by sharing a
  // byte.
  expect(ruledOut.length).toBeGreaterThan(3800);
});
