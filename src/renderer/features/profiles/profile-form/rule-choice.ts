import type { RuleGroup, RuleRole, RuleSummary } from '../../../../shared/rules.ts';

/** The ids of the rules that are switched off, by what they are for. */
export type DisabledByRole = Record<RuleRole, string[]>;

/** Every rule once: those of the search first, since most others are among them. */
export function ruleColumns(groups: readonly RuleGroup[]): RuleSummary[] {
  const searchFirst = groups.toSorted((a, b) => Number(b.role === 'search') - Number(a.role === 'search'));
  const columns = new Map<string, RuleSummary>();
  for (const rule of searchFirst.flatMap(({ rules }) => rules)) {
    if (!columns.has(rule.id)) columns.set(rule.id, rule);
  }
  return [...columns.values()];
}

export function switchRule(
  disabled: DisabledByRole,
  { role, ruleId, isEnabled }: { role: RuleRole; ruleId: string; isEnabled: boolean },
): DisabledByRole {
  const others = disabled[role].filter((id) => id !== ruleId);
  return { ...disabled, [role]: isEnabled ? others : [...others, ruleId] };
}

/** The groups that would be left without a rule: an engine can't link, search or relate by none. */
export function rolesWithoutRule(groups: readonly RuleGroup[], disabled: DisabledByRole): RuleRole[] {
  return groups
    .filter(({ role, rules }) => rules.length > 0 && rules.every(({ id }) => disabled[role].includes(id)))
    .map(({ role }) => role);
}
