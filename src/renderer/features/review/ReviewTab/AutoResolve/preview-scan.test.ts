/*
 * Runs the preview scan against a queue made up in memory and checks how far it reads. The cases
 * differ only in the size of their entity, so a filter on the minimum size decides how many match.
 * The last state that was published is what counts.
 */
import { expect, it, vi } from 'vitest';
import { getUseCaseConfig } from '../../../../../shared/use-cases.ts';
import type { ReviewCase, ReviewEngine } from '../../../../review/engine.ts';
import { PreviewScan, type PreviewState } from './preview-scan.ts';
import { DEFAULT_SETTINGS, filtersOf } from './settings.ts';

/** A queue of so many cases, of which each has an entity of two records, or of three when `isLarge`. */
function queueOf(count: number, isLarge: (at: number) => boolean): ReviewEngine {
  const caseAt = (at: number): ReviewCase => ({
    id: String(at),
    status: 'OPEN',
    createdAt: '',
    recordIDs: [`x${at}`],
    entityID: '',
    candidates: [{ entityID: '', links: [{ a: `x${at}`, b: 'y', rules: [] }] }],
  });
  return {
    config: getUseCaseConfig('person'),
    // The cursor is the position of the next case, written as a string, and null once the queue is
    // at its end.
    listCases: async ({ cursor = '0', limit = 0 }) => {
      const next = Number(cursor) + limit;
      const cases = Array.from({ length: Math.min(limit, count - Number(cursor)) }, (_, at) =>
        caseAt(Number(cursor) + at),
      );
      return { openCount: count, nextCursor: next < count ? String(next) : null, cases };
    },
    entityByRecord: async (id) => {
      // The number after the "x" leads back to the position of the case, which decides whether a
      // third record is added.
      const ids = [id, 'y', ...(isLarge(Number(id.slice(1))) ? ['z'] : [])];
      return {
        id: `e${id}`,
        records: ids.map((record) => ({ id: record, source: 'crm' })),
        edges: [`${id}:y:PHONE`, 'y:z:EMAIL'],
      };
    },
  } as Partial<ReviewEngine> as ReviewEngine;
}

const large = { ...filtersOf(DEFAULT_SETTINGS), minSize: 3 };

// A page has 20 cases. With every tenth one matching, two pages give four matches, which is below
// the five wanted; the third brings six after 60 cases.
it.each([
  ['all of a queue with few that match', 150, (at: number) => at === 3 || at === 140, 150, 2, true],
  ['no more than 200 cases when none matches', 1000, () => false, 200, 0, false],
  ['to the end of the page on which the fifth is', 1000, (at: number) => at % 10 === 0, 60, 6, false],
])('reads %s', async (_case, count, isLarge, read, matching, isWhole) => {
  const states: PreviewState[] = [];
  const scan = new PreviewScan(queueOf(count, isLarge), (state) => states.push(state));
  await scan.readFor(large);
  const { cases, isReading, isComplete } = states.at(-1)!;
  expect([cases.length, cases.filter(({ facts }) => facts.size === 3).length, isReading, isComplete]).toEqual([
    read,
    matching,
    false,
    isWhole,
  ]);
});

it('goes on for other filters from where it is, and says nothing once it was stopped', async () => {
  const onChange = vi.fn<(state: PreviewState) => void>();
  const scan = new PreviewScan(
    queueOf(1000, () => false),
    onChange,
  );
  await scan.readFor(filtersOf(DEFAULT_SETTINGS));
  expect(onChange.mock.lastCall![0].cases).toHaveLength(20);
  // Not awaited on purpose: the second call arrives while the page is being read, only replaces
  // the filters and returns. All 40 cases match those, so the scan ends after this one page
  // instead of going on to 200.
  const reading = scan.readFor(large);
  await scan.readFor({ ...large, minSize: 2 });
  await reading;
  expect(onChange.mock.lastCall![0].cases).toHaveLength(40);
  scan.stop();
  onChange.mockClear();
  await scan.readFor(large);
  expect(onChange).not.toHaveBeenCalled();
});
