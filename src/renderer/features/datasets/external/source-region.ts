/*
 * Translates what is selected in a diagram into sources that can be asked for, and gives sources
 * their letters and titles. A selected key is looked up in the model of the current mode only, so
 * a key of the other diagram has no effect.
 */
import type { TFunction } from 'i18next';
import { sourcesBySize, type UpsetModel, type VennModel } from '../../../../shared/dataset-overlap.ts';
import type { OverlapMode } from '../../../../shared/diagram-modes.ts';
import type { SourceOverlapAggregate } from '../../../../shared/external-datasets.ts';
import type { OverlapRegion } from '../../../../shared/ipc-contracts/external.ts';
import { datasetLetter } from '../overlap/charts/upset-plot.ts';
import type { DatasetLabel } from '../overlap/matched-entities/matched-entity-row.ts';
import type { OverlapSelection } from '../overlap/use-overlap-selection.ts';

/** What is selected in a diagram of sources. */
export interface SourceRegion {
  /**
   * With a scope of null, entities have exactly the included sources; otherwise only the sources
   * in the scope are compared, and others don't matter.
   */
  region: OverlapRegion;
  /** Its entities, as the diagram counts them. */
  count: number;
}

/**
 * Gives undefined when nothing is selected or the model no longer has the key.
 */
export function selectedRegion(
  mode: OverlapMode,
  selection: OverlapSelection,
  { venn, upset }: { venn: VennModel; upset: UpsetModel },
): SourceRegion | undefined {
  if (mode === 'upset') {
    const intersection = upset.intersections.find(({ key }) => key === selection.intersection);
    return intersection && { region: { include: intersection.batchIds, scope: null }, count: intersection.count };
  }
  const selected = venn.regions.find(({ key }) => key === selection.region);
  if (!selected) return undefined;
  // With slots A = CRM, B = Shop and C = Web, region "AB" includes CRM and Shop in a scope of all
  // three: an entity that is also in a fourth source still counts, one in Web doesn't.
  const include = venn.slots.filter(({ letter }) => selected.letters.includes(letter)).map(({ batchId }) => batchId);
  return { region: { include, scope: venn.slots.map(({ batchId }) => batchId) }, count: selected.count };
}

/** "CRM Only", "CRM ∩ Shop". */
export function comboLabel(sources: readonly string[], t: TFunction): string {
  if (sources.length === 1) return t('external.datasets.overlap.sourceOnly', { source: sources[0] });
  return sources.join(' ∩ ');
}

/** The largest source is "A". */
export function sourceLabels(
  aggregate: Pick<SourceOverlapAggregate, 'sourceSizes'>,
): ReadonlyMap<string, DatasetLabel> {
  // The Map keeps the order by size, on which callers that list its keys depend.
  return new Map(
    sourcesBySize(aggregate).map((source, at) => [source, { letter: datasetLetter(at), fileName: source }]),
  );
}
