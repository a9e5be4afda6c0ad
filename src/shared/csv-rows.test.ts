/*
 * Checks that a row splits into its fields, and that text yields the same rows wherever it is cut
 * in two.
 */
import { expect, it } from 'vitest';
import { CsvRowSplitter, splitCsvLine } from './csv-rows.ts';

it.each([
  ['', ['']],
  ['a, b ,', ['a', ' b ', '']],
  ['"a,b","say ""hi""",c"d,e"f', ['a,b', 'say "hi"', 'cd,ef']],
  ['"","""",""""""', ['', '"', '""']],
  ['"one\ntwo",3', ['one\ntwo', '3']],
])('splits %j into its fields', (line, fields) => {
  expect(splitCsvLine(line)).toEqual(fields);
});

it.each([
  ['id,name\r\n1,"Berg\nTools"\n\n2,a\rb', ['id,name', '1,"Berg\nTools"', '', '2,a\rb']],
  ['"say ""hi\n""",1\r\n', ['"say ""hi\n""",1']],
  ['a\n\r', ['a']],
])('cuts %j into the same rows wherever its pieces end', (text, rows) => {
  // The cut runs from before the first character to after the last, so it also falls between a
  // carriage return and its line feed, and inside doubled quotes.
  for (let end = 0; end <= text.length; end++) {
    const splitter = new CsvRowSplitter();
    const found = [...splitter.push(text.slice(0, end)), ...splitter.push(text.slice(end))];
    const last = splitter.flush();
    expect(last === undefined ? found : [...found, last]).toEqual(rows);
    expect(splitter.flush()).toBeUndefined();
  }
});
