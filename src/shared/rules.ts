/** What a rule set is for, in the order in which screens show them: linking records, finding them, related entities. */
export const ROLE_KEYS = ['match', 'search', 'related'] as const;
export type RuleRole = (typeof ROLE_KEYS)[number];

export interface RuleSummary {
  id: string;
  description?: string;
}

export interface RuleGroup {
  role: RuleRole;
  rules: RuleSummary[];
}
