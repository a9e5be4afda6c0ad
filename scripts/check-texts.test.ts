/*
 * Runs `textProblems` first on the catalogs that ship, then on small made-up pairs that carry one
 * fault apiece. Between the two, the shipped matching rules are held against the English catalog,
 * because their descriptions serve as keys there.
 */
import { expect, it } from 'vitest';
import company from '../engine/configs/company.json' with { type: 'json' };
import person from '../engine/configs/person.json' with { type: 'json' };
import de from '../src/shared/i18n/de.json' with { type: 'json' };
import en from '../src/shared/i18n/en.json' with { type: 'json' };
import { textProblems } from './check-texts.ts';

it('finds nothing wrong with our texts', () => {
  expect(textProblems(en, de)).toEqual([]);
});

// In `ruleTexts` an English entry repeats its own key word for word. A description without an
// entry yields undefined and a reworded one yields another text, so both stay in the filtered list
// and show up in the failure.
it('finds a text for what each shipped rule says of itself or compares', () => {
  const texts: { [description: string]: string } = en.exploration.ruleTexts;
  const described = [...person.rules, ...company.rules].map(({ description }) => description);
  const compared = [...person.consistency, ...company.consistency].map(({ key }) => key);
  expect([...described, ...compared].filter((description) => texts[description] !== description)).toEqual([]);
});

it.each([
  ['a text that only English has', { a: { b: 'Save', c: 'Close' } }, { a: { b: 'Speichern' } }, 'a.c: no German text'],
  ['a text that only German has', { a: 'Save' }, { a: 'Speichern', b: 'x' }, 'b: no English text'],
  ['an empty text', { a: 'Save' }, { a: ' ' }, 'a: no German text'],
  ['another placeholder', { a: '{{n}} of {{max}}' }, { a: '{{max}}, {{m}}' }, 'a: placeholders differ'],
  ['a placeholder too few', { a: '{{n}}×{{n}}' }, { a: '{{n}}' }, 'a: placeholders differ'],
  ['a broken placeholder', { a: '{{n}} rows' }, { a: '{{n}} von {{n} Zeilen' }, 'a: broken placeholder'],
  ['a tag that is never closed', { a: '<em>all</em>' }, { a: '<em>alle' }, 'a: tags differ'],
  ['a lost blank', { a: ' · {{n}}' }, { a: '· {{n}}' }, 'a: one text begins with a blank'],
  ['half a plural pair', { a_one: 'row' }, { a_one: 'Zeile' }, 'a_one: no a_other beside it'],
])('finds %s', (_case, english, german, problem) => {
  // The whole list is compared, so a fault that is reported twice, or that sets off a second
  // check, fails the row too.
  expect(textProblems(english, german)).toEqual([problem]);
});

it('lets languages order the parts of a sentence', () => {
  expect(textProblems({ a: '{{n}} of {{max}}' }, { a: 'Von {{max}} sind es {{n}}' })).toEqual([]);
});
