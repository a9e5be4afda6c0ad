/*
 * Pins down how the records of an entity become a tier: axes are chosen, different values are
 * counted per field, counts are capped for drawing, and the tier follows from the axes that
 * differ. The early tests take these steps one at a time, partly with invented counts, and the
 * last one runs them together on sample records.
 */
import { expect, it } from 'vitest';
import {
  buildFingerprintModel,
  defaultAxisIds,
  deriveCoherenceTier,
  entityCoherence,
  fingerprintModelFromCounts,
  sanitizeAxisIds,
} from './fingerprint.ts';
import { annaCrm, annaNewsletter, annaShop } from './test-records.ts';
import { getUseCaseConfig, type SchemaConfig } from './use-cases.ts';

const person = getUseCaseConfig('person');

it('takes six attributes as axes, or six fields of a schema without attributes', () => {
  expect(defaultAxisIds(person)).toEqual(['firstName', 'lastName', 'dateOfBirth', 'email', 'phone', 'address.street']);
  // None of these eight is searchable, so no attribute is found and the first six of all fields
  // step in.
  const fields = [...'abcdefgh'].map((id) => ({ id, label: id, type: 'text', searchable: false }) as const);
  const schema: SchemaConfig = { id: 'custom', label: '', summaryFields: [], fields };
  expect(defaultAxisIds(schema).join('')).toBe('abcdef');
  // A single attribute is enough to end that fallback, and the list is not filled up to six.
  expect(defaultAxisIds({ ...schema, fields: [...fields, { id: 'x', label: 'x', type: 'text' }] })).toEqual(['x']);
});

// Unknown ids and repeats go first, then the default axes fill the rest up to six. `phone` and
// `source` are thus followed by four defaults, and `address.street` no longer fits. If no known id
// is left, the result is undefined rather than the defaults.
it.each([
  ['nothing', null, undefined],
  ['a text', 'email', undefined],
  ['fields of another schema', ['vatNumber', 7], undefined],
  [
    'some, one of them twice',
    ['phone', 'gone', 'source', 'phone'],
    ['phone', 'source', 'firstName', 'lastName', 'dateOfBirth', 'email'],
  ],
  [
    'eight',
    ['source', 'phone', 'email', 'lastName', 'firstName', 'address.city', 'address.street', 'address.country'],
    ['source', 'phone', 'email', 'lastName', 'firstName', 'address.city'],
  ],
])('reads chosen axes: %s', (_case, wanted, axes) => {
  expect(sanitizeAxisIds(wanted, person)).toEqual(axes);
});

it('counts the different values of the records, whatever their case and outer blanks', () => {
  const plain = { source: ' CRM ', phone: 'N/A' };
  // `gone` is no field of the schema and gives no axis, while the counts below cover fields that
  // are no axes, too.
  const model = buildFingerprintModel({ records: [annaCrm, annaShop, annaNewsletter, plain] }, person, [
    'lastName',
    'gone',
    'phone',
  ]);
  expect(model.axes.map(({ field, distinct }) => [field.id, distinct])).toEqual([
    ['lastName', 2],
    ['phone', 2],
  ]);
  expect(model.distinctByFieldId).toMatchObject({ firstName: 1, email: 2, source: 3, 'address.street': 1 });
});

it('caps what is drawn and keeps the true count', () => {
  // Only `email` has a count: 9 is drawn as 6, and the absent `phone` reads as 0.
  const model = fingerprintModelFromCounts(person, ['email', 'phone'], { email: 9 });
  expect(model.axes).toMatchObject([
    { distinct: 6, distinctTrue: 9 },
    { distinct: 0, distinctTrue: 0 },
  ]);
});

// A lone record is strong before its counts are looked at; with more records, 3 and 3 would be
// weak. Moderate needs exactly one differing axis with exactly two values.
it.each([
  ['one record', { a: 3, b: 3 }, 1, 'strong'],
  ['no difference', { a: 1, b: 0 }, 4, 'strong'],
  ['two values on one axis', { a: 2, b: 1 }, 2, 'moderate'],
  ['two values on two axes', { a: 2, b: 2 }, 2, 'weak'],
  ['three values on one axis', { a: 3 }, 3, 'weak'],
  ['differences on other fields only', { a: 1, c: 5 }, 5, 'strong'],
])('grades an entity: %s', (_case, counts, recordCount, tier) => {
  // `constructor` is an axis without a count: only own keys are read, so it gives 0 and not the
  // inherited function. `c` is no axis and changes nothing.
  expect(deriveCoherenceTier(counts, ['a', 'b', 'constructor'], recordCount)).toBe(tier);
});

it('grades the records of an entity over the default axes', () => {
  // These two differ on one default axis, with two values; the third record adds a further value
  // or a further axis.
  expect(entityCoherence({ records: [annaCrm, annaNewsletter] }, person).tier).toBe('moderate');
  expect(entityCoherence({ records: [annaCrm, annaShop, annaNewsletter] }, person).tier).toBe('weak');
});
