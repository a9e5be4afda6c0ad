/*
 * Proves that the examples of the console can be run, without running them: each is parsed,
 * validated against a schema and has its variables coerced. Local examples meet the engine's own
 * schema, external ones the schema that they were derived from. The last test looks at the lines
 * of the record insights alone, for schemas with and without the special fields.
 */
import { buildSchema, parse, printSchema, validate } from 'graphql';
import { getVariableValues } from 'graphql/execution/values';
import { expect, it } from 'vitest';
import { schemaOf } from '../../../../engine/src/server/schema.ts';
import { derive, SMALL_INSTANCE } from '../../../shared/external-schema/test-instance.ts';
import type { SchemaConfig } from '../../../shared/use-cases.ts';
import { buildRecordInsightsQuery } from './record-insights.ts';
import { getExternalSamples, getSamples } from './samples.ts';

/**
 * Printed to text, since the external case derives its instance from the same schema.
 */
const person = printSchema(schemaOf('person'));

// The external lists differ by the record insights, which need a capability of the instance.
it.each([
  ['people', person, getSamples('person'), 7],
  ['companies', printSchema(schemaOf('company')), getSamples('company'), 7],
  ['an instance with every optional member', person, getExternalSamples(derive(person)), 4],
  ['an instance with none', SMALL_INSTANCE, getExternalSamples(derive(SMALL_INSTANCE)), 3],
])('gives examples that can be run: %s', (_case, schemaText, samples, count) => {
  const schema = buildSchema(schemaText);
  expect(samples).toHaveLength(count);
  for (const { query, vars, op } of samples) {
    const document = parse(query);
    // The query is the message of a failure, so that the sample at fault can be told.
    expect(validate(schema, document), query).toEqual([]);
    const operation = document.definitions[0]!;
    if (operation.kind !== 'OperationDefinition') throw new Error('no operation');
    expect(operation.name?.value).toBe(op);
    // The result has either `errors` or the coerced values, so a missing required variable or one
    // of the wrong type fails here.
    expect(getVariableValues(schema, operation.variableDefinitions ?? [], JSON.parse(vars)), vars).not.toHaveProperty(
      'errors',
    );
  }
});

/**
 * Only the lines of the insights are indented by eight blanks or more; the rest of the document
 * has fewer.
 */
const insightsOf = (fields: SchemaConfig['fields']) =>
  buildRecordInsightsQuery({ id: 'custom', label: '', summaryFields: [], fields }, 'Q')
    .split('\n')
    .filter((line) => line.startsWith(' '.repeat(8)))
    .map((line) => line.trim().replaceAll(' { value frequency percentage }', ''));

it('rebuilds the golden record from the fields that a schema has', () => {
  const text = { label: '', type: 'text' } as const;
  expect(
    insightsOf([
      { id: 'count', ...text },
      { id: 'address.city', ...text },
    ]),
  ).toEqual([
    'count_: count',
    'count: frequencyDistribution(field: "count", top: 1)',
    'address: first { address { city } }',
  ]);
  // `source` and `recordedAt` get no line of their own as values. They only shape the other lines,
  // under their `queryField` names.
  expect(
    insightsOf([
      { id: 'source', queryField: 'dataSource', ...text },
      { id: 'recordedAt', queryField: 'made_at', searchable: false, ...text },
      { id: 'address.city', ...text },
    ]),
  ).toEqual([
    'count',
    'sources: frequencyDistribution(field: "dataSource")',
    'address: newest(field: "made_at") { address { city } }',
  ]);
});
