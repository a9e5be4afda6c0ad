import { useQueryClient } from '@tanstack/react-query';
import type { EntityEngine } from '../../shared/entity-engine.ts';
import type { Entity } from '../../shared/record-fields.ts';
import { EACH_VISIT } from '../lib/query-options.ts';
import { useConnectionStorageKey } from './active-connection.ts';
import { type EntityBusValue, isBatchesChanged, isStale } from './EntityEventBus.tsx';
import { engineQueryKey, useEngineQuery } from './use-engine-query.ts';
import { useEntityEngine } from './use-entity-engine.ts';

/** One entity of whatever is connected. */
export interface EntityLookup {
  /** Null until it is there, and when the engine knows none. It stays while it is read again, and when that fails. */
  entity: Entity | null;
  fetching: boolean;
  error: { message: string } | null;
  /** An answer or a failure has come for the id that is asked for now. */
  settled: boolean;
  /** When what is shown came: an entity that stays after a failure is as old as it was. */
  fetchedAt: number | null;
  /** Asks the engine again. */
  refetch: () => void;
}

/** By an entity's own id, or that of one of its records. */
type LookupKind = 'entity' | 'record';

export function useEntityLookup(entityId: string | null): EntityLookup {
  return useLookup('entity', entityId);
}

/** The entity that holds a record. */
export function useEntityByRecordLookup(recordId: string | null): EntityLookup {
  return useLookup('record', recordId);
}

/**
 * An entity that was named some time ago. It may have joined another one or been split since: then the entity that now
 * holds this record of it.
 */
export function useEarlierEntityLookup(entityId: string, recordId: string | undefined): EntityLookup {
  const named = useEntityLookup(entityId);
  const isGone = recordId !== undefined && named.settled && !named.entity && !named.error;
  const holding = useEntityByRecordLookup(isGone ? recordId : null);
  return isGone ? holding : named;
}

/** Asks whether there is an entity with this id. Who looks it up next finds the answer there already. */
export function useEntityCheck(): (entityId: string) => Promise<boolean> {
  const ask = useAsk();
  return async (entityId) => (await ask('entity', entityId)) !== null;
}

/** Tells which entity an earlier one has become: itself, or else the one that now holds one of these records of it. */
export function useFindEarlierEntity(): (entityId: string, recordIds: readonly string[]) => Promise<string> {
  const ask = useAsk();
  return async (entityId, recordIds) => {
    if (await ask('entity', entityId)) return entityId;
    for (const recordId of recordIds) {
      const holding = await ask('record', recordId);
      if (holding) return holding.id;
    }
    return entityId;
  };
}

function readEntity(engine: EntityEngine, kind: LookupKind, id: string, options: { signal: AbortSignal }) {
  return kind === 'entity' ? engine.entity(id, options) : engine.entityByRecord(id, options);
}

function useAsk(): (kind: LookupKind, id: string) => Promise<Entity | null> {
  const engine = useEntityEngine();
  const storageKey = useConnectionStorageKey();
  const queryClient = useQueryClient();
  return async (kind, id) => {
    if (!engine) return null;
    return queryClient.fetchQuery({
      queryKey: engineQueryKey(storageKey, [kind, id]),
      queryFn: ({ signal }) => readEntity(engine, kind, id, { signal }),
      ...EACH_VISIT,
    });
  };
}

function useLookup(kind: LookupKind, id: string | null): EntityLookup {
  const { data, error, isFetching, isPending, dataUpdatedAt, refetch } = useEngineQuery({
    asked: id ? [kind, id] : null,
    read: (engine, options) => readEntity(engine, kind, id ?? '', options),
    matters: (change) => concerns(change, id),
  });
  return {
    entity: data ?? null,
    fetching: isFetching,
    error,
    settled: !isPending,
    fetchedAt: dataUpdatedAt || null,
    refetch,
  };
}

function concerns(change: EntityBusValue, id: string | null): boolean {
  if (isStale(change)) return true;
  if (isBatchesChanged(change)) return false;
  const { entities, obsoleteEntities } = change.data;
  return [...entities, ...obsoleteEntities].some((entity) => entity.id === id || entity.recordIDs.includes(id ?? ''));
}
