/*
 * Checks the painters of queries and of answers by cutting the painted ranges out of the text
 * again, so that each expectation reads as pairs of text and class.
 */
import { expect, it } from 'vitest';
import { gqlTokens, jsonTokens, type PaintedToken } from './tokens.ts';

/**
 * A wrong offset shows up as wrong text. `{ from: 9, to: 13, cls: 'tok-s tok-id', eid: 'e1' }` in
 * the answer below becomes `['"e1"', 's id', 'e1']`.
 */
const painted = (text: string, tokens: PaintedToken[]) =>
  tokens.map(({ from, to, cls, eid }) => [text.slice(from, to), cls.replaceAll('tok-', ''), ...(eid ? [eid] : [])]);

// Text without a class is missing from the expected list: `1e5` gives nothing, as no word ends
// between its `1` and its `e`.
it.each<[string, string, string[][]]>([
  [
    'a variable and its type',
    '$id: ID!',
    [
      ['$id', 'var'],
      ['ID', 'enum'],
      ['!', 'p'],
    ],
  ],
  ['names that say nothing', 'Entity id', []],
  ['a name before its colon', 'first : name', [['first', 'prop']]],
  [
    'keywords, also as fields',
    'query on',
    [
      ['query', 'k'],
      ['on', 'k'],
    ],
  ],
  ['words within names', 'queryName truest', []],
  [
    'a comment',
    'a # { "b" }\nnull',
    [
      ['# { "b" }', 'c'],
      ['null', 'b'],
    ],
  ],
  [
    'a text with quotes in it',
    '"a \\" b" 1',
    [
      ['"a \\" b"', 's'],
      ['1', 'n'],
    ],
  ],
  [
    'a block text over lines',
    '"""a\nb"""',
    [
      ['""', 's'],
      ['"a\nb"', 's'],
      ['""', 's'],
    ],
  ],
  ['a quote that nothing closes', '" true', [['true', 'b']]],
  ['numbers', '-1.5 x2 1e5', [['-1.5', 'n']]],
  [
    'a key of the variables',
    '{"id": 3}',
    [
      ['{', 'p'],
      ['"id"', 's'],
      ['3', 'n'],
      ['}', 'p'],
    ],
  ],
])('paints a query: %s', (_case, text, expected) => {
  expect(painted(text, gqlTokens(text))).toEqual(expected);
});

it('paints an answer, and links the known ids wherever they stand as values', () => {
  // `e1` stands here as a key and as a value, and only the value may become a link. `e2` is no
  // known id.
  const text = '{"e1" : ["e1", "e2"], "n": -1e5, "b": true}';
  expect(painted(text, jsonTokens(text, new Set(['e1'])))).toEqual([
    ['{', 'p'],
    ['"e1"', 'prop'],
    [' :', 'p'],
    ['[', 'p'],
    ['"e1"', 's id', 'e1'],
    [',', 'p'],
    ['"e2"', 's'],
    [']', 'p'],
    [',', 'p'],
    ['"n"', 'prop'],
    [':', 'p'],
    ['-1e5', 'n'],
    [',', 'p'],
    ['"b"', 'prop'],
    [':', 'p'],
    ['true', 'b'],
    ['}', 'p'],
  ]);
});

it('paints a text of megabytes', () => {
  const text = JSON.stringify({ a: `${'x'.repeat(8_000_000)}${'\\n'.repeat(100_000)}` });
  // Both braces, the key, its colon and the one long string.
  expect(jsonTokens(text)).toHaveLength(5);
});
