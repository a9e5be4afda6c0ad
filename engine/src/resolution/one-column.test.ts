import { expect, it } from 'vitest';
import { shippedRules } from '../matching/test-records.ts';
import type { RecordContent } from '../record.ts';
import { person, TestEngine } from './test-engine.ts';

const line = (id: string, fields: Partial<RecordContent>): RecordContent => ({
  id,
  source: 'list',
  address: {},
  ...fields,
});
const rules = { person: await shippedRules('person'), company: await shippedRules('company') };

/** Who shares an entity with each line of the list, and about which of them a reviewer is asked. */
async function placed(useCase: 'person' | 'company', records: readonly RecordContent[]) {
  const test = await TestEngine.start(rules[useCase]);
  await test.send(...records);
  const lines = records.filter(({ source }) => source === 'list').map(({ id }) => id);
  const companions = Object.fromEntries(lines.map((id) => [id, test.groups(id)[0]!.toSorted()]));
  const { cases } = test.engine.reviewCases({ status: 'OPEN', cursor: null, limit: 10 });
  await test.remove();
  return { companions, asked: cases.map(({ recordIDs }) => recordIDs) };
}

const customers = [
  person('anna', { email: 'anna@example.com' }),
  person('otto', { firstName: 'Otto', lastName: 'Vogt', email: 'vogt@example.com' }),
  person('ida', { firstName: 'Ida', lastName: 'Vogt', email: 'vogt@example.com' }),
];
const addresses = [
  line('her address', { email: 'Anna@Example.com' }),
  line('the same line', { email: 'anna@example.com' }),
  line('address of two', { email: 'vogt@example.com' }),
  line('address of nobody', { email: 'someone@example.com' }),
];

it.each([
  ['before', [...addresses, ...customers]],
  ['behind', [...customers, ...addresses]],
])(
  'finds whoever alone has an address of a list that comes %s the customers, and asks where two have it',
  async (_when, records) => {
    const { companions, asked } = await placed('person', records);
    expect(companions['her address']).toEqual(['anna', 'her address', 'the same line']);
    expect(companions['address of nobody']).toEqual(['address of nobody']);
    expect(companions['address of two']).toHaveLength(2);
    expect(asked).toEqual([['address of two']]);
  },
);

it('takes equal names for one company where nothing else is known, and for nobody who has an address', async () => {
  const { companions, asked } = await placed('company', [
    line('elsewhere', { companyName: 'Berg Antriebstechnik AG', address: { street: 'Ring 7', city: 'Köln' } }),
    line('name', { companyName: 'BERG ANTRIEBSTECHNIK AG' }),
    line('the same line', { companyName: 'Berg Antriebstechnik AG' }),
    line('name without a form', { companyName: 'Gasthof Krone' }),
    line('the same inn', { companyName: 'Gasthof Krone' }),
  ]);
  expect(Object.values(companions)).toEqual([
    ['elsewhere'],
    ['name', 'the same line'],
    ['name', 'the same line'],
    ['name without a form', 'the same inn'],
    ['name without a form', 'the same inn'],
  ]);
  expect(asked).toEqual([]);
});
