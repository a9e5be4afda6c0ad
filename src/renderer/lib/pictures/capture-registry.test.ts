/*
 * Follows four cards through the registry: none there, all registered and found, then two taken
 * back. The steps build on each other, since the registry is one set shared by the whole module.
 */
import { expect, it } from 'vitest';
import {
  type CaptureTarget,
  describeVisibleTargets,
  findCompareTarget,
  findEntityTarget,
  findOverlapTarget,
  registerCaptureTarget,
} from './capture-registry.ts';

it('finds and lists the cards that are on the page now', () => {
  expect(describeVisibleTargets()).toBe('none');
  const getEl = () => null;
  const compare: CaptureTarget = { kind: 'compare', compareKey: 'e1+e2', mode: 'golden', getEl };
  const overview: CaptureTarget = { kind: 'entity', entityId: 'e1', mode: 'overview', getEl };
  const chord: CaptureTarget = { kind: 'entity', entityId: 'e2', mode: 'chord', getEl };
  const venn: CaptureTarget = { kind: 'overlap', mode: 'venn', getEl };
  // Registers in this order and keeps only the two functions that are called later; the gap skips
  // the overview's.
  const [leaveCompare, , leaveChord] = [compare, overview, chord, venn].map(registerCaptureTarget);
  // Kinds come in the registry's own order, entity, overlap, compare, although the compare card
  // was registered first. Within a kind, the order of registration holds.
  expect(describeVisibleTargets()).toBe(
    'entity diagrams: e1 (overview), e2 (chord); overlap diagrams: venn; compare diagrams: e1+e2 (golden)',
  );
  // Id and mode must both match, and what comes back is the very object that was registered.
  expect(findEntityTarget('e2', 'chord')).toBe(chord);
  expect(findEntityTarget('e1', 'chord')).toBeUndefined();
  expect(findCompareTarget('e1+e2', 'golden')).toBe(compare);
  expect(findOverlapTarget('venn')).toBe(venn);

  // The overview and venn cards stay registered, so a test added below would start with them. A
  // kind with no cards left drops out of the text altogether.
  leaveCompare!();
  leaveChord!();
  expect(describeVisibleTargets()).toBe('entity diagrams: e1 (overview); overlap diagrams: venn');
});
