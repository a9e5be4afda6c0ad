/*
 * Sums up a found connection as a heading, a line of counts and one list of the rules met along
 * the path.
 */
import { useTranslation } from 'react-i18next';
import { RuleList } from '../../../components/rule-list/RuleList.tsx';
import { byRuleCode } from '../../../lib/rule-codes.ts';
import type { useRuleEntries } from '../records/use-rule-entries.ts';
import { type MatchConnection, rulesUnion } from './match-path.ts';

/** How far apart two records are, and by which rules. */
export function ConnectionSummary({
  connection: { path, hops, dist, routeCount, direct },
  rules: { codes, entriesOf },
}: {
  connection: MatchConnection;
  rules: ReturnType<typeof useRuleEntries>;
}) {
  const { t } = useTranslation();
  // Sorting in place is harmless here, since rulesUnion returns a new array and the hops keep
  // their own order.
  const rules = rulesUnion(hops).sort(byRuleCode(codes));
  const count = (key: string, number: number) => t(`exploration.matchExplainer.${key}`, { count: number });
  // The number of routes is a fact worth telling from two on.
  const facts = [
    count('hops', dist),
    ...(routeCount > 1 ? [count('routes', routeCount)] : []),
    count('rulesInvolved', rules.length),
  ];
  // Both ends are taken off the path's length: a, b, d is connected through 1 record.
  return (
    <div className="vr-connection-summary">
      <h3>
        {direct ? t('exploration.matchExplainer.directlyLinked') : count('connectedThrough', path.length - 2)}
        <span>{facts.map((fact) => ` · ${fact}`).join('')}</span>
      </h3>
      <RuleList label={t('exploration.matchExplainer.connectedBy')} rules={entriesOf(rules)} truncate />
    </div>
  );
}
