/*
 * Checks the sentences that `exclusionTexts` makes of couples of records, word for word and in
 * their order. It runs with the real English texts and use-case configs, so a change to either can
 * break it. Each case writes its couples in short form, as in 'a-b b-c', which the test turns into
 * links.
 */
import i18next from 'i18next';
import { expect, it } from 'vitest';
import { getUseCaseConfig } from '../../../../shared/use-cases.ts';
import { startTranslations } from '../../../lib/i18n.ts';
import { exclusionTexts } from './exclusion-texts.ts';

// Awaited before the tests are set up, as `i18next.t` has no sentences until then.
await startTranslations('en');

const config = getUseCaseConfig('person')!;
/**
 * The e-mail address follows from the first name. Sentences on a couple contain it, lists leave it
 * out.
 */
const born = (id: string, firstName: string, dateOfBirth: string, lastName = 'Rehbein') => {
  const email = `${firstName}@example.org`;
  return { id, source: 'crm', firstName, lastName, email, dateOfBirth };
};
/**
 * `a` and `a2` are one person in two records. `c` and `f` agree in all but the id, `e` differs
 * from them in the day, and `s` and `j` differ only in the last name.
 */
const records = [
  born('a', 'Karl', '1944-01-10'),
  born('a2', 'Karl', '1944-01-10'),
  born('b', 'Klaus', '1952-02-11'),
  born('c', 'Kurt', '1960-03-12'),
  born('d', 'Karin', '1968-04-13'),
  born('e', 'Kurt', '1960-03-21'),
  born('f', 'Kurt', '1960-03-12'),
  born('s', 'Knut', '', 'Rehbein Senior'),
  born('j', 'Knut', '', 'Rehbein Junior'),
];
const couple = (a: string, b: string) =>
  `${a} and ${b} can't be the same person: their values contradict each other. Keep links to one of them at most.`;
const ONE = 'No two of these can be the same person, so keep links to one of them at most: ';
const ONE_GROUP = 'No two from different groups can be the same person, so keep links to one group at most: ';

// Two couples stay below the limit of three and get a sentence each. From three on, lists are
// formed: in the third case `c` and `e` both exclude just `a` and `b`, so they share a side, and
// slashes part the groups. In the fourth, `s` and `j` form a list of two, which is told as a
// couple again.
it.each([
  [
    'one or two couples each by themselves',
    'a-b b-c',
    [
      couple('Karl Rehbein Karl@example.org 1944-01-10', 'Klaus Rehbein Klaus@example.org 1952-02-11'),
      couple('Klaus Rehbein Klaus@example.org 1952-02-11', 'Kurt Rehbein Kurt@example.org 1960-03-12'),
    ],
  ],
  [
    'those who all exclude each other once, whichever of their records does',
    'a-b a2-c a-d b-c b-d c-d',
    [`${ONE}Karl Rehbein 1944-01-10, Klaus 1952-02-11, Kurt 1960-03-12, Karin 1968-04-13`],
  ],
  [
    'those who may be one beside each other',
    'a-b a-c a-e b-c b-e',
    [`${ONE_GROUP}Karl Rehbein 1944-01-10 / Klaus 1952-02-11 / Kurt 1960-03-12, Kurt 1960-03-21`],
  ],
  [
    'who has nothing to do with the others apart from them',
    'a-b a-c b-c s-j',
    [
      `${ONE}Karl Rehbein 1944-01-10, Klaus 1952-02-11, Kurt 1960-03-12`,
      couple('Knut Rehbein Senior Knut@example.org', 'Knut Rehbein Junior Knut@example.org'),
    ],
  ],
  [
    'namesakes of one day by their ids',
    'a-c a-f c-f',
    [`${ONE}Karl Rehbein 1944-01-10, Kurt 1960-03-12 (c), Kurt 1960-03-12 (f)`],
  ],
])('names %s', (_case, couples, texts) => {
  const exclusions = couples.split(' ').map((pair) => {
    const [a, b] = pair.split('-') as [string, string];
    return { a, b };
  });
  // Maps `a2` to the entity of `a`, so that a2-c counts as a-c.
  const entityOf = new Map(records.map(({ id }) => [id, id === 'a2' ? 'a' : id]));
  const told = exclusionTexts(i18next.t, exclusions, { id: 'a', records, edges: [], entityOf }, config);
  // Dates in lists have non-breaking hyphens; they are turned back so that the expected texts can
  // be typed plainly.
  expect(told.map(({ text }) => text.replaceAll('\u2011', '-'))).toEqual(texts);
});

it('names companies with their legal form, which may be all that tells them apart', () => {
  const company = getUseCaseConfig('company')!;
  // The normalized names are all the same, and the form stands apart from them.
  const firms = ['GmbH', 'AG', 'eG'].map((form) => ({
    id: form,
    source: 'crm',
    companyName: `Haselthaler Messtechnik ${form}`,
    address: { country: 'DE' },
    normalized: { companyName: 'haselthaler messtechnik', legalForm: form.toLowerCase(), address: { country: 'DE' } },
  }));
  const all = [
    { a: 'GmbH', b: 'AG' },
    { a: 'GmbH', b: 'eG' },
    { a: 'AG', b: 'eG' },
  ];
  const told = (exclusions: typeof all) =>
    exclusionTexts(i18next.t, exclusions, { id: 'GmbH', records: firms, edges: [] }, company).map(({ text }) => text);
  // Three couples make a list: the first name is given in full, and from the others the shared
  // beginning is cut.
  expect(told(all)).toEqual([expect.stringMatching(/: Haselthaler Messtechnik GmbH DE, AG, eG$/)]);
  expect(told(all.slice(0, 1))).toEqual([
    expect.stringMatching(/^Haselthaler Messtechnik GmbH DE and Haselthaler Messtechnik AG DE can't be/),
  ]);
});
