import { mapWithPool } from '../../shared/pool.ts';
import type { Record } from '../../shared/record-fields.ts';
import { stripTypename } from '../../shared/vandrel-adapters.ts';
import {
  ENTITY_BY_RECORD_MINIMAL,
  ENTITY_ID_QUERY,
  entityByRecordFullQuery,
  entityRecordsQuery,
  RECORD_ENTITIES_QUERY,
} from '../../shared/vandrel-documents.ts';
import { httpQueryCore } from './http-query.ts';

interface EntityOfRecord<Found> {
  entityByRecord: { entity: { id: string; records: Found[] } | null };
}

/** The entity that the engine keeps a record in; null for a record that it doesn't hold, or hasn't linked yet. */
export async function entityByRecordId(
  endpointUrl: string,
  recordId: string,
): Promise<{ id: string; recordIds: string[] } | null> {
  const answer = await httpQueryCore<EntityOfRecord<{ id: string }>>(endpointUrl, ENTITY_BY_RECORD_MINIMAL, {
    id: recordId,
  });
  const { entity } = answer.entityByRecord;
  return entity && { id: entity.id, recordIds: entity.records.map(({ id }) => id) };
}

/** Whether the engine has an entity with this id. */
export async function isLivingEntity(endpointUrl: string, entityId: string): Promise<boolean> {
  type Answer = { entity: { entity: { id: string } | null } };
  const answer = await httpQueryCore<Answer>(endpointUrl, ENTITY_ID_QUERY, { id: entityId });
  return answer.entity.entity !== null;
}

export async function recordByRecordId(
  endpointUrl: string,
  recordId: string,
  useCaseId: string,
): Promise<Record | null> {
  const answer = await httpQueryCore<EntityOfRecord<Record>>(endpointUrl, entityByRecordFullQuery(useCaseId), {
    id: recordId,
  });
  const record = answer.entityByRecord.entity?.records.find(({ id }) => id === recordId);
  return record ? stripTypename(record) : null;
}

const IDS_PER_REQUEST = 100;
const REQUESTS_AT_ONCE = 4;

interface ManyOptions {
  signal: AbortSignal;
  /** Its ids are left out of the answer. */
  onFailure(error: unknown, ids: readonly string[]): void;
}

async function askForMany<Entity>(
  endpointUrl: string,
  ids: readonly string[],
  document: (count: number) => string,
  { signal, onFailure }: ManyOptions,
): Promise<Map<string, Entity | null>> {
  const requests = Array.from({ length: Math.ceil(ids.length / IDS_PER_REQUEST) }, (_, n) =>
    ids.slice(n * IDS_PER_REQUEST, (n + 1) * IDS_PER_REQUEST),
  );
  const found = new Map<string, Entity | null>();
  const ask = async (asked: readonly string[]) => {
    try {
      const variables = Object.fromEntries(asked.map((id, n) => [`id${n}`, id]));
      const send = () =>
        httpQueryCore<{ [alias: string]: { entity: Entity | null } }>(endpointUrl, document(asked.length), variables, {
          signal,
        });
      // A connection that was kept open may close at the very moment it is used again.
      const answer = await send().catch(send);
      for (const [n, id] of asked.entries()) found.set(id, answer[`a${n}`]?.entity ?? null);
    } catch (error) {
      onFailure(error, asked);
    }
  };
  await mapWithPool(requests, REQUESTS_AT_ONCE, ask, { signal });
  return found;
}

/** Some of the engine's records with their entities, as they were after the event of that time. */
export interface HeldRecords {
  timestamp: string;
  records: { id: string; entityID: string }[];
}

/** All records that the engine holds, whoever submitted them. One that changes meanwhile comes again in a later part. */
export async function* heldRecords(endpointUrl: string, signal: AbortSignal): AsyncGenerator<HeldRecords> {
  let cursor: string | null = null;
  do {
    const { recordEntities }: { recordEntities: HeldRecords & { nextCursor: string | null } } = await httpQueryCore(
      endpointUrl,
      RECORD_ENTITIES_QUERY,
      { cursor },
      { signal },
    );
    yield recordEntities;
    cursor = recordEntities.nextCursor;
  } while (cursor !== null);
}

/** All records of the entities that are still there. */
export async function recordsOfEntities(
  endpointUrl: string,
  entityIds: readonly string[],
  useCaseId: string,
  options: ManyOptions,
): Promise<Record[]> {
  const document = (count: number) => entityRecordsQuery(count, useCaseId);
  const found = await askForMany<{ records: Record[] }>(endpointUrl, entityIds, document, options);
  return Array.from(found.values(), (entity) => entity?.records ?? []).flat();
}
