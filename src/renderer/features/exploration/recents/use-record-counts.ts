import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { entitySizesQuery } from '../../../../shared/vandrel-documents.ts';
import { useActiveConnection } from '../../../connection/active-connection.ts';
import { localEngineAt } from '../../../connection/local-engine.ts';
import { EACH_VISIT } from '../../../lib/query-options.ts';
import { useWorkspaceTab } from '../../../lib/workspace-tab.ts';

/** Under which the page keeps all that the start page shows of earlier work. */
export const RECENTS_KEY = 'recents';

const NONE: ReadonlyMap<string, number> = new Map();

/**
 * How many records each of these entities has now: what was counted when it was opened may long be untrue. An instance
 * that runs elsewhere isn't asked, since it would have to send whole entities for it.
 */
export function useRecordCounts(entityIds: readonly string[]): ReadonlyMap<string, number> {
  const connection = useActiveConnection();
  const endpointUrl = connection.kind === 'local' ? connection.endpointUrl : null;
  const isShown = useWorkspaceTab()?.active ?? true;
  const { data } = useQuery({
    queryKey: [RECENTS_KEY, 'record-counts', endpointUrl, entityIds],
    queryFn: ({ signal }) => readCounts(endpointUrl ?? '', entityIds, signal),
    enabled: endpointUrl !== null && entityIds.length > 0 && isShown,
    placeholderData: keepPreviousData,
    ...EACH_VISIT,
  });
  return data ?? NONE;
}

async function readCounts(
  endpointUrl: string,
  entityIds: readonly string[],
  signal: AbortSignal,
): Promise<ReadonlyMap<string, number>> {
  type Answer = { [alias: string]: { entity: { records: unknown[] } | null } };
  const variables = Object.fromEntries(entityIds.map((id, n) => [`id${n}`, id]));
  const answer = await localEngineAt(endpointUrl).ask<Answer>(entitySizesQuery(entityIds.length), variables, {
    signal,
  });
  const counts = new Map<string, number>();
  for (const [n, id] of entityIds.entries()) {
    const entity = answer[`a${n}`]?.entity;
    if (entity) counts.set(id, entity.records.length);
  }
  return counts;
}
