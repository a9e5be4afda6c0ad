/*
 * Builds the table of entities that belong to chosen datasets, along two paths that end in the
 * same rows. For a local profile it reads the stored batches and their overlap index, and for a
 * connected instance it asks for one page and then fetches each entity. `matchedRow` shapes a row
 * on both paths, and `noted` adds what the rows leave out, such as records that could not be read.
 * Unreadable records therefore cost a row its label and coherence, not the whole answer.
 */
import { buildEntityMap } from '../../shared/dataset-overlap.ts';
import { deriveEntityRow } from '../../shared/entity-rows.ts';
import type { Profile } from '../../shared/ipc-contracts/profiles.ts';
import { mapWithPool } from '../../shared/pool.ts';
import type { Record } from '../../shared/record-fields.ts';
import { Turns } from '../../shared/turns.ts';
import { getUseCaseConfig, type SchemaConfig } from '../../shared/use-cases.ts';
import { externalConnection } from '../external/external-connection.ts';
import { persistence } from '../persistence/index.ts';
import { entityRecords } from '../services/batches.ts';
import { requireReadyConnection } from '../services/connection.ts';
import { connectedEntityEngine } from '../services/engine-access/entity-engine.ts';
import { loadOverlapIndex } from '../vandrel/datasets/batch-reads.ts';
import { ensureExternalDatasets, type Waiting } from './external-datasets.ts';
import { importNote } from './running-imports.ts';

/**
 * Within this code it only appears in the text of the note; `limit` is passed on as given.
 */
export const EXTERNAL_MATCHED_CAP = 500;
/**
 * At most this many entity requests run at the same time.
 */
const EXTERNAL_FETCH_CONCURRENCY = 16;

/**
 * These are the keys of the object that `matchedRow` returns, and must change together with it.
 */
export const MATCHED_COLUMNS = ['id', 'entity', 'coherence', 'records', 'datasets'];

interface MatchedEntities {
  rows: ReturnType<typeof matchedRow>[];
  /** What they don't tell. */
  note?: string;
}

/** The entities that have records in exactly these datasets of a local profile; all of them where none is named. */
export async function localMatches(
  { id: profileId, useCaseId }: Profile,
  datasetIds: readonly string[],
): Promise<MatchedEntities> {
  const batches = persistence.listBatches(profileId);
  // An empty file name gives way to the id, so each dataset can be told apart in the rows.
  const names = new Map(batches.map(({ id, fileName }) => [id, fileName || id]));
  // Checked before the index is loaded: a mistyped id would otherwise match nothing and look like
  // an empty result.
  const unknown = datasetIds.filter((id) => !names.has(id));
  if (unknown.length > 0) {
    throw new Error(
      `No such dataset(s) in profile ${profileId}: ${unknown.join(', ')}. Use vandrel_amblet_dataset_overlap for the valid ids.`,
    );
  }
  // Asked before the first await, so the note describes the moment when the reading began.
  const missing = importNote(profileId);
  const wanted = new Set(datasetIds);
  // The match is exact, not a subset. For `a, b`, an entity in both is kept, while one in `a`
  // alone or in `a, b, c` is dropped by its length. The set also absorbs repeated ids: `a, a, b`
  // has size 2 and finds the same entities.
  const entities = [...buildEntityMap(batches, await loadOverlapIndex(profileId)).values()].filter(
    ({ batchIds }) => wanted.size === 0 || (batchIds.length === wanted.size && batchIds.every((id) => wanted.has(id))),
  );
  const records = await entityRecords(
    profileId,
    entities.map(({ id }) => id),
  );
  const config = getUseCaseConfig(useCaseId);
  const rows: MatchedEntities['rows'] = [];
  const turns = new Turns();
  for (const { id, recordCount, batchIds } of entities) {
    // Pauses only when the turn is used up, so that a long list does not hold up other work on
    // this thread.
    if (turns.isOver) await turns.next();
    const datasets = batchIds.map((batchId) => names.get(batchId) ?? batchId);
    rows.push(matchedRow({ id, recordCount, datasets }, records[id], config));
  }
  // Largest first, and by id where counts are equal, so the order does not depend on how the index
  // was built.
  return noted(
    rows.sort((a, b) => b.records - a.records || (a.id < b.id ? -1 : 1)),
    missing === undefined ? [] : [missing],
  );
}

/** Those of the connected instance, by the sources of their records, the largest first. Each costs a request. */
export async function instanceMatches(
  sources: readonly string[],
  limit: number,
  call: Waiting,
): Promise<MatchedEntities> {
  // The connection is read only after this wait, since it may have changed meanwhile.
  await ensureExternalDatasets(call);
  const connection = requireReadyConnection();
  const engine = connectedEntityEngine(connection);
  // Sorts a copy, so the caller's array keeps its order and the same sources give the same region
  // however they were listed.
  const region = { include: [...sources].sort(), scope: null };
  // Both branches read one page from the start. Without sources it is a page of all entities.
  const listed =
    sources.length > 0
      ? await externalConnection.datasetsRegionPage(region, 0, limit)
      : await externalConnection.datasetsPage(0, limit, 'desc');
  const { signal } = call;
  const rows = await mapWithPool(
    listed.rows,
    EXTERNAL_FETCH_CONCURRENCY,
    async ({ entityId: id, size, sources: counts = {} }) => {
      // A failed request becomes a row without coherence and does not end the others. An abort is
      // swallowed here too.
      const entity = await engine.entity(id, { signal }).catch(() => null);
      return matchedRow({ id, recordCount: size, datasets: Object.keys(counts) }, entity?.records, connection.config);
    },
    { signal },
  );
  // Because the catch above hides an abort, a cancelled call could otherwise return rows that look
  // merely unreadable.
  signal.throwIfAborted();
  const capped = `Capped at ${rows.length} entities — this region has more. Narrow it with \`datasetIds\`, or raise \`limit\` (max ${EXTERNAL_MATCHED_CAP}).`;
  return noted(rows, listed.hasMore ? [capped] : []);
}

/** No records would agree in everything: what couldn't be read must not pass for the best. */
function matchedRow(
  { id, recordCount, datasets }: { id: string; recordCount: number; datasets: string[] },
  records: readonly Record[] = [],
  config: SchemaConfig,
) {
  // An entity that could not be fetched arrives as undefined and becomes an empty list, so a row
  // is still derived from its id.
  const { name, tier } = deriveEntityRow({ id, records }, config);
  return {
    id,
    entity: name,
    coherence: records.length > 0 ? tier : '',
    records: recordCount,
    datasets: datasets.sort().join(' | '),
  };
}

/**
 * Adds to the array that it is given, so callers pass a fresh one. An empty coherence is the mark
 * of unread records, and `note` is left out entirely when there is nothing to tell.
 */
function noted(rows: MatchedEntities['rows'], notes: string[] = []): MatchedEntities {
  const unread = rows.filter(({ coherence }) => coherence === '').length;
  if (unread > 0) notes.push(`${unread} row(s) have no label and coherence: their records could not be read.`);
  return { rows, ...(notes.length > 0 && { note: notes.join(' ') }) };
}
