/*
 * Follows typed text on its way to a search: it is split into tokens, each token gets a shape, and
 * tokens with assigned fields become nested parameters. The last cases run tokenize and
 * paramsFromAssignment together.
 */
import { expect, it } from 'vitest';
import { paramsFromAssignment, tokenize, tokenShape } from './search-tokens.ts';

// An unclosed quotation mark only separates, and an empty pair yields no token.
it.each([
  ['Anna Schmidt, Berlin;10115', ['Anna', 'Schmidt', 'Berlin', '10115']],
  ['"New   York"NY ""', ['New York', 'NY']],
  ['"Anna Schmidt', ['Anna', 'Schmidt']],
  [' ,; ', []],
])('splits %s', (text, tokens) => {
  expect(tokenize(text)).toEqual(tokens);
});

// 30 February is no date, but its eight digits suffice for a phone number. "030/12" has five where
// six are needed, "+49" two where a plus sign needs three.
it.each([
  ['anna@mail.example', 'email'],
  ['anna@mail', 'other'],
  ['1984-11-07', 'date'],
  ['30.02.1984', 'phone'],
  ['10115', 'number'],
  ['+49-30-123', 'phone'],
  ['+49', 'other'],
  ['030/12', 'other'],
  ['HRB-12345', 'code'],
  ['12a', 'code'],
  ['O’Brien', 'word'],
  ['Müller-Lüdenscheidt', 'word'],
  ['&', 'other'],
])('takes %s for %s', (token, shape) => {
  expect(tokenShape(token)).toBe(shape);
});

/**
 * A dot in an id leads into a nested object, and list keeps tokens apart instead of joining them.
 */
const fields = [
  { id: 'firstName', type: 'text' },
  { id: 'dateOfBirth', type: 'date' },
  { id: 'address.city', type: 'text' },
  { id: 'phones', type: 'text', list: true },
] as const;

it.each([
  ['joins the words of a field', 'New York', ['address.city', 'address.city'], { address: { city: 'New York' } }],
  ['keeps the items of a list apart', '030 040', ['phones', 'phones'], { phones: ['030', '040'] }],
  ['writes a date as the engine does', '07.11.1984', ['dateOfBirth'], { dateOfBirth: '1984-11-07' }],
  ['drops words without a known field', 'a b c', [null, 'other', 'firstName'], { firstName: 'c' }],
])('%s', (_case, text, fieldIds, params) => {
  expect(paramsFromAssignment(tokenize(text), fieldIds, fields, null)).toEqual(params);
});

it('adds to what is searched for already, and leaves that itself as it is', () => {
  // The trailing blank must not double in the joined city, and the single phone must become a
  // list. The nested address would show a shallow copy.
  const base = { address: { country: 'DE', city: 'Bad ' }, phones: '030' };
  const before = structuredClone(base);
  expect(paramsFromAssignment(['Homburg', '040'], ['address.city', 'phones'], fields, base)).toEqual({
    address: { country: 'DE', city: 'Bad Homburg' },
    phones: ['030', '040'],
  });
  expect(base).toEqual(before);
});
