import i18next from 'i18next';
import type { RuleSummary } from '../../shared/rules.ts';

/** Rules that an engine names on links although no configuration holds them. */
const PSEUDO_RULE_IDS = ['STATIC', 'MANUAL'];

const describePseudoRule = (ruleId: string): string => i18next.t(`exploration.pseudoRules.${ruleId}`);

/** What the rules say of themselves, by their ids, with the pseudo rules. */
export function toDescriptions(
  rules: readonly RuleSummary[] | null | undefined,
  describe = describePseudoRule,
): Map<string, string> {
  const described = (rules ?? []).flatMap(({ id, description }) => (description ? [[id, description] as const] : []));
  return withPseudoRuleDescriptions(new Map(described), describe);
}

/** A configuration that describes such a rule itself keeps its own words. */
export function withPseudoRuleDescriptions(
  descriptions: ReadonlyMap<string, string>,
  describe = describePseudoRule,
): Map<string, string> {
  const missing = PSEUDO_RULE_IDS.filter((id) => !descriptions.has(id));
  return new Map([...descriptions, ...missing.map((id) => [id, describe(id)] as const)]);
}
