import { useCallback, useState } from 'react';
import { type AnyVariables, type TypedDocumentNode, useQuery } from 'urql';
import type { EntityBusValue } from '../providers/EntityEventBus.tsx';
import { useWorkspaceTab } from '../providers/workspace-tab.ts';
import { useQuietChanges } from './use-quiet-changes.ts';

const REFRESH_PAUSE_MS = 600;

/**
 * What the local engine answers a view. The view keeps it while its tab is hidden; it is read again after those changes
 * of the engine that matter, and not whenever the tab comes back: a large entity is an answer of 10 MB.
 */
export function useEngineQuery<Data, Variables extends AnyVariables>({
  query,
  variables,
  pause,
  matters,
}: {
  query: TypedDocumentNode<Data, Variables>;
  variables: Variables;
  pause: boolean;
  matters?: (change: EntityBusValue) => boolean;
}) {
  const isHidden = useWorkspaceTab()?.active === false;
  const asked = JSON.stringify(variables);
  const [hiddenWith, setHiddenWith] = useState<string>();
  if (isHidden && hiddenWith !== asked) setHiddenWith(asked);
  const [result, ask] = useQuery<Data, AnyVariables>({
    query,
    variables,
    pause: pause || isHidden,
    ...(hiddenWith === asked && { requestPolicy: 'cache-first' }),
  });
  const refetch = useCallback(() => ask({ requestPolicy: 'network-only' }), [ask]);
  useQuietChanges(REFRESH_PAUSE_MS, () => !pause && refetch(), { ...(matters && { matters }) });

  // Until the next answer comes, the client holds on to the last one, which may be of other variables.
  const isAnswered = JSON.stringify(result.operation?.variables) === asked;
  return {
    data: isAnswered ? result.data : undefined,
    error: (isAnswered && result.error) || null,
    fetching: result.fetching,
    refetch,
  };
}
