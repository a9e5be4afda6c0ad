/*
 * Checks how a stored choice of golden record fields is completed for the fields there are now,
 * and how it is laid over a record configuration. The cases share one configuration, which works
 * because applying a choice returns a new object and leaves `record` unchanged.
 */
import { describe, expect, it } from 'vitest';
import { getGoldenRecordFields, getSummaryFields, type SchemaConfig } from '../use-cases.ts';
import {
  applyGoldenFieldSelection,
  GOLDEN_LABEL_SEPARATOR,
  normalizeGoldenOrder,
  resolveGoldenSelection,
} from './golden.ts';

/**
 * `phone` leads here but isn't in the summary, so its move to the end shows that summary fields
 * come first.
 */
const ids = ['phone', 'name', 'email', 'dob'];
const summary = ['name', 'email', 'dob'];
const record: SchemaConfig = {
  id: 'custom',
  label: 'Custom Schema',
  summaryFields: summary,
  fields: [
    { id: 'id', label: 'ID', type: 'text', searchable: false },
    ...ids.map((id) => ({ id, label: id, type: 'text' as const })),
  ],
};

// Without a stored count, the label gets as many fields as the summary still shows: hiding `email`
// leaves 2. A stored 9 is cut to the 3 visible fields.
it.each([
  ['nothing stored', null, { order: ['name', 'email', 'dob', 'phone'], hidden: [], labelCount: 3 }],
  [
    'a hidden field',
    { hidden: ['email'] },
    { order: ['name', 'dob', 'phone', 'email'], hidden: ['email'], labelCount: 2 },
  ],
  [
    'fields that are gone or new',
    { order: ['gone', 'dob', 'phone', 'dob'], hidden: ['gone'] },
    { order: ['dob', 'phone', 'name', 'email'], hidden: [], labelCount: 3 },
  ],
  [
    'more label fields than are shown',
    { hidden: ['phone'], labelCount: 9 },
    { order: ['name', 'email', 'dob', 'phone'], hidden: ['phone'], labelCount: 3 },
  ],
])('makes a choice concrete with %s', (_case, stored, selection) => {
  expect(resolveGoldenSelection(ids, summary, stored)).toEqual(selection);
});

it('keeps hidden fields below the end of the label', () => {
  const order = ['a', 'b', GOLDEN_LABEL_SEPARATOR, 'c'];
  expect(normalizeGoldenOrder(order, new Set(['a']))).toEqual(['b', GOLDEN_LABEL_SEPARATOR, 'c', 'a']);
});

describe('a record configuration', () => {
  // Resolves to dob, name, phone, email: `phone` is appended as unmentioned, and `email` goes last
  // as hidden.
  const chosen = applyGoldenFieldSelection(record, { order: ['dob', 'name'], hidden: ['email'], labelCount: 1 });

  it('shows and labels by the choice', () => {
    expect(getGoldenRecordFields(chosen).map(({ id }) => id)).toEqual(['dob', 'name', 'phone']);
    expect(getSummaryFields(chosen)).toEqual(['dob']);
    // Zero is a choice of its own and must not fall back to the summary fields.
    expect(getSummaryFields(applyGoldenFieldSelection(record, { labelCount: 0 }))).toEqual([]);
  });

  it('forgets an earlier choice', () => {
    const next = { hidden: ['phone'] };
    expect(applyGoldenFieldSelection(chosen, next)).toEqual(applyGoldenFieldSelection(record, next));
    expect(applyGoldenFieldSelection(chosen, { order: [], hidden: [] })).toEqual(record);
    // With nothing to strip, the very same object comes back, hence `toBe`.
    expect(applyGoldenFieldSelection(record, null)).toBe(record);
  });
});
