/*
 * Shows the two chosen records in slots A and B and, below them, how they are connected. The pair
 * and its connection come from the match explainer's context, and the panel's buttons write a
 * changed pair back there, from where it returns as new props for the parts. Records by id and
 * rule entries are prepared here and shared by those parts. While there is no connection, a hint
 * takes the place of summary and trace.
 */
import { GitCompare, X } from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { Entity, Record as EntityRecord } from '../../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { Card, CardBand } from '../../../components/Card.tsx';
import { CompareSlot } from '../../../components/CompareSlot.tsx';
import { RecordHeader, recordTitle } from '../../../components/record-header/RecordHeader.tsx';
import { Button } from '../../../components/ui/Button.tsx';
import { recordsById } from '../../../lib/entity-graph.ts';
import { useRuleEntries } from '../records/use-rule-entries.ts';
import { ConnectionSummary } from './ConnectionSummary.tsx';
import { ConnectionTrace } from './ConnectionTrace.tsx';
import { useMatchExplainerSelection } from './context.ts';
import './MatchExplainerPanel.css';
import { ReviewBand } from './ReviewBand.tsx';

/** Tells how the two records that the user chose are connected. */
export function MatchExplainerPanel({ entity, config }: { entity: Entity; config: SchemaConfig }) {
  const { t } = useTranslation();
  // Sets both sides at once, with null for an empty one. Clearing and swapping need this, because
  // selectNode goes by the rules of a click, where taking out A moves B into its place.
  const { selA, selB, selectEdge: selectPair, connection } = useMatchExplainerSelection();
  const records = useMemo(() => recordsById(entity.records), [entity.records]);
  const rules = useRuleEntries(entity.edges, config);
  const swapText = t('exploration.matchExplainer.swap');
  // Clearing A leaves B where it is, so A can be empty while B is filled; a click on another
  // record then fills A. Swapping waits until both are there.
  return (
    <Card title={t('exploration.matchExplainer.kicker')} description={t('exploration.matchExplainer.subtitle')}>
      <CardBand className="vr-explained-pair">
        <PairSlot side="A" recordId={selA} records={records} config={config} onClear={() => selectPair(null, selB)} />
        <Button
          variant="outline"
          size="icon"
          title={swapText}
          aria-label={swapText}
          disabled={selA === null || selB === null}
          onClick={() => selectPair(selB, selA)}
        >
          <GitCompare aria-hidden />
        </Button>
        <PairSlot side="B" recordId={selB} records={records} config={config} onClear={() => selectPair(selA, null)} />
      </CardBand>
      <ReviewBand rules={rules} />
      {connection ? (
        <>
          <ConnectionSummary connection={connection} rules={rules} />
          <ConnectionTrace connection={connection} records={records} config={config} rules={rules} />
        </>
      ) : (
        <NoConnection hasA={selA !== null} hasB={selB !== null} />
      )}
    </Card>
  );
}

/**
 * One side of the pair: a request to pick a record while it is empty, otherwise the record's
 * header with a button that empties this side alone.
 */
function PairSlot({
  side,
  recordId,
  records,
  config,
  onClear,
}: {
  side: 'A' | 'B';
  recordId: string | null;
  records: ReadonlyMap<string, EntityRecord>;
  config: SchemaConfig;
  onClear: () => void;
}) {
  const { t } = useTranslation();
  const badge = <CompareSlot side={side} size="small" />;
  if (recordId === null) {
    return (
      <div className="vr-empty-slot">
        {badge}
        {t('exploration.matchExplainer.pickRecord', { slot: side })}
      </div>
    );
  }
  // An id that only the edges know has no record: the title is then undefined, and the id still
  // tells what was chosen.
  const record = records.get(recordId);
  const clearText = t('exploration.matchExplainer.clearSlot', { slot: side });
  return (
    <RecordHeader
      lead={badge}
      title={record && recordTitle(record, config)}
      id={recordId}
      action={
        <Button variant="ghost" size="icon" title={clearText} aria-label={clearText} onClick={onClear}>
          <X aria-hidden />
        </Button>
      }
    />
  );
}

function NoConnection({ hasA, hasB }: { hasA: boolean; hasB: boolean }) {
  const { t } = useTranslation();
  // With both sides filled, title and body say that no chain was found. Otherwise both ask for a
  // choice, and the title asks for the second record once A is filled.
  const title = hasA && hasB ? 'emptyTitleNotLinked' : hasA ? 'emptyTitleSelectSecond' : 'emptyTitleSelectTwo';
  return (
    <div className="vr-no-connection">
      <h3>{t(`exploration.matchExplainer.${title}`)}</h3>
      <p>{t(`exploration.matchExplainer.${hasA && hasB ? 'emptyBodyNoChain' : 'emptyBodyChoose'}`)}</p>
    </div>
  );
}
