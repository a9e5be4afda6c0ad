/*
 * Checks how a screened row is lined up with a record: first which column feeds a field, then the
 * lines of the fired rules, followed by those for whatever else the two share. The comparisons go
 * through one helper that fills in defaults and shortens each line to a text, so that order,
 * column, field and hit are checked at once.
 */
import { describe, expect, it } from 'vitest';
import { buildScreenComparison, columnFor } from './screen-compare.ts';
import { annaCrm } from './test-records.ts';
import { getUseCaseConfig } from './use-cases.ts';

const person = getUseCaseConfig('person');

/** The lines in short: "kind column>field", with a "!" where nothing is shared. */
function linesOf(args: Partial<Parameters<typeof buildScreenComparison>[0]>) {
  const comparison = buildScreenComparison({
    input: {},
    columnMapping: {},
    record: annaCrm,
    config: person,
    rulesFired: [],
    ruleFields: {},
    ...args,
  });
  // A rule's line starts with the rule's id in place of its kind, and the column stays blank when
  // none feeds the field.
  const lines = comparison.lines.map(
    ({ kind, ruleId, column = '', fieldId, hit }) => `${ruleId ?? kind} ${column}>${fieldId}${hit ? '' : '!'}`,
  );
  return { rules: comparison.rules, lines };
}

describe('the column that feeds a field', () => {
  const row = { who: 'Anna Berg', town: 'Hamburg', office: 'Hamburg Hafen', note: '' };

  // A mapped column wins even though town shares Hamburg too and comes earlier. Without a mapping,
  // a later column must share strictly more words: office beats town by two to one for "Hamburg
  // Hafen", but for "Hamburg" they tie and town stays.
  it.each([
    ['mapped', 'address.city', { office: 'address.city' }, ['Hamburg'], 'office'],
    ['whole name', 'lastName', { who: '__fullName' }, ['Berg'], 'who'],
    ['most shared words', 'address.city', {}, ['Hamburg Hafen'], 'office'],
    ['first of equals', 'address.city', {}, ['Hamburg'], 'town'],
    ['nothing shared', 'address.city', {}, ['Berlin'], undefined],
    ['no values', 'address.city', {}, [], undefined],
  ])('%s', (_case, fieldId, mapping, values, column) => {
    expect(columnFor(fieldId, row, mapping, values)).toBe(column);
  });
});

describe('a screened row against a record', () => {
  it('shows first what the fired rules compared, each field once', () => {
    const { rules, lines } = linesOf({
      input: { name: 'Anna Lund', born: '1980-03-04', town: 'Berlin' },
      columnMapping: { name: '__fullName', born: 'dateOfBirth', town: 'address.city' },
      record: { firstName: 'Anna', lastName: 'Berg', dateOfBirth: '1980-03-04', address: { city: 'Hamburg' } },
      rulesFired: ['blank', 'name', 'born', 'constructor'],
      ruleFields: { blank: ['phone'], name: ['firstName', 'lastName'], born: ['lastName', 'dateOfBirth'] },
    });
    // The rule "blank" reads phone, which neither side has, so it gets no line and isn't listed.
    // "constructor" is no own key of ruleFields and reads nothing.
    expect(rules).toEqual(['name', 'born']);
    // lastName is already used by the first rule, so "born" adds just the date. The town has a
    // line despite the miss because it is mapped.
    expect(lines).toEqual([
      'name name>firstName',
      'name name>lastName!',
      'born born>dateOfBirth',
      'equal town>address.city!',
    ]);
  });

  it('shows a whole name that no rule used, with the name parts it shares', () => {
    const { lines } = linesOf({ input: { name: 'Anna Berg' }, columnMapping: { name: '__fullName' } });
    // The mapped target is listed even without a hit; the other fields appear only when they share
    // something, in the order of the configuration.
    expect(lines).toEqual([
      'equal name>__fullName!',
      'equal name>firstName',
      'equal name>lastName',
      'equal name>email',
    ]);
  });

  it('knows a phone number also without its country', () => {
    // One matching number in a cell is enough, so the second one in work makes the hit. The late
    // number differs in its last digit.
    const input = { work: '040 5550199; 0431 5550107', home: '+49 (0)431 / 555 01-07', late: '0431 5550108' };
    const columnMapping = { work: 'phone', home: 'phone', late: 'phone' };
    const { lines } = linesOf({ input, columnMapping, record: { phone: '+494315550107' } });
    expect(lines).toEqual(['equal work>phone', 'equal home>phone', 'equal late>phone!']);
  });

  // Nothing is mapped here, so a line needs a hit that counts. A token of two letters does so only
  // where it is the sole token of a value on both sides, which the longer address fails.
  it.each([
    ['a country code', { address: { country: 'SE' } }, ['equal land>address.country']],
    ['the end of an e-mail address', { email: 'anna.berg@example.se' }, []],
    ['an address with no other word', { email: 'a@b.se' }, ['equal land>email']],
  ])('takes two letters only for whole values: %s', (_case, record, lines) => {
    expect(linesOf({ input: { land: 'se' }, record }).lines).toEqual(lines);
  });
});
