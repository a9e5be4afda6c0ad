/*
 * Sends a few people at a time to an engine with the shipped rules, and checks what becomes of a
 * first name that is a title, such as Frau or M. Two things are read back: which ids ended up in
 * one entity, and which links the open cases ask about. Where people share the phone and address
 * in home, their names make the difference. Each test starts an engine of its own and removes it
 * at the end, while the rules are read once.
 */
import { expect, it } from 'vitest';
import type { RecordContent } from '../record.ts';
import { person, TestEngine } from '../resolution/test-engine.ts';
import { shippedRules } from './test-records.ts';

const rules = await shippedRules('person');
const home = { phone: '+49 30 1234567', address: { street: 'Weg 7', postalCode: '24103', city: 'Kiel' } };

// The title, the first names of the others, who joins the title's entity, and who is asked about.
// With Ida alone, Dr. is taken for her; with Ida and Otto he joins neither, and both are asked
// about. The last column is in alphabetical order, as the test sorts what it finds.
it.each([
  ['Dr.', ['Ida'], ['Ida'], []],
  ['Dr.', ['Ida', 'Otto'], [], ['Ida', 'Otto']],
  ['Reverend', ['Otto', 'Frau'], [], ['Frau', 'Otto']],
  // What tells no more than the surname doesn't follow Frau Roth to Ida: Otto may be meant.
  ['', ['Ida', 'Otto', 'Frau'], [], []],
  ['Frau', ['Ida', 'Otto'], ['Ida'], []],
  ['Frau', ['Ida', 'Anna'], [], ['Anna', 'Ida']],
  ['Frau', ['Xiaoming'], [], []],
  // In Norway, Gerd is a woman.
  ['Herr', ['Gerd', 'Ida'], [], ['Gerd']],
  ['Herr', ['Klaus', 'Ida'], ['Klaus'], []],
  ['Herr', ['Hans-Jürgen', 'Ida'], ['Hans-Jürgen'], []],
  ['Herr', ['Hans-Jürgen', 'Otto'], [], ['Hans-Jürgen', 'Otto']],
])('takes "%s" Roth in the house of %s for %s, and asks about %s', async (title, others, companions, asked) => {
  const test = await TestEngine.start({ ...rules, isDeferring: true });
  // The first name is also the id, so the row without one needs 'none' there; its firstName stays
  // empty.
  const records = [title, ...others].map((firstName) =>
    person(firstName || 'none', { ...home, firstName, lastName: 'Roth' }),
  );
  await test.send(...records);
  const own = records[0]!.id;
  const { cases } = test.engine.reviewCases({ status: 'OPEN', cursor: null, limit: 10 });
  const links = cases.flatMap(({ candidates }) => candidates.flatMap((candidate) => candidate.links));
  expect(test.groups(own)[0]!.filter((id) => id !== own)).toEqual(companions);
  // Without the title's id, the other ends of its links remain. A link between two others would
  // add both their names and fail.
  const ids = links.flatMap(({ a, b }) => [a, b]);
  expect(ids.filter((id) => id !== own).toSorted()).toEqual(asked);
  await test.remove();
});

it('takes Frau Roth for the woman who has her number, wherever they live', async () => {
  const test = await TestEngine.start(rules);
  const { phone } = home;
  const [frau, ida] = ['Frau', 'Ida'].map((firstName) => person(firstName, { phone, firstName, lastName: 'Roth' }));
  await test.send(frau!, ida!);
  expect(test.groups('Frau')).toEqual([['Frau', 'Ida']]);
  const openCases = () => test.engine.reviewCases({ status: 'OPEN', cursor: null, limit: 10 }).cases;
  // The two are one entity already, and still a case about them is open.
  const asked = openCases();
  expect(asked).toHaveLength(1);
  await test.send({ ...frau!, sourceID: '2' }, { ...ida!, sourceID: '3' });
  expect(openCases()).toEqual(asked); // whoever looks at the question can still answer it
  await test.remove();
});

it('takes Frau Thomas for Ruth, whose names one file has in each other’s columns', async () => {
  const test = await TestEngine.start(rules);
  const names = [
    ['Ruth', 'Thomas'],
    ['Thomas', 'Ruth'],
    ['Frau', 'Thomas'],
  ];
  // The ids are the first names: "Thomas" in the group is the record with the surname Ruth.
  await test.send(...names.map(([firstName, lastName]) => person(firstName!, { ...home, firstName, lastName })));
  expect(test.groups('Frau')).toEqual([['Ruth', 'Thomas', 'Frau']]);
  await test.remove();
});

// The titled person, somebody else in the house, and the one meant. In the first three rows the
// surname behind the title is the first name of the wrong one: Martin Schulze isn't Frau Martin.
// In the last, John is a first name, and finds John Smith.
it.each([
  ['Frau Martin', 'Martin Schulze', 'Claudia Martin'],
  ['Herr Werner', 'Werner Kruse', 'Jan Werner'],
  ['Herr Weber', 'Weber Helga', 'Uwe Weber'],
  ['Mr John', 'Ida Smith', 'John Smith'],
])('takes "%s" not for %s, but for %s', async (...names) => {
  const test = await TestEngine.start(rules);
  const records = names.map((name) => {
    const [firstName, lastName] = name.split(' ') as [string, string];
    return person(name, { ...home, firstName, lastName });
  });
  await test.send(...records);
  const [titled, other, own] = names as [string, string, string];
  expect(test.groups(other, own)).toEqual([[other], [titled, own]]);
  await test.remove();
});

// Two people and the outcome: "one" entity, "two", or "asked". Blanks divide first name, last name
// and email, so an underscore stands for a blank within a name, and a lone one leaves the first
// name blank.
it.each([
  // Couples, or father and son, who share a home and a number.
  ['M. Lefebvre', 'Mme Lefebvre', 'asked'],
  ['Herr Krause', 'Gabriele Krause', 'asked'],
  ['Herr Krause krause2@web.de', 'Thomas Krause krause78@web.de', 'asked'],
  ['Frau Müller s.mueller@web.de', 'Anna Müller a.mueller@web.de', 'two'],
  ['Frau Müller a.mueller@web.de', 'Anna Müller a.mueller@web.de', 'one'],
  // Mothers and daughters have each the first surname of their fathers.
  ['Sra. López_García', 'Lucía López_Álvarez', 'two'],
  ['Sra. Serrano', 'María Vázquez_Serrano', 'asked'],
  ['Sra. Serrano_Gómez', 'Sra. Serrano_Gómez', 'one'],
  ['Sra. Serrano_Gómez', 'Sr. Serrano_Gómez', 'two'],
  ['Sra. Ortiz_Moreno', 'Ana Ortiz', 'one'],
  ['Miss Fairweather liz57@web.de', 'Liz Thompson liz57@web.de', 'asked'],
  ['Sra. García_Martín', 'Ana García_Martín', 'one'],
  ['Sr. García_Martín', 'Sra. García_Martín', 'two'],
  // Of a family's mailbox, the s is no first name, and praxis is nobody's.
  ['Mrs Smith smiths@aol.com', 'Mary Smith', 'one'],
  ['Frau Berger praxis.berger@web.de', 'Frau Roth praxis.berger@web.de', 'two'],
  ['Sig.ra Bianchi', 'Marco Bianchi', 'two'],
  // Titles that are short forms of names, too.
  ['Sig. Bellomo', 'Marco Bellomo', 'one'],
  ['Mag. Huber', 'Karl Huber', 'one'],
  ['De_heer Bakker', 'Pieter Bakker', 'one'],
  ['Pan Kowalski', 'Andrzej Kowalski', 'one'],
  ['Pan Li', 'Wei Li', 'two'],
  // A couple is neither of the two.
  ['Klaus_und_Heike Krüger', 'Klaus Krüger', 'two'],
  ['Klaus_und_Heike Krüger', 'Dr._Heike_&_Klaus Krüger', 'one'],
  ['Steve_&_Jo Krüger', 'Steve Krüger', 'two'],
  ['_ Krüger,_Klaus_&_Heike', 'Klaus_und_Heike Krüger', 'one'],
  ['_ JOSE_E_MARTIN_GOMEZ', 'José_E. Martín_Gómez', 'one'],
  ['M._et_Mme_Thierry Perrin', 'Thierry Perrin', 'two'],
  ['_ Müller_&_Söhne', '_ Müller_&_Söhne_GmbH', 'one'],
  ['Don_M. Hall', 'Don Hall', 'one'],
])('takes %s and %s for %s', async (...given) => {
  const expected = given.pop()!;
  const test = await TestEngine.start(rules);
  const people = given.map((text, at) => {
    const [firstName, lastName, email] = text.split(' ') as [string, string, string | undefined];
    const [first, last] = [firstName, lastName].map((name) => name.replaceAll('_', ' ')) as [string, string];
    return person(`${at}`, { ...home, firstName: first, lastName: last, ...(email && { email }) });
  });
  await test.send(...people);
  const { cases } = test.engine.reviewCases({ status: 'OPEN', cursor: null, limit: 10 });
  const areOne = test.groups('0', '1').length === 1;
  // An open case comes first: it gives "asked" even if the two are already one entity.
  expect(cases.length > 0 ? 'asked' : areOne ? 'one' : 'two').toBe(expected);
  await test.remove();
});

it('takes no child for Herr Roth, whose number he has', async () => {
  const test = await TestEngine.start(rules);
  const roth = (firstName: string, fields: Partial<RecordContent>) =>
    person(firstName, { ...home, firstName, lastName: 'Roth', ...fields });
  // The fields come last and replace the phone of home, so Herr Roth shares his number with Finn,
  // not with Klaus.
  const father = roth('Klaus', { dateOfBirth: '1980-11-09', phone: '+49 171 1305361' });
  // Counted back from the current year, Finn is four or five whenever the test runs.
  await test.send(roth('Herr', {}), father, roth('Finn', { dateOfBirth: `${new Date().getFullYear() - 5}-01-02` }));
  expect(test.groups('Klaus', 'Finn')).toEqual([['Herr', 'Klaus'], ['Finn']]);
  await test.remove();
});

// withoutShortTitle wants more than 0.4 of at least 20 initials, so more than 8. One M. alone
// stays an initial, which leaves two entities; with 12 others there are 13, and M. Leroy can be
// Thierry.
it.each([
  [0, 2],
  [12, 1],
])('reads M. as Monsieur once %i others are called so', async (count, entities) => {
  const test = await TestEngine.start(rules);
  // With no phone or address and each with another surname, they raise the count without being
  // taken for a Leroy.
  const others = Array.from({ length: count }, (_, at) => person(`${at}`, { firstName: 'M.', lastName: `Nom ${at}` }));
  const leroy = (firstName: string) => person(firstName, { ...home, firstName, lastName: 'Leroy' });
  await test.send(...others, leroy('M.'), leroy('Thierry'));
  expect(test.groups('M.', 'Thierry')).toHaveLength(entities);
  await test.remove();
});
