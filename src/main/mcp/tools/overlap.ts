/*
 * Counts how the entities of a profile spread over its datasets and how many of them belong to
 * more than one. A stored profile is worked out from its batches and their overlap index, while a
 * connected instance hands over an aggregate by source. Both paths end in the same describer, so
 * an agent gets one shape of answer whichever way the numbers came.
 */
import { z } from 'zod';
import { liveRecordCount } from '../../../shared/batch-summary.ts';
import {
  buildEntityMap,
  buildUpsetModel,
  buildUpsetModelFromCombos,
  type UpsetIntersection,
} from '../../../shared/dataset-overlap.ts';
import type { SourceOverlapAggregate } from '../../../shared/external-datasets.ts';
import { persistence } from '../../persistence/index.ts';
import { getActiveConnection } from '../../services/connection.ts';
import { loadOverlapIndex } from '../../vandrel/datasets/batch-reads.ts';
import { readSourceOverlap, type Waiting } from '../external-datasets.ts';
import { defineTool } from '../framework.ts';
import { inspectedProfile, inspectedProfileArgument, NOTHING_TO_READ } from '../guards.ts';
import { jsonResult } from '../results.ts';
import { importNote } from '../running-imports.ts';

/**
 * The id is a batch id or, for an instance, the source value itself, which then serves as the name
 * too.
 */
interface Dataset {
  id: string;
  name: string;
  /** Those that have a record of it. */
  entityCount: number;
  recordCount: number;
}

/** The profile whose imported files are compared; for the connected instance, its sources are. */
export function comparedProfile(profileId: string | undefined): ReturnType<typeof inspectedProfile> {
  // Without an id the connected profile is meant, so there has to be a connection. An explicit id
  // goes on to the lookup even while nothing is connected.
  if (profileId === undefined && getActiveConnection().kind === 'none') throw new Error(NOTHING_TO_READ);
  return inspectedProfile(profileId);
}

/** What is imported here overlaps by file, what an instance holds by the source that its records name. */
export async function datasetOverlap(profileId: string | undefined, call: Waiting) {
  const { profile, summary } = comparedProfile(profileId);
  const overlap = profile ? await batchOverlap(profile.id) : sourceOverlap(await readSourceOverlap(call));
  return { ...summary, ...overlap };
}

async function batchOverlap(profileId: string) {
  const batches = persistence.listBatches(profileId);
  const entities = buildEntityMap(batches, await loadOverlapIndex(profileId));
  const { intersections, setSizes } = buildUpsetModel(entities, batches);
  // Built from the batches rather than from the set sizes, so a batch that no entity has records
  // in still gets a row, with an entityCount of 0.
  const datasets = batches.map((batch) => ({
    id: batch.id,
    name: batch.fileName || batch.id,
    entityCount: setSizes.get(batch.id) ?? 0,
    recordCount: liveRecordCount(batch),
  }));
  return describeOverlap(datasets, intersections, false);
}

function sourceOverlap(aggregate: SourceOverlapAggregate) {
  // Equal counts are ordered by their joined ids to keep the order stable: a,b with 5, c with 9
  // and a with 5 come out as c, then a, then a,b.
  const intersections = buildUpsetModelFromCombos(aggregate).intersections.toSorted(
    (a, b) => b.count - a.count || a.batchIds.join().localeCompare(b.batchIds.join()),
  );
  return describeOverlap(sourceDatasets(aggregate), intersections, aggregate.truncated);
}

/** The largest first. */
export function sourceDatasets({ sourceSizes, sourceRecords }: SourceOverlapAggregate): Dataset[] {
  // A Map has no inherited keys: a source called "constructor" without records gives 0 here, where
  // a plain property lookup would find a function.
  const records = new Map(Object.entries(sourceRecords));
  return Object.entries(sourceSizes)
    .map(([source, size]) => ({ id: source, name: source, entityCount: size, recordCount: records.get(source) ?? 0 }))
    .sort((a, b) => b.entityCount - a.entityCount || a.name.localeCompare(b.name));
}

function describeOverlap(datasets: Dataset[], intersections: UpsetIntersection[], truncated: boolean) {
  const names = new Map(datasets.map(({ id, name }) => [id, name]));
  // Adding up is right only while an entity counts in a single intersection, that of all the
  // datasets it has records in. With 3 in a, 2 in b and 4 in both, the total is 9 and 4 are
  // shared.
  const entitiesIn = (some: UpsetIntersection[]) => some.reduce((sum, { count }) => sum + count, 0);
  return {
    datasetCount: datasets.length,
    totalEntities: entitiesIn(intersections),
    sharedEntities: entitiesIn(intersections.filter(({ batchIds }) => batchIds.length > 1)),
    datasets,
    intersections: intersections.map(({ batchIds, count }) => ({
      datasetIds: batchIds,
      datasetNames: batchIds.map((id) => names.get(id) ?? id),
      entityCount: count,
    })),
    truncated,
  };
}

const overlap = defineTool({
  name: 'vandrel_amblet_dataset_overlap',
  title: 'Data-source overlap',
  description:
    'Counts the entities of each dataset, and of each set of datasets that entities have records in, the largest first: it shows where records of different origin became one entity. ' +
    'For a profile that the program imported into, a dataset is one imported file. ' +
    'For any other, it is one `source` value of the records: that needs analytics enabled, takes minutes the first time, and is kept.',
  input: z.object({ profileId: inspectedProfileArgument }),
  async run({ profileId }, call) {
    // Taken before the counts are awaited, so the note belongs to the moment when the call began.
    const note = importNote(profileId);
    return jsonResult(await datasetOverlap(profileId, call), note);
  },
});

export const overlapTools = [overlap];
