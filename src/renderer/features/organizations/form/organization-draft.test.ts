/*
 * Checks that a draft keeps the edits made in the form while it takes over what others have
 * changed in the service. Each case compares the merged fields, and the changes a save would then
 * send.
 */
import { expect, it } from 'vitest';
import { domainChanges } from '../domains.ts';
import { domainField, domainTexts, followStored, isEdited, organizationDraft } from './organization-draft.ts';

const A = 'a.example';
const B = 'b.example';
const C = 'c.example';

// All cases start from A and B stored. If only A is left here while the service has A, B and C,
// then B stays removed and C is taken over, which shows A and C.
it.each([
  { case: 'another adds one', edited: [A, B], now: [A, B, C], shown: [A, B, C], add: [], remove: [] },
  {
    case: 'another adds one while one is added here',
    edited: [A, B, C],
    now: [A, B, 'd.example'],
    add: [C],
    remove: [],
  },
  { case: 'another removes one', edited: [A, B, C], now: [A], shown: [A, C], add: [C], remove: [] },
  { case: 'one was removed here', edited: [A], now: [A, B, C], shown: [A, C], add: [], remove: [B] },
  { case: 'the own one is stored, the next was refused', edited: [A, C, 'x'], now: [A, B, C], add: ['x'], remove: [B] },
  { case: 'a field is still empty', edited: [A, B, ''], now: [A, B, C], shown: [A, B, C, ''], add: [], remove: [] },
])('keeps only the edits made here when $case', ({ edited, now, shown, add, remove }) => {
  // Replaces the fields but not stored, so the difference between them counts as edited here.
  const draft = { ...organizationDraft({ name: 'Nordhaf', domains: [A, B] }), domains: edited.map(domainField) };
  const followed = followStored(draft, { name: 'Nordhaf Group', domains: now });
  if (shown) expect(domainTexts(followed)).toEqual(shown);
  expect(followed.name).toBe('Nordhaf Group');
  // Matches only add and remove, as the result also holds the entered domains.
  expect(domainChanges(now, domainTexts(followed))).toMatchObject({ add, remove });
});

it('keeps a name that is being typed, and knows when everything is stored', () => {
  const draft = { ...organizationDraft({ name: 'Nordhaf', domains: [A] }), name: 'Nordhaf Group' };
  // The typed name stays even when the stored one changes to something else.
  expect(followStored(draft, { name: 'Nordhaf AB', domains: [A] }).name).toBe('Nordhaf Group');
  expect(isEdited(draft)).toBe(true);
  // Once the service has the typed name, nothing is left to save.
  expect(isEdited(followStored(draft, { name: 'Nordhaf Group', domains: [A] }))).toBe(false);
});
