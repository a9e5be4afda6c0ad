/*
 * Backs one instance of the test account service with a running engine. An empty data directory is
 * first filled with sample records, while a filled one is used as it is. What the engine then
 * holds is counted into the service's own state, and the analytics tables get a function that
 * reads the same engine. The caller has to close what is returned.
 */
import { join } from 'node:path';
import { printSchema } from 'graphql';
import { schemaOf } from '../../engine/src/server/schema.ts';
import { RunningEngine } from '../../engine/test/running-engine.ts';
import { fileCalls } from '../../src/main/file-reader/file-calls.ts';
import { autoMap } from '../../src/shared/auto-map.ts';
import { mapWithPool } from '../../src/shared/pool.ts';
import { getUseCaseConfig } from '../../src/shared/use-cases.ts';
import { toRecordInput } from '../../src/shared/vandrel-adapters.ts';
import { entityRecordsQuery, RECORD_ENTITIES_QUERY, submitMutation } from '../../src/shared/vandrel-documents.ts';
import type { AccountService } from '../account-service/account-service.ts';
import { recordTables, type StoredRecord } from '../account-service/record-tables.ts';
import { startEngineDeployment } from './engine-deployment.ts';

const SAMPLES = join(import.meta.dirname, '..', '..', 'extra-resources', 'sample-data', 'person');
const ENTITIES_A_QUERY = 100;

interface Options {
  /** One that the account has. */
  id?: string;
  /** Where its records stay. */
  dataDir: string;
}

/**
 * Makes an instance of the account real: our own engine with some thousand records of three sources, which answers
 * whoever has a token of the account, and analytics over them.
 */
export async function startCloudInstance(service: AccountService, { id = 'claimsdb', dataDir }: Options) {
  const instance = service.state.instances.find((one) => one.id === id);
  // Thrown before the engine starts, so that nothing is left running.
  if (!instance) throw new Error(`the account has no instance ${id}`);
  const engine = await RunningEngine.start({ dataDir });
  // The account service decides who may ask: a token for which it finds no viewer is refused.
  const admits = async (authorization?: string) => (await service.viewerOf(authorization)) !== undefined;
  const deployment = await startEngineDeployment(() => engine, { admits });

  let placed = await entitiesOfRecords(engine);
  if (placed.size === 0) {
    await submitSamples(engine);
    // Read again, because the first reading was made before there were records.
    placed = await entitiesOfRecords(engine);
  }
  // Changes the object within the service's state, not a copy. Three records placed in entities A,
  // A and B count as 3 records and 2 entities.
  Object.assign(instance, {
    apiUrl: deployment.apiUrl,
    records: placed.size,
    entities: new Set(placed.values()).size,
  });
  service.configs.set(id, { schema: printSchema(schemaOf('person')) });
  service.analytics.tables.set(
    id,
    recordTables(() => allRecords(engine)),
  );
  return {
    engine,
    deployment,
    async close(): Promise<void> {
      // The way in closes first, so that no request reaches an engine that has stopped.
      deployment.close();
      await engine.stop();
    },
  };
}

async function submitSamples(engine: RunningEngine): Promise<void> {
  const config = getUseCaseConfig('person');
  const records = ['crm.csv', 'newsletter.csv', 'support.csv'].flatMap((name) => {
    const file = join(SAMPLES, name);
    // The columns are mapped from each file's own header, so the three files need not share a
    // layout.
    return fileCalls.parseRecords(file, autoMap(fileCalls.readFileHeader(file).columns, config)).records;
  });
  // One record a request, at most 16 requests at a time.
  await mapWithPool(records, 16, (record) =>
    engine.query(submitMutation('person'), { input: { records: [toRecordInput(record, 'person')] } }),
  );
  // Records are joined after they are sent; without this wait the caller could count entities that
  // are still to be merged.
  await engine.assembled();
}

/** By the records' ids. */
async function entitiesOfRecords(engine: RunningEngine): Promise<Map<string, string>> {
  const placed = new Map<string, string>();
  // Starts undefined, which asks for the first page, and ends at null; so at least one page is
  // always read.
  for (let cursor: string | null | undefined; cursor !== null; ) {
    const { recordEntities } = await engine.query(RECORD_ENTITIES_QUERY, { cursor });
    for (const { id, entityID } of recordEntities.records) placed.set(id, entityID);
    cursor = recordEntities.nextCursor;
  }
  return placed;
}

async function allRecords(engine: RunningEngine): Promise<StoredRecord[]> {
  // Several records can share an entity; the Set keeps it from being queried, and its records
  // listed, more than once.
  const ids = [...new Set((await entitiesOfRecords(engine)).values())];
  const records: StoredRecord[] = [];
  // 250 ids make three queries, of 100, 100 and 50.
  for (let from = 0; from < ids.length; from += ENTITIES_A_QUERY) {
    const some = ids.slice(from, from + ENTITIES_A_QUERY);
    // Names the variables id0, id1 and so on, from 0 again in each batch, to go with a query built
    // for that many entities.
    const variables = Object.fromEntries(some.map((id, number) => [`id${number}`, id]));
    const found: Record<string, { entity: { id: string; records: StoredRecord['data'][] } | null }> =
      await engine.query(entityRecordsQuery(some.length, 'person'), variables);
    for (const { entity } of Object.values(found)) {
      // An entity can come back as null and is passed over; the others give one row for each of
      // their records.
      if (entity) records.push(...entity.records.map((data) => ({ entityId: entity.id, data })));
    }
  }
  return records;
}
