/*
 * Checks that typed filter text becomes the right chip, and that a chip's stored values read back
 * as people write them. One parser, set up with three fields, serves the accepted and the rejected
 * texts; the last table covers the way back.
 */
import { describe, expect, it } from 'vitest';
import type { FilterChip, MatchMode } from './filter-chip.ts';
import { chipValues, parseFilterExpression } from './filter-expression.ts';

const matches: Record<string, MatchMode> = { age: 'num', city: 'eq', 'e-mail': 'domain' };

describe('a typed expression', () => {
  const parse = (text: string) =>
    parseFilterExpression(
      text,
      (name) => (Object.hasOwn(matches, name.toLowerCase()) ? name.toLowerCase() : null),
      (field) => matches[field],
      () => 'id',
    );

  it.each<[string, string, FilterChip['op'], string[], MatchMode?]>([
    ['City = Berlin', 'city', '=', ['Berlin']],
    ['city!=Berlin , Köln,', 'city', '!=', ['Berlin', 'Köln']],
    ['city = a=b', 'city', '=', ['a=b']],
    ['city = ["Frankfurt, Oder", Graz]', 'city', '=', ['Frankfurt, Oder', 'Graz']],
    ["city = O'Fallon, 'a \"b\"'", 'city', '=', ["O'Fallon", 'a "b"']],
    ['city = "a, b', 'city', '=', ['a, b']],
    ['age >= 18', 'age', '>=', ['18'], 'num'],
    ['age = 2 - 5, -1.5 - -1, 7', 'age', '=', ['2..5]', '-1.5..-1]', '7'], 'num'],
    ['e-mail=example.com', 'e-mail', '=', ['example.com'], 'domain'],
    ['city = @example.com', 'city', '=', ['example.com'], 'domain'],
    ['city = +49…, 0…', 'city', '=', ['+49', '0'], 'prefix'],
    ['city = …', 'city', '=', ['…']],
  ])('%s', (text, field, op, values, match) => {
    expect(parse(text)).toEqual({ id: 'id', field, op, values, source: 'user', ...(match && { match }) });
  });

  it('may hold any number of blanks', () => {
    // The blanks go into the name and are trimmed there, so the pattern passes each once.
    expect(parse(`city${' '.repeat(200_000)}= Berlin`)).toMatchObject({ field: 'city', values: ['Berlin'] });
  });

  // "age >=" must not be read as `>` with the value "=".
  it.each(['Berlin', 'country = DE', 'city =', 'city = ,', 'city = []', '= Berlin', 'city > Berlin', 'age >=', ''])(
    'is none: "%s"',
    (text) => {
      expect(parse(text)).toBeUndefined();
    },
  );
});

// A pill doesn't show whether the end is included, and "3..3]" shrinks to "3".
it.each<[MatchMode | undefined, string[], string[]]>([
  ['num', ['2..5', '2..5]', '7', '3..3]', 'x'], ['2 - 5', '2 - 5', '7', '3', 'x']],
  [undefined, ['2..5'], ['2..5']],
])('shows the values of a %s chip %j as %j', (match, values, shown) => {
  expect(chipValues({ id: '', field: 'age', op: '=', values, match })).toEqual(shown);
});
