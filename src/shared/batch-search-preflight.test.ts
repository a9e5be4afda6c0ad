/*
 * Checks what is read out of an engine configuration and what the preflight concludes from it. A
 * small configuration with odd parts, such as a matcher that refers to itself, tests
 * `indexSearchRuleSet`; the shipped person rules serve as the default for `preflightBatchSearch`.
 * Each case of the table changes a few properties of one good input and names the issues it
 * expects with their severities. The English texts are read too, so that a new placeholder without
 * a value fails here.
 */
import { expect, it } from 'vitest';
import person from '../../engine/configs/person.json' with { type: 'json' };
import { hasBlockingIssue, issueMessage, type PreflightInput, preflightBatchSearch } from './batch-search-preflight.ts';
import en from './i18n/en.json' with { type: 'json' };
import { indexSearchRuleSet, isKeyPin, searchRuleSetNames } from './rule-fields.ts';

/**
 * With `jqSyntax` the path is a script whose fields have to be picked out of its text.
 */
const field = (id: string, path: string, jqSyntax = false) => ({ id, type: 'field', attributes: { path, jqSyntax } });
const equal = (id: string, resolverID: string, more: object = {}) => ({
  id,
  type: 'equal',
  attributes: { resolverID, ...more },
});

/** As instances have them, with parts that the shipped rules don't use. */
const config = {
  searchRuleSetIDs: { default: 'search', empty: 'none', broken: 7, gone: 'gone' },
  ruleSets: [{ id: 'search', ruleIDs: ['phone', 'script', 'nested', 'place', 'lost'] }, { id: 'none' }, 'no rule set'],
  rules: [
    { id: 'phone', description: ' ', matcherIDs: ['m.phone', 'm.maybeName'] },
    { id: 'script', description: 'By a script', matcherIDs: ['m.script'] },
    { id: 'nested', matcherIDs: ['m.endless'] },
    { id: 'place', matcherIDs: ['m.place'] },
    { id: 'lost', matcherIDs: ['m.gone'] },
  ],
  matchers: [
    equal('m.phone', 'r.phone'),
    equal('m.name', 'f.name'),
    { id: 'm.maybeName', type: 'orempty', attributes: { matcherID: 'm.name' } },
    { id: 'm.endless', type: 'orempty', attributes: { matcherID: 'm.endless' } },
    equal('m.script', 'f.script'),
    { id: 'm.place', type: 'near', attributes: { latResolverID: 'f.lat', features: [{ resolverID: 'f.city' }] } },
  ],
  resolvers: [{ id: 'r.phone', type: 'values', inputPin: { sourceID: 'number', sourcePin: 'e164' } }],
  transformers: [
    {
      id: 'number',
      type: 'normalizephonenumber',
      inputPins: { number: { sourceID: 'f.phone' }, country: { sourceID: 'f.country' } },
    },
    field('f.phone', 'phone'),
    field('f.country', 'address.country'),
    field('f.name', 'lastName'),
    field('f.script', '(.ids.tax // "x.y") | test(.note)', true),
    field('f.lat', 'lat'),
    field('f.city', 'city'),
  ],
};

it('reads from the rules which fields they compare, and which only help', () => {
  // All names are listed, even those whose set can't be read.
  expect(searchRuleSetNames(config)).toEqual(['default', 'empty', 'broken', 'gone']);
  expect(searchRuleSetNames(null)).toEqual([]);
  // "broken" has a number for an id, "gone" names a set that isn't there, and "toString" exists on
  // every object without being a rule set.
  expect(['broken', 'gone', 'toString'].map((name) => indexSearchRuleSet(config, name))).toEqual([null, null, null]);
  const known = { optional: false, opaque: false };
  // The country only helps to read a phone number, so it is in `fields` but not in `keyFields`.
  // "orempty" makes a matcher optional. The quoted "x.y" in the script is text and no field. A
  // matcher that leads back to itself or doesn't exist ends as opaque, and a blank description is
  // dropped.
  expect(indexSearchRuleSet(config, 'default')?.rules).toEqual([
    {
      id: 'phone',
      matchers: [
        { fields: ['address.country', 'phone'], keyFields: ['phone'], ...known },
        { fields: ['lastName'], keyFields: ['lastName'], ...known, optional: true },
      ],
    },
    {
      id: 'script',
      description: 'By a script',
      matchers: [{ fields: ['ids.tax', 'note'], keyFields: ['ids.tax', 'note'], ...known, opaque: true }],
    },
    { id: 'nested', matchers: [{ fields: [], keyFields: [], optional: true, opaque: true }] },
    { id: 'place', matchers: [{ fields: ['city', 'lat'], keyFields: ['city', 'lat'], ...known }] },
    { id: 'lost', matchers: [{ fields: [], keyFields: [], optional: false, opaque: true }] },
  ]);
  const pins = ['street', 'country'];
  // "street" has a pin of its own, so the country merely helps there; "city" has none, and is read
  // from whatever comes in.
  expect(['street', 'city', undefined].map((output) => isKeyPin('normalizeaddress', 'country', output, pins))).toEqual([
    false,
    true,
    true,
  ]);
});

/**
 * The whole name feeds `firstName` and `lastName`, so three fields are searched with two columns,
 * while "home" and "note" stay free for the cases to map.
 */
const input: PreflightInput = {
  rows: 3,
  truncated: false,
  columns: ['name', 'born', 'home', 'note'],
  columnMapping: { name: '__fullName', born: 'dateOfBirth' },
  searchFields: ['firstName', 'lastName', 'dateOfBirth', 'phone', 'address.country'],
  requestedRuleSet: 'default',
  ruleSet: indexSearchRuleSet(person, 'default'),
  canSelectRuleSet: true,
  hitsCapability: true,
};
/**
 * Some of the person rules need fields that the good mapping doesn't feed, so this note comes with
 * most cases that use them.
 */
const someRules = { 'rules-unreachable': 'info' };

// Column "gone" isn't in the file, so its mapping is passed over without an issue. Where
// `companyName` is the one searchable field, "name" brings `unknown-field` but no
// `structure-mismatch`, since it already has a target. The two cases with `config` differ by the
// script rule alone: as nobody can tell what it reads, the verdict drops from blocking to a
// warning.
it.each<[string, Partial<PreflightInput>, Record<string, string>]>([
  ['a good mapping', {}, someRules],
  ['an empty file', { rows: 0 }, { 'empty-file': 'blocking', ...someRules }],
  ['too long a file', { truncated: true }, { 'too-many-rows': 'blocking', ...someRules }],
  [
    'nothing mapped',
    { columnMapping: { name: '', gone: 'phone' } },
    { 'no-mapping': 'blocking', 'structure-mismatch': 'warning' },
  ],
  [
    'a field that can not be searched',
    { columnMapping: { name: '__fullName', born: 'lat' } },
    { 'unknown-field': 'warning', ...someRules },
  ],
  [
    'whole names where there are no parts',
    { searchFields: ['companyName'] },
    { 'unknown-field': 'warning', 'no-mapping': 'blocking' },
  ],
  [
    'two columns for a field',
    { columnMapping: { name: '__fullName', note: 'lastName' } },
    { 'duplicate-target': 'warning', ...someRules },
  ],
  [
    'only a part of what is compared',
    { columnMapping: { name: 'lastName' } },
    { ...someRules, 'partial-fields': 'warning' },
  ],
  [
    'nothing but what many have in common',
    { columnMapping: { born: 'dateOfBirth', home: 'address.country' } },
    { 'shared-values-only': 'warning', 'structure-mismatch': 'warning', ...someRules },
  ],
  ['unknown rules', { ruleSet: undefined }, { 'rule-usage-unknown': 'warning' }],
  ['an unknown rule set', { ruleSet: null }, { 'unknown-rule-set': 'blocking' }],
  ['an empty rule set', { ruleSet: indexSearchRuleSet(config, 'empty') }, { 'rule-set-empty': 'blocking' }],
  [
    'a script that may read what is mapped',
    {
      ruleSet: indexSearchRuleSet({ ...config, ruleSets: [{ id: 'search', ruleIDs: ['phone', 'script'] }] }, 'default'),
    },
    { 'field-not-used': 'warning', 'no-rule-can-fire': 'warning' },
  ],
  [
    'rules that need something else',
    { ruleSet: indexSearchRuleSet({ ...config, ruleSets: [{ id: 'search', ruleIDs: ['phone'] }] }, 'default') },
    { 'field-not-used': 'warning', 'no-rule-can-fire': 'blocking' },
  ],
  ['a fixed rule set', { canSelectRuleSet: false }, { 'rule-set-default-only': 'info', ...someRules }],
  [
    'another one than the fixed one',
    { canSelectRuleSet: false, requestedRuleSet: 'related' },
    { 'rule-set-not-selectable': 'blocking', ...someRules },
  ],
  ['hits without their rules', { hitsCapability: false }, { ...someRules, 'no-hits-capability': 'warning' }],
])('judges %s', (_case, more, expected) => {
  const { ruleSet, ...others } = { ...input, ...more };
  // A case sets `ruleSet` to undefined to override the default; the key is then left out, which is
  // how the input says that the rules aren't known.
  const { issues } = preflightBatchSearch({ ...others, ...(ruleSet !== undefined && { ruleSet }) });
  // Issues with the same code fall together here, such as one `unknown-field` for each of two
  // columns, and their order isn't checked.
  expect(Object.fromEntries(issues.map(({ code, severity }) => [code, severity]))).toEqual(expected);
  expect(hasBlockingIssue(issues)).toBe(Object.values(expected).includes('blocking'));
  for (const issue of issues) {
    const { key, values } = issueMessage(issue);
    const text = (en.batchSearch.issues as Record<string, string>)[key.replace('batchSearch.issues.', '')]!;
    const names = [...text.matchAll(/{{(\w+)}}/g)].map(([, name]) => name);
    // A value that the text doesn't use is fine; a placeholder without a value would be shown to
    // the user as it is.
    expect(Object.keys(values)).toEqual(expect.arrayContaining(names));
  }
});
