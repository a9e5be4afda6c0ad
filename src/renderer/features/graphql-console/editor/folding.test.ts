/*
 * Checks which lines fold and what their labels say, on plain editor states without a view. Each
 * case goes line by line through `bracketFoldRange` and hands the range found to `foldLabel`. The
 * labels come from the app's own English and German texts, so a change of wording there shows up
 * here.
 */
import { EditorState } from '@codemirror/state';
import i18next from 'i18next';
import { beforeAll, expect, it } from 'vitest';
import de from '../../../../shared/i18n/de.json';
import en from '../../../../shared/i18n/en.json';
import { bracketFoldRange, type CodeLanguage, foldLabel } from './folding.ts';

beforeAll(() => i18next.init({ lng: 'en', resources: { en: { translation: en }, de: { translation: de } } }));

/** The label of each line that folds, by the line's number. */
function folds(text: string, language: CodeLanguage = 'graphql') {
  // A line that doesn't fold is left out, while one that folds round no entries stays in with null
  // as its label.
  const state = EditorState.create({ doc: text });
  return Array.from({ length: state.doc.lines }, (_, n) => state.doc.line(n + 1)).flatMap(({ from, to, number }) => {
    const range = bracketFoldRange(state, from, to);
    return range ? [[number, foldLabel(state, language, range)]] : [];
  });
}

// In `a: {b: 1}, c: "}"` the block follows a colon and belongs to `a`, and the bracket in quotes
// is text, which makes 2. In the query still typed, `"open {` ends with its line, so the next `}`
// closes `c {`, and `e {` has no partner and doesn't fold.
it.each<[string, string, ReturnType<typeof folds>, CodeLanguage?]>([
  ['fields, the last with a selection', '{\na\nb: c(d: 1) @skip(if: true)\ne { f }\n}', [[1, '3 fields']]],
  ['fragments count one each', '{\n...F @include(if: $x)\n... on T { a }\n... { b }\n}', [[1, '3 fields']]],
  ['arguments', 'f(\na: {b: 1}, c: "}"\n)', [[1, '2 arguments']]],
  ['variables with types and defaults', 'query Q(\n$a: [ID!]! = ["x"]\n$b: Int = 5\n)', [[1, '2 variables']]],
  ['the selection, not the arguments before it', 'f(a: 1) {\nb\n}', [[1, '1 field']]],
  ['members, one of them a list', '{\n"a": [1, 2],\n"b": -1.5e3\n}', [[1, '2 properties']], 'json'],
  [
    'lists of objects, numbers and words',
    '[\n{}, {}\n] [\n1, 2, 3\n] [\ntrue, false\n]',
    [
      [1, '2 items'],
      [3, '3 items'],
      [5, '2 items'],
    ],
    'json',
  ],
  ['nothing but a comment', '{\n# a { b\n}', [[1, null]]],
  [
    'a query that is still typed',
    'a {\nb\n}\n) ]\nc {\nd "open {\n}\ne {\nf',
    [
      [1, '1 field'],
      [5, '2 fields'],
    ],
  ],
  ['a block text that nothing closes', 'a {\nb\n}\nc {\n"""\n}', [[1, '1 field']]],
  ['brackets within texts and comments', 'a(\nb: """{ " [""" # (\nc: "\\"{"\n)', [[1, '2 arguments']]],
])('folds %s', (_case, text, expected, language) => {
  expect(folds(text, language)).toEqual(expected);
});

// Stays last: the language is shared by the whole file and isn't set back.
it('counts in German', async () => {
  await i18next.changeLanguage('de');
  expect(folds('{\na b c\n}')).toEqual([[1, '3 Felder']]);
});
