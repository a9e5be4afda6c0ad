/*
 * Checks how the outcome of a run is written to the store that the import tabs are drawn from. The
 * tests share one tab id, but each begins a run of its own, which replaces the state left by the
 * one before.
 */
import { expect, it } from 'vitest';
import { importTabs, startRun } from './import-run.ts';

// Refused records alone are no failure: 4 of 9 added is a success, unless the run was cut off.
// With 0 added it has failed and nothing counts as submitted.
it.each([
  ['has failed when no record arrived', { added: 0, failed: 9 }, { hasFailed: true, isSubmitted: false }],
  ['has failed when it was cut off', { added: 4, failed: 5, isCutOff: true }, { hasFailed: true, isSubmitted: true }],
  ['is through when some were refused', { added: 4, failed: 5 }, { hasFailed: false, isSubmitted: true }],
])('an import into an instance %s', (_case, result, shown) => {
  startRun('tab', 'North').showSubmitted({ total: 9, ...result });
  expect(importTabs.get('tab')).toMatchObject({ run: { destination: 'North', ...shown } });
});

it('no longer waits for the entities of an import that has ended while another profile was active', () => {
  const run = startRun('tab', null);
  const counts = { totalRecords: 3, recordsAdded: 3, recordsFailed: 0, recordsSkipped: 0 };
  run.show({ progress: { ...counts, phase: 'finalizing', finalizingEtaMinutes: 1 } });
  run.showFailure(new Error('The disk is full.'));
  // Has to undo the failure shown just before: the error is cleared, and the phase leaves
  // 'finalizing' while the counts stay.
  run.showEnd();
  const progress = { ...counts, phase: 'submitting' };
  expect(importTabs.get('tab')).toMatchObject({ run: { progress, error: null, hasFailed: false } });
});
