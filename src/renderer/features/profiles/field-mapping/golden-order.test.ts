/*
 * Checks the pure list functions behind the golden field editor: turning a stored choice into one
 * list with a separator and back, comparing two choices, and moving an entry. The last case joins
 * a move with the normalising that follows it.
 */
import { describe, expect, it } from 'vitest';
import { GOLDEN_LABEL_SEPARATOR as END, normalizeGoldenOrder } from '../../../../shared/external-schema/golden.ts';
import { moveKey, sameSelection, toSelection, withSeparator } from './golden-order.ts';

const order = ['name', 'email', 'phone', 'legacy'];

// With 'legacy' hidden and a label count of 1, the ticked fields are name, email and phone: the
// separator lands after name, and legacy goes last. The way back gives an equal choice because
// hidden fields already stand last in `order`.
it.each([
  ['behind its fields', { order, hidden: ['legacy'], labelCount: 1 }, ['name', END, 'email', 'phone', 'legacy']],
  ['first, without any', { order, hidden: [], labelCount: 0 }, [END, 'name', 'email', 'phone', 'legacy']],
  ['above what is unticked', { order, hidden: ['legacy'], labelCount: 3 }, ['name', 'email', 'phone', END, 'legacy']],
])('ends the label %s, and reads the same choice from the list', (_case, selection, list) => {
  expect(withSeparator(selection)).toEqual(list);
  expect(toSelection(list, new Set(selection.hidden))).toEqual(selection);
});

it.each([
  ['unticked fields in another order', { hidden: ['phone', 'name'] }, true],
  ['one more unticked field', { hidden: ['name', 'phone', 'email'] }, false],
  ['another order', { order: order.toReversed() }, false],
  ['a longer label', { labelCount: 1 }, false],
])('compares choices: %s', (_case, change, isSame) => {
  const selection = { order, hidden: ['name', 'phone'], labelCount: 0 };
  expect(sameSelection(selection, { ...selection, ...change })).toBe(isSame);
});

describe('a move', () => {
  const list = ['name', END, 'email', 'legacy'];

  // `to` is the index the entry has after the move: name taken from 0 and put at 2 stands third.
  it.each([
    ['down', 0, 2, [END, 'email', 'name', 'legacy']],
    ['up', 2, 0, ['email', 'name', END, 'legacy']],
    ['onto its own place', 1, 1, list],
    ['past the end', 3, 4, list],
    ['of nothing', 4, 0, list],
  ])('%s', (_case, from, to, moved) => {
    expect(moveKey(list, from, to)).toEqual(moved);
  });

  it('among unticked fields ends above them', () => {
    const hidden = new Set(['legacy']);
    // The move alone gives name, email, legacy, separator; normalising then lifts the separator
    // above the hidden field.
    expect(normalizeGoldenOrder(moveKey(list, 1, 3), hidden)).toEqual(['name', 'email', END, 'legacy']);
  });
});
