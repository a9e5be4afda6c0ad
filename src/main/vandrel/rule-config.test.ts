/*
 * Runs the readers and the two changers of a configuration against one small fixture, with plain
 * objects and no files. The changers return new objects, so the cases can share the fixture in any
 * order.
 */
import { expect, it } from 'vitest';
import {
  applyDisabledRules,
  applyJoinStrategy,
  buildDuplicateLinkRules,
  buildRuleGroups,
  parseRules,
} from './rule-config.ts';

/**
 * PHONE stands in sets but not among the rules, and `related` names a set that doesn't exist.
 */
const config = {
  rules: [
    { id: 'NAME', description: 'Same name' },
    { id: 'MAIL', description: '  ' },
    { id: '' },
    { description: 'no id' },
  ],
  ruleSets: [
    { id: 'link', ruleIDs: ['NAME', 'MAIL'] },
    { id: 'search', ruleIDs: ['MAIL', 'PHONE'] },
    { id: 'index', ruleIDs: ['NAME', 'MAIL', 'PHONE'] },
    { id: 'other', ruleIDs: ['NAME'] },
    { id: 'empty' },
  ],
  mutationRuleSetGroups: {
    strict: { linkRuleSetID: 'other', indexRuleSetID: 'index' },
    default: { linkRuleSetID: 'link', indexRuleSetID: 'index' },
    none: { linkRuleSetID: 'empty' },
  },
  searchRuleSetIDs: { default: 'search', related: 'gone' },
  transformers: [{ id: 'kept' }],
};

it('reads the rules, their roles and those that link duplicates', () => {
  expect(parseRules(config)).toEqual([{ id: 'NAME', description: 'Same name' }, { id: 'MAIL' }]);
  // PHONE comes with its id alone, and the related role is left out because its set isn't found.
  expect(buildRuleGroups(config)).toEqual([
    { role: 'match', rules: [{ id: 'NAME', description: 'Same name' }, { id: 'MAIL' }] },
    { role: 'search', rules: [{ id: 'MAIL' }, { id: 'PHONE' }] },
  ]);
  // The default group gets the empty name; `none` is missing, since its set lists no rules.
  expect(buildDuplicateLinkRules(config)).toEqual({ '': ['NAME', 'MAIL'], strict: ['NAME'] });

  const { default: _, ...groups } = config.mutationRuleSetGroups;
  // Without a default group the first one counts: `strict` links by the set `other`, which holds
  // just NAME.
  expect(buildRuleGroups({ ...config, mutationRuleSetGroups: groups })[0]?.rules.map(({ id }) => id)).toEqual(['NAME']);
  expect([parseRules({}), buildRuleGroups({}), buildDuplicateLinkRules({})]).toEqual([[], [], {}]);
});

it.each([
  [
    'a rule that another role still uses stays in the index',
    { match: ['MAIL'] },
    ['NAME'],
    ['MAIL', 'PHONE'],
    ['NAME', 'MAIL', 'PHONE'],
  ],
  ['a rule that no role uses leaves it', { match: ['MAIL'], search: ['MAIL'] }, ['NAME'], ['PHONE'], ['NAME', 'PHONE']],
  [
    'a rule is switched off in its role only',
    { search: ['NAME'] },
    ['NAME', 'MAIL'],
    ['MAIL', 'PHONE'],
    ['NAME', 'MAIL', 'PHONE'],
  ],
])('%s', (_case, disabled, link, search, index) => {
  const customized = applyDisabledRules(config, disabled);
  // The sets from the fourth on have no role here, so they keep their rules, as `other` keeps
  // NAME.
  expect(customized).toEqual({
    ...config,
    ruleSets: [
      { id: 'link', ruleIDs: link },
      { id: 'search', ruleIDs: search },
      { id: 'index', ruleIDs: index },
      ...config.ruleSets.slice(3),
    ],
  });
});

it('gives a set that two roles share to the later one', () => {
  const shared = { ...config, searchRuleSetIDs: { default: 'link', related: 'gone' } };
  // `link` now serves match and search, and search decides: MAIL goes, while NAME stays although
  // match switches it off.
  expect(applyDisabledRules(shared, { match: ['NAME'], search: ['MAIL'] }).ruleSets[0]?.ruleIDs).toEqual(['NAME']);
});

it('changes the join strategy only where reviewing is on', () => {
  expect(applyJoinStrategy({ review: { joinStrategy: 'merge', minRules: 2 } }, 'defer')).toEqual({
    review: { joinStrategy: 'defer', minRules: 2 },
  });
  // The fixture has no `review`, so the very same object comes back.
  expect(applyJoinStrategy(config, 'defer')).toBe(config);
});
