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
async function placed(records: readonly RecordContent[]) {
  const test = await TestEngine.start(rules.person);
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
    const { companions, asked } = await placed(records);
    expect(companions['her address']).toEqual(['anna', 'her address', 'the same line']);
    expect(companions['address of nobody']).toEqual(['address of nobody']);
    expect(companions['address of two']).toHaveLength(2);
    expect(asked).toEqual([['address of two']]);
  },
);

it('says of an address that a couple shares nothing that only the two have in common', async () => {
  const test = await TestEngine.start(rules.person);
  const home = { email: 'vogt@example.com', phone: '+49 30 1234567', address: { street: 'Weg 7', city: 'Kiel' } };
  const couple = [
    person('ida', { ...home, firstName: 'Ida', dateOfBirth: '1980-03-14' }),
    person('otto', { ...home, firstName: 'Otto', dateOfBirth: '1978-11-02' }),
  ];
  await test.send(...couple, line('address', { email: home.email }));
  const { cases } = test.engine.reviewCases({ status: 'OPEN', cursor: null, limit: 10 });
  const links = cases.flatMap(({ candidates }) => candidates.flatMap((candidate) => candidate.links));
  expect(links.map(({ a, b, rules }) => [a, b, rules.map(({ id }) => id)]).sort()).toEqual([
    ['address', 'ida', ['EMAIL']],
    ['address', 'otto', ['EMAIL']],
  ]);
  await test.remove();
});

const elsewhere = (id: string, companyName: string, city = 'Köln'): RecordContent => ({
  ...line(id, { companyName, address: { street: `${city}er Weg 7`, city } }),
  source: 'crm',
});
const companies = [
  elsewhere('berg', 'Berg Antriebstechnik AG'),
  ...['Ulm', 'Kiel'].map((city) => elsewhere(`inn in ${city}`, 'Gasthof Krone', city)),
  ...['Ulm', 'Kiel', 'Jena', 'Bonn'].map((city) => elsewhere(`bar in ${city}`, 'Bar Centrale', city)),
  elsewhere('of another form', 'Vogt Bau GmbH'),
];
const names = [
  line('name', { companyName: 'BERG ANTRIEBSTECHNIK AG' }),
  line('the same line', { companyName: 'Berg Antriebstechnik AG' }),
  line('name of two', { companyName: 'Gasthof Krone' }),
  line('name of many', { companyName: 'Bar Centrale' }),
  line('form of nobody', { companyName: 'Vogt Bau AG' }),
  line('in capitals', { companyName: 'GASTHOF KRONE' }),
];

/** What a reviewer is asked about each record: whether it is one of these. */
const questions = ({ engine }: TestEngine) =>
  engine
    .reviewCases({ status: 'OPEN', cursor: null, limit: 10 })
    .cases.map(({ recordIDs: [id], candidates }) => [id, ...candidates.map(({ links }) => links[0]!.b).sort()])
    .sort();

it.each([
  ['before', 'merge', [...names, ...companies]],
  ['behind', 'merge', [...companies, ...names]],
  ['behind', 'defer', [...companies, ...names]],
] as const)(
  'joins equal names of a list that comes %s the companies, and asks whose they are (%s)',
  async (_when, joinStrategy, records) => {
    const test = await TestEngine.start({ ...rules.company, isDeferring: joinStrategy === 'defer' });
    await test.send(...records);
    const entities = test.groups(...names.map(({ id }) => id)).map((ids) => ids.sort());
    expect(entities).toEqual([
      ['name', 'the same line'],
      ['name of two'],
      ['name of many'],
      ['form of nobody'],
      ['in capitals'],
    ]);
    expect(questions(test)).toEqual([
      ['name of two', 'inn in Kiel', 'inn in Ulm'],
      ['name', 'berg'],
    ]);
    await test.remove();
  },
);

it.each([
  ['joins a name with the company that a reviewer has found', true, [['berg', 'branch', 'name', 'the same line']]],
  [
    'never asks again about a company that is another one',
    false,
    [
      ['berg', 'branch'],
      ['name', 'the same line'],
    ],
  ],
])('%s, whatever comes later', async (_what, keep, entities) => {
  const test = await TestEngine.start(rules.company);
  await test.send(companies[0]!, ...names.slice(0, 2));
  const [asked] = test.engine.reviewCases({ status: 'OPEN', cursor: null, limit: 10 }).cases;
  const actor = { kind: 'HUMAN', id: 'rita', name: 'Rita' } as const;
  const { lock } = await test.engine.claimReviewCase(asked!.id, actor);
  const verdicts = [{ a: 'name', b: 'berg', keep }];
  await test.engine.resolveReviewCase({ id: asked!.id, lock, verdicts, actor, reason: null });
  const branch = { ...companies[0]!, id: 'branch', registrationNumber: 'HRB 1234' };
  await test.send(branch, ...companies.slice(1));
  await test.restart();
  await test.send(...names.slice(0, 2).map((record) => ({ ...record, sourceID: '7' })));
  expect(test.groups('berg', 'name').map((ids) => ids.sort())).toEqual(entities);
  expect(questions(test)).toEqual([]);
  // As when the list of last month is deleted once that of this month is there.
  await test.engine.disassemble(['name'], {});
  await test.send(line('the same again', { companyName: 'Berg Antriebstechnik AG' }));
  const left = entities.map((ids) => ids.map((id) => (id === 'name' ? 'the same again' : id)).sort());
  expect(test.groups('berg', 'the same line').map((ids) => ids.sort())).toEqual(left);
  expect(questions(test)).toEqual([]);
  await test.remove();
});

it('leaves no way to write a name without an answer once a reviewer has said whose it is', async () => {
  const test = await TestEngine.start(rules.company);
  await test.send(...companies.slice(1, 3), ...names.filter(({ companyName }) => /krone/i.test(companyName!)));
  const actor = { kind: 'HUMAN', id: 'rita', name: 'Rita' } as const;
  const [raised] = test.engine.reviewCases({ status: 'OPEN', cursor: null, limit: 10 }).cases;
  const { lock } = await test.engine.claimReviewCase(raised!.id, actor);
  const links = raised!.candidates.flatMap((candidate) => candidate.links);
  const verdicts = links.map(({ a, b }) => ({ a, b, keep: b === 'inn in Kiel' }));
  await test.engine.resolveReviewCase({ id: raised!.id, lock, verdicts, actor, reason: null });
  expect(test.groups('inn in Kiel')[0]!.sort()).toEqual(['in capitals', 'inn in Kiel', 'name of two']);
  expect(questions(test)).toEqual([]);
  await test.remove();
});

it('asks whose a name is while no fourth company has it', async () => {
  const test = await TestEngine.start(rules.company);
  const others = Array.from({ length: 600 }, (_, at) => elsewhere(`other ${at}`, `Laden ${at} GmbH`));
  await test.send(...others, companies[3]!, names[3]!);
  const asked = [];
  for (const bar of companies.slice(4, 7)) {
    await test.send(bar);
    asked.push(questions(test));
  }
  expect(asked).toEqual([
    [['name of many', 'bar in Kiel', 'bar in Ulm']],
    [['name of many', 'bar in Jena', 'bar in Kiel', 'bar in Ulm']],
    [],
  ]);
  await test.engine.disassemble(['bar in Ulm'], {});
  expect(questions(test)).toEqual([['name of many', 'bar in Bonn', 'bar in Jena', 'bar in Kiel']]);
  await test.remove();
});

it('takes all ways to write a name in a list for one company', async () => {
  const test = await TestEngine.start(rules.company);
  const spellings = ['Schäfer Förderanlagen GmbH', 'Schäfer Förderanlagen', 'SCHAEFER FOERDERANLAGEN GMBH'];
  await test.send(...spellings.map((companyName) => line(companyName, { companyName })));
  expect(test.groups(...spellings)).toEqual([spellings]);
  await test.remove();
});

it('takes a name without its legal form for the company of that name, and not for its sister in one house', async () => {
  const test = await TestEngine.start(rules.company);
  const address = { street: 'Industriestr. 12', postalCode: '59423', city: 'Unna' };
  const names = ['Hagenbrink GmbH', 'Hagenbrink Logistik GmbH', 'Hagenbrink'];
  await test.send(...names.map((companyName) => line(companyName, { companyName, address })));
  expect(test.groups(...names)).toEqual([['Hagenbrink GmbH', 'Hagenbrink'], ['Hagenbrink Logistik GmbH']]);
  await test.remove();
});
