/*
 * Checks the pure functions behind the rule matrix: the order of its columns, the switching of one
 * rule in one group, and the finding of groups left without any.
 */
import { expect, it } from 'vitest';
import type { RuleGroup } from '../../../../shared/rules.ts';
import { NO_RULES_DISABLED } from './profile-form-values.ts';
import { rolesWithoutRule, ruleColumns, switchRule } from './rule-choice.ts';

/**
 * 'EMAIL' is in two groups with different descriptions, which shows whose is kept. `related` has
 * no rules, so it must not be reported as one that lost them.
 */
const groups: RuleGroup[] = [
  { role: 'match', rules: [{ id: 'NAME_BIRTH' }, { id: 'EMAIL', description: 'Same address' }] },
  { role: 'search', rules: [{ id: 'EMAIL', description: 'Same e-mail' }, { id: 'PHONE' }] },
  { role: 'related', rules: [] },
];

it('lists each rule once, in the order of the search and then of the others', () => {
  expect(ruleColumns(groups)).toEqual([
    { id: 'EMAIL', description: 'Same e-mail' },
    { id: 'PHONE' },
    { id: 'NAME_BIRTH' },
  ]);
});

it('switches a rule off in one group alone, and names the groups that have none left', () => {
  const withoutEmail = switchRule(NO_RULES_DISABLED, { role: 'match', ruleId: 'EMAIL', isEnabled: false });
  expect(withoutEmail).toEqual({ match: ['EMAIL'], search: [], related: [] });
  // 'NAME_BIRTH' is still on in `match`, so no group is named until that is switched off too.
  expect(rolesWithoutRule(groups, withoutEmail)).toEqual([]);

  const withoutMatch = switchRule(withoutEmail, { role: 'match', ruleId: 'NAME_BIRTH', isEnabled: false });
  expect(rolesWithoutRule(groups, withoutMatch)).toEqual(['match']);

  const again = switchRule(withoutMatch, { role: 'match', ruleId: 'EMAIL', isEnabled: true });
  expect(again.match).toEqual(['NAME_BIRTH']);
});
