import i18next from 'i18next';

/** Rules that an engine names on links although no configuration holds them. */
const PSEUDO_RULE_IDS = ['STATIC', 'MANUAL'];

/** A configuration that describes such a rule itself keeps its own words. */
export function withPseudoRuleDescriptions(
  descriptions: ReadonlyMap<string, string>,
  describe = (ruleId: string): string => i18next.t(`exploration.pseudoRules.${ruleId}`),
): Map<string, string> {
  const missing = PSEUDO_RULE_IDS.filter((id) => !descriptions.has(id));
  return new Map([...descriptions, ...missing.map((id) => [id, describe(id)] as const)]);
}
