/*
 * Checks how typed settings are read: each row lays some values over the defaults and compares the
 * size bounds, the case limit and the permission to run in one go.
 */
import { expect, it } from 'vitest';
import { canRun, DEFAULT_SETTINGS, filtersOf, maxCasesOf } from './settings.ts';

// The expected values are minSize, maxSize, case limit and canRun. Bounds of 5 and 3 are both
// read, but crossed they forbid the run.
it.each([
  ['nothing typed', {}, [null, null, 20, true]],
  ['bounds', { minSize: ' 2', maxSize: '2' }, [2, 2, 20, true]],
  ['the smaller bound last', { minSize: '5', maxSize: '3' }, [5, 3, 20, false]],
  ['a size that is no whole number', { minSize: '2.5', maxSize: 'x' }, [null, null, 20, true]],
  ['no limit', { maxCases: ' ' }, [null, null, Number.POSITIVE_INFINITY, true]],
  ['no case', { maxCases: '0' }, [null, null, null, false]],
  ['a limit that is no whole number', { maxCases: '1e3' }, [null, null, null, false]],
  ['no impact ticked', { impacts: [] }, [null, null, 20, false]],
  ['no tier ticked', { coherence: [] }, [null, null, 20, false]],
])('reads %s', (_case, typed, expected) => {
  const settings = { ...DEFAULT_SETTINGS, ...typed };
  const { minSize, maxSize } = filtersOf(settings);
  expect([minSize, maxSize, maxCasesOf(settings), canRun(settings)]).toEqual(expected);
});
