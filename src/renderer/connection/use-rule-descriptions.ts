/*
 * Collects what the rules say of themselves and puts it into the page's language. The schema's id
 * decides where the rules come from: the state of the external connection, or a query to the main
 * process.
 */
import { useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { SchemaConfig } from '../../shared/use-cases.ts';
import { vandrelBridge } from '../lib/bridge.ts';
import { useExternalConnection } from './ExternalConnectionProvider.tsx';
import { toDescriptions } from './pseudo-rules.ts';
import { translatedRule } from './rule-texts.ts';

/** What the rules that link records mean, by their ids, in a connection with this schema. */
export function useRuleDescriptions(schemaId: SchemaConfig['id']): ReadonlyMap<string, string> {
  const { t } = useTranslation();
  const { state } = useExternalConnection();
  const isExternal = schemaId === 'custom';
  const { data: shipped } = useQuery({
    queryKey: ['use-case-rules', schemaId],
    queryFn: () => vandrelBridge().useCaseRules.get(schemaId),
    enabled: !isExternal,
    staleTime: Number.POSITIVE_INFINITY, // they change with the program only
  });
  // While neither source has given rules, the map holds the pseudo rules alone.
  const rules = isExternal ? state.rules : shipped;
  return useMemo(() => {
    // With the hook's own `t` the map is built again when the language changes.
    const descriptions = toDescriptions(rules, (ruleId) => t(`exploration.pseudoRules.${ruleId}`));
    return new Map([...descriptions].map(([id, description]) => [id, translatedRule(description, t)]));
  }, [rules, t]);
}
