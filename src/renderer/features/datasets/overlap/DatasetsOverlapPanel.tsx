/*
 * Loads the entities of a profile's batches and builds two models from them: a Venn one of the
 * chosen slots and an UpSet one of all batches. The card draws the one that the mode names, and
 * listed() turns that mode's selection into the title, entities and letters of the table below.
 * Each mode has a selection of its own, so the other's doesn't filter the table. Opening an entity
 * from the table goes to the workspace first and then to the route.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { liveRecordCount } from '../../../../shared/batch-summary.ts';
import { buildUpsetModel, buildVennModel, type DatasetEntity } from '../../../../shared/dataset-overlap.ts';
import type { BatchHistoryEntry } from '../../../../shared/ipc-contracts/batches.ts';
import { getUseCaseConfig, type UseCaseId } from '../../../../shared/use-cases.ts';
import { ViewState } from '../../../components/ui/ViewState.tsx';
import { liveRecords } from '../../../datasets/capacity.ts';
import { useCountText } from '../../../providers/use-count-text.ts';
import { useWorkspaceOperations } from '../../workspace/ExplorationWorkspaceProvider.tsx';
import { useShowInRoute } from '../../workspace/use-tab-actions.ts';
import { regionLabel } from './charts/region-label.ts';
import { datasetLetter, type UpsetDataset } from './charts/upset-plot.ts';
import type { DatasetLabel } from './matched-entities/matched-entity-row.ts';
import { RegionMatchedEntitiesTable } from './matched-entities/RegionMatchedEntitiesTable.tsx';
import { OverlapCard } from './OverlapCard.tsx';
import { useDatasetEntities } from './use-dataset-entities.ts';
import { useOverlapSelection } from './use-overlap-selection.ts';
import { useOverlapMode, useVennSlots } from './use-overlap-view.ts';

/**
 * One shared array, so that a selection without entities hands the table the same reference on
 * each render.
 */
const NO_ENTITIES: readonly DatasetEntity[] = [];

export interface DatasetsOverlapPanelProps {
  profileId: string;
  useCaseId: UseCaseId;
  /** The newest first, at least one. */
  batches: readonly BatchHistoryEntry[];
}

/** Which entities have records in which datasets: a diagram, and the entities of what is selected in it. */
export function DatasetsOverlapPanel({ profileId, useCaseId, batches }: DatasetsOverlapPanelProps) {
  const { t } = useTranslation();
  const text = (key: string) => t(`exploration.charts.overlap.${key}`);
  const countText = useCountText();
  const showInRoute = useShowInRoute();
  const { openEntity } = useWorkspaceOperations();

  const { mode, setMode, card } = useOverlapMode();
  const [slots, setSlots] = useVennSlots(batches.map(({ id }) => id));
  const { entities, isLoading, changes } = useDatasetEntities(profileId, batches);
  const venn = useMemo(() => buildVennModel(entities, slots), [entities, slots]);
  // Needed in Venn mode too: its set sizes order upsetDatasets, from which the Venn labels and the
  // table's letters are made.
  const upset = useMemo(() => buildUpsetModel(entities, batches), [entities, batches]);
  const selection = useOverlapSelection(venn, upset);
  const all = useMemo(() => [...entities.values()], [entities]);

  const options = batches.map((batch) => ({
    id: batch.id,
    name: batch.fileName || text('unnamed'),
    note: `${countText('exploration.charts.overlap.recordsCount', liveRecordCount(batch))} · ${batch.fileName}`,
  }));
  // The largest dataset first, as letters go by position: batches with 40, 90 and 10 entities come
  // out as 90, 40, 10. Equal sizes keep the order of the batches, a batch without a size counts as
  // 0, and toSorted leaves the prop as it is.
  const upsetDatasets = useMemo(() => {
    const sizeOf = ({ id }: { id: string }) => upset.setSizes.get(id) ?? 0;
    // Goes through t and not text, which is a new function on each render and as a dependency
    // would defeat the memo.
    const unnamed = t('exploration.charts.overlap.unnamed');
    return batches
      .toSorted((a, b) => sizeOf(b) - sizeOf(a))
      .map(({ id, fileName }) => ({ batchId: id, fileName: fileName || unnamed }));
  }, [batches, upset, t]);
  const upsetLabels = useMemo(() => labelsOf(upsetDatasets), [upsetDatasets]);
  // Ordered by slot and not by size, so that the first circle gets the first letter. An id that
  // matches no batch is left out.
  const vennDatasets = useMemo(
    () => slots.flatMap((id) => upsetDatasets.find(({ batchId }) => batchId === id) ?? []),
    [slots, upsetDatasets],
  );
  const vennLabels = useMemo(() => labelsOf(vennDatasets), [vennDatasets]);
  /** A letter of the diagram means the same dataset below it. */
  const allVennLabels = useMemo(
    () => labelsOf([...vennDatasets, ...upsetDatasets.filter((dataset) => !vennDatasets.includes(dataset))]),
    [vennDatasets, upsetDatasets],
  );

  // What the table shows. Without a selection in the current mode it falls through to all
  // entities.
  const listed = () => {
    if (mode === 'venn' && selection.region !== '') {
      // The key is made of the circles' letters, so "AB" spreads into A and B for the title.
      const title = regionLabel([...selection.region], t);
      return { title, entities: venn.entitiesByRegion.get(selection.region) ?? NO_ENTITIES, datasetLabels: vennLabels };
    }
    if (mode === 'upset' && selection.intersection !== null) {
      // A key that is no longer among the intersections gives no letters instead of an error.
      const { batchIds = [] } = upset.intersections.find(({ key }) => key === selection.intersection) ?? {};
      // Sorted, so the title reads A, B even if the batch ids come in the other order. A batch
      // without a label shows as a question mark.
      const letters = batchIds.map((id) => upsetLabels.get(id)?.letter ?? '?').sort();
      const inAll = upset.entitiesByKey.get(selection.intersection) ?? NO_ENTITIES;
      return { title: regionLabel(letters, t), entities: inAll, datasetLabels: upsetLabels };
    }
    const datasetLabels = mode === 'venn' ? allVennLabels : upsetLabels;
    return { title: text('allEntities'), entities: all, datasetLabels };
  };
  // Repeats the conditions in listed() and has to change with them, or the table would call itself
  // filtered while it lists everything.
  const isFiltered = mode === 'venn' ? selection.region !== '' : selection.intersection !== null;
  const table = listed();

  return (
    <>
      <OverlapCard
        ref={card}
        mode={mode}
        onModeChange={setMode}
        filenamePrefix="overlap"
        options={options}
        slots={slots}
        onSlotsChange={setSlots}
        addLabel={text('addDataset')}
        venn={venn}
        selectedRegion={selection.region}
        onRegionClick={selection.clickRegion}
        upset={upset}
        upsetDatasets={upsetDatasets}
        selectedKey={selection.intersection}
        onIntersectionClick={selection.clickIntersection}
        placeholder={isLoading && <ViewState kind="loading">{text('loading')}</ViewState>}
      />
      {(isLoading || mode === 'venn' || upset.intersections.length > 0) && (
        <RegionMatchedEntitiesTable
          {...table}
          profileId={profileId}
          reloadKey={changes}
          isLoading={isLoading}
          recordCount={liveRecords(batches)}
          config={getUseCaseConfig(useCaseId)}
          count={table.entities.length}
          isFiltered={isFiltered}
          onClearFilter={() => selection.clear(mode)}
          onOpen={(entityId) => {
            openEntity(entityId);
            showInRoute(entityId);
          }}
        />
      )}
    </>
  );
}

/**
 * Letters follow the position in the list, so the same batch can have two. With slots x, y and y
 * the larger dataset, the Venn labels say x is A and y is B, while the UpSet labels say y is A and
 * x is B. Labels must therefore come from the list that the visible diagram uses.
 */
function labelsOf(datasets: readonly UpsetDataset[]): ReadonlyMap<string, DatasetLabel> {
  return new Map(datasets.map(({ batchId, fileName }, at) => [batchId, { letter: datasetLetter(at), fileName }]));
}
