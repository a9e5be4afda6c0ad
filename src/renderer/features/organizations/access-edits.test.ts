/*
 * Checks that edits last only while they differ from what is stored, and that the rest of the
 * access shows through them. Each test passes its edits through openEdits before laying them over
 * the stored access.
 */
import { expect, it } from 'vitest';
import type { ProfileAccess } from './access-changes.ts';
import { editAccess, NO_EDITS, openEdits, withEdits } from './access-edits.ts';

const access = (assigned: boolean, override: string | null = null): ProfileAccess => ({ assigned, override });

// In the last case the stored access is already assigned, so only override: null stays open and
// clears 'VIEWER'.
it.each([
  ['stays open while it isn’t stored', { assigned: true }, access(false), access(true)],
  ['is over once it is stored', { assigned: true }, access(true), access(true)],
  ['gives no access that somebody else has taken', { override: 'ANALYST' }, access(false), access(false, 'ANALYST')],
  [
    'loses the role when access is taken and given again',
    { assigned: true, override: null },
    access(true, 'VIEWER'),
    access(true),
  ],
])('an edit %s', (_case, edit, stored, shown) => {
  const loaded = new Map([['claims', stored]]);
  const edits = openEdits(loaded, editAccess(NO_EDITS, 'claims', edit));
  expect(withEdits(loaded, edits).get('claims')).toEqual(shown);
  // Compares identity: a second pass has nothing to drop and must return the same map.
  expect(openEdits(loaded, edits)).toBe(edits);
});

it('doesn’t turn back what another changes after an edit was undone', () => {
  const loaded = new Map([['claims', access(false)]]);
  const ticked = openEdits(loaded, editAccess(NO_EDITS, 'claims', { assigned: true, override: null }));
  // Both members equal the stored ones again, so no edit is left. Otherwise assigned: false would
  // hide the access given below.
  const undone = openEdits(loaded, editAccess(ticked, 'claims', { assigned: false, override: null }));
  const changed = new Map([['claims', access(true, 'VIEWER')]]);
  expect(withEdits(changed, openEdits(changed, undone))).toEqual(changed);
});
