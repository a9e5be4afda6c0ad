import { useMemo } from 'react';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import type { RuleListEntry } from '../../../components/rule-list/RuleList.tsx';
import { useRuleDescriptions } from '../../../connection/use-rule-descriptions.ts';
import { pairsOf } from '../../../lib/entity-graph.ts';
import { ruleCodes } from '../../../lib/rule-codes.ts';

/** How the rules of an entity are shown: by the codes that they have there, and what they mean. */
export function useRuleEntries(edges: readonly string[], config: SchemaConfig) {
  const codes = useMemo(() => ruleCodes(pairsOf(edges)), [edges]);
  const descriptions = useRuleDescriptions(config.id);
  const entriesOf = (rules: readonly string[]): RuleListEntry[] =>
    rules.map((id) => ({ id, code: codes.get(id), description: descriptions.get(id) }));
  return { codes, entriesOf };
}
