import { useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import { gql, type TypedDocumentNode } from 'urql';
import type { Entity } from '../../../../shared/record-fields.ts';
import { buildRelatedSearchParams, RELATED_SEARCH_RULES } from '../../../../shared/related-entities.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { toSearchParams } from '../../../../shared/vandrel-adapters.ts';
import { recordSelectionFor } from '../../../../shared/vandrel-documents.ts';
import { useActiveConnection } from '../../../lib/active-connection.ts';
import { vandrelBridge } from '../../../lib/bridge.ts';
import { useEngineQuery } from '../../../lib/use-engine-query.ts';
import { type EntityBusValue, isBatchesChanged } from '../../../providers/EntityEventBus.tsx';
import type { FoundEntity } from '../../lookup/found-entity.ts';

const PAGE = { page: 1, pageSize: 25, searchRules: RELATED_SEARCH_RULES };

/** What an entity is searched by to find similar ones; nothing when it has no value to search by. */
type Seed = ReturnType<typeof buildRelatedSearchParams>;

interface RelatedSearch {
  entities: readonly FoundEntity[];
  fetching: boolean;
  error: { message: string } | null;
}

export interface RelatedEntitiesState extends RelatedSearch {
  seed: Seed;
}

/** Entities that resemble this one and weren't joined with it. */
export function useRelatedEntities(entity: Entity | null, config: SchemaConfig | null): RelatedEntitiesState {
  const seed = useMemo(
    () => (entity && config ? buildRelatedSearchParams(entity, config) : undefined),
    [entity, config],
  );
  const search = useRelatedSearch(seed);
  const found = search.entities;
  const entities = useMemo(() => found.filter(({ id }) => id !== entity?.id), [found, entity?.id]);
  return { ...search, seed, entities };
}

function useRelatedSearch(seed: Seed): RelatedSearch {
  const local = useLocalSearch(seed);
  const external = useExternalSearch(seed);
  return useActiveConnection().kind === 'external' ? external : local;
}

const NONE: readonly never[] = [];

type Answer = { search: { entities: FoundEntity[] } };

const relatedQuery = (useCaseId: string): TypedDocumentNode<Answer, { input: object }> =>
  gql(`query RelatedEntities($input: SearchInput!) {
    search(input: $input) {
      totalCount
      entities { id score hitScore hits records { ${recordSelectionFor(useCaseId)} } }
    }
  }`);

function useLocalSearch(seed: Seed): RelatedSearch {
  const connection = useActiveConnection();
  const useCaseId = connection.kind === 'local' && connection.ready ? connection.profile.useCaseId : undefined;
  const isOn = seed !== undefined && useCaseId !== undefined;
  const query = useMemo(() => relatedQuery(useCaseId ?? 'person'), [useCaseId]);
  const variables = useMemo(
    () => ({ input: { parameters: toSearchParams(seed ?? {}, useCaseId ?? 'person'), ...PAGE } }),
    [seed, useCaseId],
  );
  const matters = (change: EntityBusValue) => !isBatchesChanged(change);
  const { data, error } = useEngineQuery({ query, variables, pause: !isOn, matters });
  return {
    entities: (isOn && data?.search.entities) || NONE,
    fetching: isOn && !data && !error,
    error: isOn ? error : null,
  };
}

function useExternalSearch(seed: Seed): RelatedSearch {
  const connection = useActiveConnection();
  const isOn = seed !== undefined && connection.kind === 'external' && connection.ready;
  const { data, error, isFetching } = useQuery({
    queryKey: ['related-entities', connection.kind === 'external' && connection.instance?.instanceId, seed],
    queryFn: async () => (await vandrelBridge().external.search({ params: seed!, ...PAGE })) as Answer['search'],
    enabled: isOn,
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
    retry: false,
  });
  return { entities: (isOn && data?.entities) || NONE, fetching: isOn && isFetching, error: isOn ? error : null };
}
