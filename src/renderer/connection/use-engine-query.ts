import { type QueryKey, type UseQueryResult, useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import type { EntityEngine } from '../../shared/entity-engine.ts';
import { EACH_VISIT } from '../lib/query-options.ts';
import { useWorkspaceTab } from '../lib/workspace-tab.ts';
import { useConnectionStorageKey } from './active-connection.ts';
import type { EntityBusValue } from './EntityEventBus.tsx';
import { useEntityEngine } from './use-entity-engine.ts';
import { useQuietChanges } from './use-quiet-changes.ts';

const REFRESH_PAUSE_MS = 600;

interface EngineRead<Data> {
  /** Names what is asked; null asks nothing. */
  asked: QueryKey | null;
  read: (engine: EntityEngine, options: { signal: AbortSignal }) => Promise<Data>;
  /** Which of the engine's changes concern the answer: all, without it. */
  matters?: (change: EntityBusValue) => boolean;
}

/** Under which the page keeps what was read of a connection. */
export const engineQueryKey = (storageKey: string | null, asked: QueryKey): QueryKey => [
  'engine',
  storageKey,
  ...asked,
];

/**
 * What the connected engine answers a view. A tab that is opened with the program asks nothing before it is shown. From
 * then on its answers stay while it is hidden, and are read again only after those changes of the engine that matter:
 * a large entity is an answer of 10 MB.
 */
export function useEngineQuery<Data>({ asked, read, matters }: EngineRead<Data>): UseQueryResult<Data> {
  const engine = useEntityEngine();
  const storageKey = useConnectionStorageKey();
  const isInView = useWorkspaceTab()?.active ?? true;
  const [wasInView, setWasInView] = useState(isInView);
  if (isInView && !wasInView) setWasInView(true);

  const isOn = asked !== null && engine !== null;
  const result = useQuery({
    queryKey: engineQueryKey(storageKey, asked ?? []),
    queryFn: ({ signal }) => read(engine!, { signal }),
    enabled: isOn && wasInView,
    ...EACH_VISIT,
  });
  useQuietChanges(REFRESH_PAUSE_MS, () => isOn && void result.refetch(), { ...(matters && { matters }) });
  return result;
}
