/*
 * Checks how the console treats texts: finding the operation in a document, indenting a query and
 * measuring an answer. The first two run through tables of a case name, an input and the expected
 * text.
 */
import { expect, it } from 'vitest';
import { consoleResult } from './console-result.ts';
import { operationInfo } from './operation-info.ts';
import { prettifyQuery } from './prettify.ts';

// Keywords in comments, strings and fragments must not pass for the operation, and a half-typed
// document must still give a kind and a name.
it.each<[string, string, string]>([
  ['a name', 'query Foo($a: Int) { x }', 'query Foo'],
  ['neither keyword nor name', '{ x }', 'query anonymous'],
  ['a keyword before its bracket', 'mutation{ x }', 'mutation anonymous'],
  ['a comment about mutations', '# this mutation adds\nquery Foo { x }', 'query Foo'],
  ['a text about mutations', '{ x(a: "mutation b") }', 'query anonymous'],
  ['a fragment first', 'fragment F on T { x }\nsubscription Bar { y }', 'subscription Bar'],
  ['half a document after a comment', '# query A\nmutation B {', 'mutation B'],
  ['half a document without a name', '"query A" subscription {', 'subscription anonymous'],
  ['nothing', '', 'query anonymous'],
])('finds the operation of a document with %s', (_case, query, expected) => {
  const { kind, name } = operationInfo(query);
  expect(`${kind} ${name}`).toBe(expected);
});

it.each<[string, string, string]>([
  ['nested blocks', 'query {\na {\n   b\n}\n\n\tc\n}', 'query {\n  a {\n    b\n  }\n\n  c\n}'],
  ['more brackets closed than opened', '}\n}\na(\nb: 1)', '}\n}\na(\n  b: 1)'],
  ['a block text', 'a(\nb: """ {  \n  c\n """\n)', 'a(\n  b: """ {  \n  c\n """\n)'],
  ['three quotes in a comment', '{\n# """\n a\n}', '{\n  # """\n  a\n}'],
])('indents %s', (_case, query, expected) => {
  expect(prettifyQuery(query)).toBe(expected);
  // Text that is already indented must come out unchanged.
  expect(prettifyQuery(expected)).toBe(expected);
});

it('tells how large an answer is in UTF-8', () => {
  // One character each of 1, 2, 3 and 4 bytes makes 10, and the quotes that JSON adds make it 12.
  const answer = 'aü€😀';
  expect(consoleResult(200, answer, 0).sizeKb).toBe(new TextEncoder().encode(`"${answer}"`).length / 1024);
});
