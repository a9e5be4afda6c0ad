import { useCallback, useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import { gql, type TypedDocumentNode, useClient } from 'urql';
import { duplicateEdges } from '../../../shared/duplicate-edges.ts';
import { messageOf } from '../../../shared/error-message.ts';
import type { Entity } from '../../../shared/record-fields.ts';
import { recordSelectionFor } from '../../../shared/vandrel-documents.ts';
import { useActiveConnection } from '../../lib/active-connection.ts';
import { useEngineQuery } from '../../lib/use-engine-query.ts';
import { type EntityBusValue, isBatchesChanged, isStale } from '../../providers/EntityEventBus.tsx';
import { useExternalConnection } from '../../providers/ExternalConnectionProvider.tsx';
import {
  askThrough,
  bumpExternalRefresh,
  fetchExternal,
  type LookupKind,
  lookupKey,
  onExternalRefresh,
  refreshTick,
} from './external-entity.ts';

/** One entity, whichever engine it comes from. */
export interface EntityLookup {
  /** Null until it is there, when the engine knows none, and after a failure. */
  entity: Entity | null;
  fetching: boolean;
  error: { message: string } | null;
  /** An answer or a failure has come for the id that is asked for now. */
  settled: boolean;
  fetchedAt: number | null;
  /** Asks the engine again, past every cache. */
  refetch: () => void;
}

const NOTHING_ASKED: EntityLookup = {
  entity: null,
  fetching: false,
  error: null,
  settled: false,
  fetchedAt: null,
  refetch() {},
};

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

function useAsk(): (kind: LookupKind, id: string) => Promise<Pick<Entity, 'id'> | null> {
  const client = useClient();
  const connection = useActiveConnection();
  const { state } = useExternalConnection();
  return async (kind, id) => {
    if (connection.kind === 'external') {
      askThrough(state);
      return fetchExternal(kind, id);
    }
    const useCaseId = connection.kind === 'local' ? connection.profile.useCaseId : 'person';
    const { data, error } = await client.query(entityDocument(kind, useCaseId), { id });
    if (error) throw error;
    return (data?.entity ?? data?.entityByRecord)?.entity ?? null;
  };
}

function useLookup(kind: LookupKind, id: string | null): EntityLookup {
  const local = useLocalLookup(kind, id);
  const external = useExternalLookup(kind, id);
  return useActiveConnection().kind === 'external' ? external : local;
}

/** The engine folds records that tell the same into one; their links to it are told apart from the edges. */
type AnsweredEntity = Entity & { duplicates?: Record<string, unknown> | null };
type Answer = { [Field in 'entity' | 'entityByRecord']?: { entity: AnsweredEntity | null } | null };

function entityDocument(kind: LookupKind, useCaseId: string): TypedDocumentNode<Answer, { id: string }> {
  const [name, field] = kind === 'entity' ? ['ExploreEntity', 'entity'] : ['ExploreEntityByRecord', 'entityByRecord'];
  return gql(`query ${name}($id: ID!) {
    ${field}(input: { id: $id }) {
      entity {
        id edges duplicates consistencyValues { key value count }
        records { ${recordSelectionFor(useCaseId)} }
      }
    }
  }`);
}

function withDuplicateEdges({ duplicates, ...entity }: AnsweredEntity): Entity {
  const edges = duplicateEdges(duplicates);
  return edges.length === 0 ? entity : { ...entity, edges: [...entity.edges, ...edges] };
}

function useLocalLookup(kind: LookupKind, id: string | null): EntityLookup {
  const connection = useActiveConnection();
  const useCaseId = connection.kind === 'local' ? connection.profile.useCaseId : 'person';
  const isOff = !id || connection.kind !== 'local' || !connection.ready;
  const query = useMemo(() => entityDocument(kind, useCaseId), [kind, useCaseId]);
  const { data, error, fetching, refetch } = useEngineQuery({
    query,
    variables: { id: id ?? '' },
    pause: isOff,
    matters: (change) => concerns(change, id),
  });
  // One entity object for each answer: diagrams are laid out anew whenever it changes.
  const entity = useMemo(() => {
    const answered = (data?.entity ?? data?.entityByRecord)?.entity;
    return answered ? withDuplicateEdges(answered) : null;
  }, [data]);
  const fetchedAt = useMemo(() => (data || error ? Date.now() : null), [data, error]);

  if (isOff) return NOTHING_ASKED;
  return { entity, fetching, error, settled: fetchedAt !== null, fetchedAt, refetch };
}

function concerns(change: EntityBusValue, id: string | null): boolean {
  if (isStale(change)) return true;
  if (isBatchesChanged(change)) return false;
  const { entities, obsoleteEntities } = change.data;
  return [...entities, ...obsoleteEntities].some((entity) => entity.id === id || entity.recordIDs.includes(id ?? ''));
}

function useExternalLookup(kind: LookupKind, id: string | null): EntityLookup {
  const { state: connection } = useExternalConnection();
  const key = lookupKey(kind, id);
  const follow = useCallback((listener: () => void) => onExternalRefresh(key, listener), [key]);
  const tick = useSyncExternalStore(follow, () => refreshTick(key));
  const refetch = useCallback(() => bumpExternalRefresh(key), [key]);

  const request = useMemo(
    () => (id && connection.status === 'ready' ? { kind, id, connection, tick } : null),
    [kind, id, connection, tick],
  );
  const [outcome, setOutcome] = useState<{ of: object; lookup: Omit<EntityLookup, 'refetch'> }>();
  useEffect(() => {
    if (!request) return;
    let isWanted = true;
    const settle = (entity: Entity | null, error: EntityLookup['error']) => {
      if (!isWanted) return;
      setOutcome({ of: request, lookup: { entity, error, fetching: false, settled: true, fetchedAt: Date.now() } });
    };
    askThrough(request.connection);
    fetchExternal(request.kind, request.id).then(
      (entity) => settle(entity, null),
      (error) => settle(null, { message: messageOf(error) }),
    );
    return () => {
      isWanted = false;
    };
  }, [request]);

  return useMemo(() => {
    if (!request) return NOTHING_ASKED;
    const lookup = outcome?.of === request ? outcome.lookup : { ...NOTHING_ASKED, fetching: true };
    return { ...lookup, refetch };
  }, [request, outcome, refetch]);
}
