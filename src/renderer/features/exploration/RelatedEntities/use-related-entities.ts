import { useMemo } from 'react';
import type { FoundEntity } from '../../../../shared/entity-engine.ts';
import type { Entity } from '../../../../shared/record-fields.ts';
import { buildRelatedSearchParams, RELATED_SEARCH } from '../../../../shared/related-entities.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { isBatchesChanged } from '../../../connection/EntityEventBus.tsx';
import { useEngineQuery } from '../../../connection/use-engine-query.ts';

const NONE: readonly FoundEntity[] = [];

export interface RelatedEntitiesState {
  /** What the entity is searched by to find similar ones; nothing when it has no value to search by. */
  seed: ReturnType<typeof buildRelatedSearchParams>;
  entities: readonly FoundEntity[];
  fetching: boolean;
  error: { message: string } | null;
}

/** Entities that resemble this one and weren't joined with it. */
export function useRelatedEntities(entity: Entity | null, config: SchemaConfig | null): RelatedEntitiesState {
  const seed = useMemo(
    () => (entity && config ? buildRelatedSearchParams(entity, config) : undefined),
    [entity, config],
  );
  const { data, error, isLoading } = useEngineQuery({
    asked: seed ? ['related', seed] : null,
    read: (engine, options) => engine.search(seed ?? {}, { ...RELATED_SEARCH, ...options }),
    matters: (change) => !isBatchesChanged(change),
  });
  const found = data?.entities;
  const entities = useMemo(() => found?.filter(({ id }) => id !== entity?.id) ?? NONE, [found, entity?.id]);
  return { seed, entities, fetching: isLoading, error };
}
