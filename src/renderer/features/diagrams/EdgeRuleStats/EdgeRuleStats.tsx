/*
 * Counts the rules behind an entity's links once and hands the result to three panels and a
 * footer. The number of rules fixes where the panels stand and how tall the drawing is. The
 * frequency bars and the matrix report what is pointed at through one shared tip, which the
 * drawing shows; the corroboration bars report nothing. An entity without links gets a message in
 * place of the panels, but keeps its footer.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { DiagramFooter } from '../../../components/diagram-card/DiagramFooter.tsx';
import { useRuleDescriptions } from '../../../connection/use-rule-descriptions.ts';
import { pairsOf } from '../../../lib/entity-graph.ts';
import { useCountText } from '../../../providers/use-count-text.ts';
import type { DiagramInput } from '../diagram-input.ts';
import { DiagramSvg } from '../drawing/DiagramSvg.tsx';
import { DiagramText } from '../drawing/DiagramText.tsx';
import { usePointed } from '../pointer/use-pointed.ts';
import { CooccurrenceMatrix } from './CooccurrenceMatrix.tsx';
import { CorroborationBars } from './CorroborationBars.tsx';
import './EdgeRuleStats.css';
import { FrequencyBars } from './FrequencyBars.tsx';
import { COMPACT_HEIGHT, placePanels, WIDTH } from './panel-places.ts';
import { countRules, type RuleStatistics } from './rule-statistics.ts';

/** Which rules hold an entity together, and which of its links rest on one alone. */
export function EdgeRuleStats({ entity, config }: DiagramInput) {
  const { t } = useTranslation();
  const descriptions = useRuleDescriptions(config.id);
  // Both dependencies must keep their identity between renders for the memo to help, and the same
  // result object is also handed to usePointed.
  const statistics = useMemo(() => countRules(pairsOf(entity.edges), descriptions), [entity.edges, descriptions]);
  const [tip, setTip] = usePointed<string>(statistics);
  const isEmpty = statistics.rules.length === 0;
  // Also runs for zero rules, where dividing by the number of rows makes rowHeight infinite. The
  // empty branch below reads none of these places, so a new use of them has to stay behind
  // isEmpty.
  const places = placePanels(statistics.rules.length);
  return (
    <>
      <DiagramSvg
        width={WIDTH}
        height={isEmpty ? COMPACT_HEIGHT : places.height}
        label={t('exploration.charts.ruleStats.ariaLabel', { id: entity.id })}
        tip={tip}
        hasGlow
        scrolls
      >
        {isEmpty ? (
          <DiagramText x={WIDTH / 2} y={COMPACT_HEIGHT / 2} size={13} look="message" textAnchor="middle">
            {t('exploration.charts.ruleStats.noConnections')}
          </DiagramText>
        ) : (
          <>
            <path className="vr-rule-divider" d={places.dividers} />
            <FrequencyBars rules={statistics.rules} places={places.frequency} onTip={setTip} />
            <CooccurrenceMatrix statistics={statistics} places={places.matrix} onTip={setTip} />
            <CorroborationBars counts={statistics.corroboration} places={places.corroboration} />
          </>
        )}
      </DiagramSvg>
      <Footer statistics={statistics} />
    </>
  );
}

/**
 * Sums up the panels in words. The percentage is the share of links that rest on a single rule: 2
 * of 4 give 50, and without links the divisor of 1 gives 0.
 */
function Footer({ statistics: { pairs, rules, corroboration, topPair } }: { statistics: RuleStatistics }) {
  const { t } = useTranslation();
  const countText = useCountText();
  const connections = (count: number) => countText('exploration.charts.ruleStats.connectionCount', count);
  const text = t('exploration.charts.ruleStats.footer', {
    connections: connections(pairs),
    rules: countText('exploration.charts.ruleStats.ruleCount', rules.length),
    single: countText('exploration.charts.ruleStats.singleRuleRest', corroboration.single),
    pct: Math.round((corroboration.single / Math.max(1, pairs)) * 100),
  });
  // Stays null if no two rules share a link. The members a and b of topPair are positions in
  // rules, so both must come from the same statistics.
  const mostPaired =
    topPair &&
    t('exploration.charts.ruleStats.mostPaired', {
      codeA: rules[topPair.a]!.code,
      codeB: rules[topPair.b]!.code,
      connections: connections(topPair.count),
    });
  // The two sentences are joined without a space, so the translation of the second has to bring
  // its own separator.
  return <DiagramFooter description={`${text}${mostPaired ?? ''}`} />;
}
