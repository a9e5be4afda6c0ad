/*
 * Checks which records give a case its name. Each row builds an entity, asks about the same three
 * links and compares the summary of the golden record, where a birth date or e-mail address shows
 * whose values were used.
 */
import { expect, it } from 'vitest';
import { summarize } from '../../shared/record-fields.ts';
import { getUseCaseConfig } from '../../shared/use-cases.ts';
import { caseGoldenRecord } from './case-facts.ts';

const config = getUseCaseConfig('person')!;
const hans = (id: string, members: object = {}) => ({
  id,
  source: 'crm',
  firstName: 'Hans',
  lastName: 'Voss',
  ...members,
});
const father = hans('father', { dateOfBirth: '1950-03-11' });
const son = hans('son', { dateOfBirth: '1980-05-02', email: 'hans@example.org' });
const order = hans('order');
const invoice = hans('invoice', { email: 'hans@example.org' });

it.each([
  ['one of two', [father, son], {}, 'Hans Voss 1950-03-11'],
  ['the larger part', [father, son, invoice], {}, 'Hans Voss hans@example.org 1980-05-02'],
  ['whoever may join others', [order, father, son], { father: 'E2', son: 'E3' }, 'Hans Voss'],
])('calls a case by %s, not by values of two people', (_case, records, elsewhere, name) => {
  // The asked links name one side with a ":2" suffix and can run against the edge (son to father,
  // where the edge is father:son). They must still match the edges, or father and son would count
  // as one part.
  const asked = [
    ['son', 'father'],
    ['order', 'father'],
    ['order', 'son'],
  ].map(([a, b]) => ({ a: `${a}:2`, b: b!, rules: [] }));
  const entityOf = new Map(Object.entries({ order: 'E1', ...elsewhere }));
  // Without `elsewhere` the entity has no `entityOf`, so all its records count as its own. In the
  // last row only the order is in E1.
  const entity = {
    id: 'E1',
    records,
    edges: ['father:son:R', 'son:invoice:R', 'order:father:R', 'order:son:R'],
    ...(Object.keys(elsewhere).length > 0 && { entityOf }),
  };
  const golden = caseGoldenRecord({ candidates: [{ entityID: 'E1', links: asked }] }, entity, config);
  expect(summarize(golden, config)).toBe(name);
});
