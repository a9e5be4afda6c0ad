/*
 * Renders the findings of the health analysis as a card: count tiles on top and, under them, one
 * list with the problematic links first and the cut records after them. It judges nothing itself:
 * the findings arrive sorted, and only as many become list items as the growing list currently
 * shows. Scrolling near the end raises that number, which renders the panel again with longer
 * slices. Without any finding, a message chosen from the same counts takes the place of the list.
 */
import { ShieldCheck } from 'lucide-react';
import { type UIEvent, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Entity } from '../../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { Card } from '../../../components/Card.tsx';
import { LinkLine } from '../../../components/diagram-card/LegendMark.tsx';
import { RecordHeader, recordTitle } from '../../../components/record-header/RecordHeader.tsx';
import { RecordList, type RecordListItem } from '../../../components/record-list/RecordList.tsx';
import { RuleList } from '../../../components/rule-list/RuleList.tsx';
import { StatTiles } from '../../../components/stat-tiles/StatTiles.tsx';
import { recordsById } from '../../../lib/entity-graph.ts';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { toggleRecordsFilter } from '../pointer/record-filters.ts';
import { useRuleEntries } from '../records/use-rule-entries.ts';
import type { ClusterHealthFindings, ProblematicEdge } from './cluster-health.ts';
import './ClusterHealthPanel.css';
import { CutRecordMark } from './CutRecordMark.tsx';
import { HEALTH_CRITICAL, HEALTH_WEAK } from './colors.ts';

export interface ClusterHealthPanelProps {
  entity: Entity;
  config: SchemaConfig;
  health: ClusterHealthFindings;
}

/** Lists the links and records by which alone an entity hangs together. */
export function ClusterHealthPanel({ entity, config, health }: ClusterHealthPanelProps) {
  const { t } = useTranslation();
  const records = useMemo(() => recordsById(entity.records), [entity.records]);
  const { entriesOf } = useRuleEntries(entity.edges, config);
  // An id without a record still gets a header: its title is undefined and the id stands for it.
  const header = (id: string) => {
    const record = records.get(id);
    return <RecordHeader title={record && recordTitle(record, config)} id={id} />;
  };
  // A joint that is no bridge has exactly two independent routes, since the analysis reports only
  // links below the cap of three. It gets the dashed line in the weaker colour.
  const jointItem = ({ key, a, b, bridge, rules }: ProblematicEdge): RecordListItem => ({
    key,
    caption: {
      mark: <LinkLine color={bridge ? HEALTH_CRITICAL : HEALTH_WEAK} dashed={!bridge} />,
      label: t(`exploration.clusterHealth.${bridge ? 'badgeCritical' : 'badgeJoint'}`),
    },
    content: (
      <div className="vr-joint-records">
        {header(a)}
        <span>↔</span>
        {header(b)}
      </div>
    ),
    detail: <RuleList label={t('exploration.clusterHealth.heldBy')} rules={entriesOf(rules)} truncate />,
    tooltip: t('exploration.charts.common.pairFilterTitle', { a, b }),
    onClick: () => toggleRecordsFilter(entity.id, a, b),
  });
  const recordItem = (id: string): RecordListItem => ({
    key: id,
    caption: { mark: <CutRecordMark />, label: t('exploration.clusterHealth.cutRecord') },
    content: header(id),
    tooltip: t('exploration.charts.common.recordFilterTitle', { id }),
    onClick: () => toggleRecordsFilter(entity.id, id),
  });
  const { problematicEdges: joints, problematicNodes: cutRecords } = health;
  const { shown, growAtEnd } = useGrowingList(joints.length + cutRecords.length);
  // The joints use up the limit first and the cut records get the rest: of 30 joints and 40 cut
  // records, 50 shown means 30 and 20. With 80 joints the difference is -30, and without Math.max
  // slice(0, -30) would return 10 records too early.
  const items = [
    ...joints.slice(0, shown).map(jointItem),
    ...cutRecords.slice(0, Math.max(0, shown - joints.length)).map(({ id }) => recordItem(id)),
  ];
  // The scroll event of an element does not bubble, so the wrapper catches it in the capture phase
  // on its way down to the list.
  return (
    <Card title={t('exploration.clusterHealth.kicker')} description={t('exploration.clusterHealth.subtitle')}>
      <HealthTiles counts={health.counts} />
      {items.length > 0 ? (
        <div onScrollCapture={growAtEnd}>
          <RecordList items={items} maxHeight={480} />
        </div>
      ) : (
        <AllHealthy counts={health.counts} />
      )}
    </Card>
  );
}

/**
 * Both the first length and the growth. The first step must be taller than the list's maximum
 * height, or nothing could be scrolled and the rest would stay out of reach.
 */
const ITEMS_A_STEP = 50;

/** A loosely linked entity has thousands of weak points: the list has as many as somebody has scrolled to. */
function useGrowingList(length: number) {
  // This number survives a change of findings while the panel stays mounted. One above the length
  // does no harm, because slice stops at the end.
  const [shown, setShown] = useState(ITEMS_A_STEP);
  const growAtEnd = ({ target }: UIEvent) => {
    // The target is the element that scrolled, not the wrapper that carries the handler.
    const { scrollTop, scrollHeight, clientHeight } = target as HTMLElement;
    // Grows when less than one view height is left below the visible part: with a view of 480 and
    // a content of 2000, from a scrollTop above 1040 on. Several events before the next render set
    // the same number, so they add one step together.
    if (shown < length && scrollTop + 2 * clientHeight > scrollHeight) setShown(shown + ITEMS_A_STEP);
  };
  return { shown, growAtEnd };
}

function HealthTiles({ counts }: Pick<ClusterHealthFindings, 'counts'>) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  // The id picks both texts, so a tile "cut" needs the keys "cut" and "cutSub".
  const tile = (id: string, count: number, highlighted = false) => ({
    label: t(`exploration.clusterHealth.tiles.${id}`),
    value: formatNumber(count),
    description: t(`exploration.clusterHealth.tiles.${id}Sub`),
    highlighted,
  });
  return (
    <div className="vr-health-tiles">
      <StatTiles
        tiles={[
          tile('critical', counts.criticalJoints, counts.criticalJoints > 0),
          tile('thin', counts.warnJoints),
          tile('cut', counts.cutVertices),
          tile('corroborated', counts.corroborated),
        ]}
      />
    </div>
  );
}

/**
 * The stronger message needs every healthy link to be corroborated: a clique of four has 6 of 6, a
 * star of four links 0 of 4. Without links it would be 0 of 0, which the test for healthy > 0
 * keeps out.
 */
function AllHealthy({ counts: { healthy, corroborated } }: Pick<ClusterHealthFindings, 'counts'>) {
  const { t } = useTranslation();
  // A record that matched once hangs on a link that nothing else backs.
  const areAllCorroborated = healthy > 0 && corroborated === healthy;
  return (
    <p className="vr-all-healthy">
      <ShieldCheck aria-hidden />
      {t(`exploration.clusterHealth.${areAllCorroborated ? 'allHealthy' : 'noJoints'}`)}
    </p>
  );
}
