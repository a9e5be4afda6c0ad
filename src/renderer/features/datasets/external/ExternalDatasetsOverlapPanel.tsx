/*
 * Draws the overlap of an instance's sources as a diagram above a table of its entities, and lets
 * a click in the diagram narrow the table. The counted combinations feed both a Venn and an UpSet
 * model; selectedRegion turns what is selected in the current one into a set of sources with a
 * count, which the table takes as its filter. When there is no overlap to draw, the card gets a
 * notice instead, while the table stays. A change of mode, slots or list drops the selection.
 */
import { Info } from 'lucide-react';
import { type ReactNode, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { buildUpsetModelFromCombos, buildVennModelFromCombos } from '../../../../shared/dataset-overlap.ts';
import type { ExternalSourceOverlap, SourceOverlapAggregate } from '../../../../shared/external-datasets.ts';
import { sourceField } from '../../../../shared/external-schema/field-roles.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { RetryButton } from '../../../components/ui/RetryButton.tsx';
import { ViewState } from '../../../components/ui/ViewState.tsx';
import { useCountText } from '../../../providers/use-count-text.ts';
import { useWorkspaceOperations } from '../../workspace/ExplorationWorkspaceProvider.tsx';
import { useShowInRoute } from '../../workspace/use-tab-actions.ts';
import { OverlapCard } from '../overlap/OverlapCard.tsx';
import { useOverlapSelection } from '../overlap/use-overlap-selection.ts';
import { useOverlapMode, useVennSlots } from '../overlap/use-overlap-view.ts';
import { ExternalDatasetsTable } from './ExternalDatasetsTable.tsx';
import { comboLabel, selectedRegion, sourceLabels } from './source-region.ts';

/**
 * One shared object rather than a new one at each render, since the memos of the panel depend on
 * its identity.
 */
const NO_SOURCES: SourceOverlapAggregate = { combos: [], sourceSizes: {}, sourceRecords: {}, truncated: false };

export interface ExternalDatasetsOverlapPanelProps {
  instanceId: string;
  /** Names the list that is shown. */
  listKey: string;
  config: SchemaConfig;
  /** Nothing when it can't be read. */
  overlap: ExternalSourceOverlap | undefined;
  onReload: () => void;
}

/** How the sources of an instance overlap, and the entities of what is selected there. */
export function ExternalDatasetsOverlapPanel(props: ExternalDatasetsOverlapPanelProps) {
  const { instanceId, listKey, config, overlap, onReload } = props;
  const { t } = useTranslation();
  const countText = useCountText();
  const showInRoute = useShowInRoute();
  const { openEntity } = useWorkspaceOperations();

  const hasSources = sourceField(config) !== undefined;
  // Falls back when the schema has no source field, nothing could be read or the overlap isn't
  // available; all that follows then works on empty data and needs no checks of its own.
  const aggregate = (hasSources && overlap?.available && overlap.aggregate) || NO_SOURCES;
  const labels = useMemo(() => sourceLabels(aggregate), [aggregate]);
  // The keys come with the largest source first, and that order is handed on to the slots, the
  // options and the UpSet plot.
  const sources = useMemo(() => [...labels.keys()], [labels]);
  const records = useMemo(() => new Map(Object.entries(aggregate.sourceRecords)), [aggregate]);

  const { mode, setMode, card } = useOverlapMode();
  const [slots, setSlots] = useVennSlots(sources);
  const venn = useMemo(() => buildVennModelFromCombos(aggregate, slots), [aggregate, slots]);
  const upset = useMemo(() => buildUpsetModelFromCombos(aggregate), [aggregate]);
  const selection = useOverlapSelection(venn, upset);
  // Each diagram has a selection of its own, so both have to be cleared.
  const clearSelection = () => {
    selection.clear('venn');
    selection.clear('upset');
  };
  // The same letters would mean other sources, or other entities.
  const [view, setView] = useState({ mode, slots, listKey });
  // State is set while rendering, so React renders again before the old selection can appear with
  // the new slots. The stored values are replaced as well, which makes the condition false in the
  // next pass and ends the loop. Slots are compared by identity: useVennSlots has to return the
  // same array as long as nothing changed, or this would never settle.
  if (view.mode !== mode || view.slots !== slots || view.listKey !== listKey) {
    setView({ mode, slots, listKey });
    clearSelection();
  }
  const selected = selectedRegion(mode, selection, { venn, upset });

  // The order counts: without a source field no overlap can be expected, so that is told before a
  // failed read. With sources to draw, the result is false and there is no notice.
  const instead = (): ReactNode => {
    if (!hasSources) return <NoOverlap>{t('external.datasets.overlap.noSourceField')}</NoOverlap>;
    if (!overlap) {
      return (
        <ViewState kind="error" action={<RetryButton onClick={onReload} />}>
          {t('external.datasets.overlap.failed')}
        </ViewState>
      );
    }
    return sources.length === 0 && <NoOverlap>{t('external.datasets.overlap.empty')}</NoOverlap>;
  };
  return (
    <>
      <OverlapCard
        ref={card}
        mode={mode}
        onModeChange={setMode}
        filenamePrefix="source-overlap"
        options={sources.map((source) => ({
          id: source,
          name: source,
          note: countText('exploration.charts.overlap.recordsCount', records.get(source) ?? 0),
        }))}
        slots={slots}
        onSlotsChange={setSlots}
        addLabel={t('external.datasets.overlap.addSource')}
        venn={venn}
        selectedRegion={selection.region}
        onRegionClick={selection.clickRegion}
        upset={upset}
        upsetDatasets={sources.map((source) => ({ batchId: source, fileName: source }))}
        selectedKey={selection.intersection}
        onIntersectionClick={selection.clickIntersection}
        note={aggregate.truncated && t('external.datasets.overlap.truncated')}
        instead={instead()}
      />
      <ExternalDatasetsTable
        key={listKey}
        instanceId={instanceId}
        listKey={listKey}
        config={config}
        sourceLabels={labels}
        selected={selected && { ...selected, title: comboLabel(selected.region.include, t) }}
        onClearSelection={clearSelection}
        onOpen={(entityId) => {
          openEntity(entityId);
          showInRoute(entityId);
        }}
      />
    </>
  );
}

function NoOverlap({ children }: { children: ReactNode }) {
  return (
    <ViewState kind="empty">
      <Info size={16} aria-hidden />
      {children}
    </ViewState>
  );
}
