import { useEffect } from 'react';
import { eventToRewrites } from '../../shared/entity-events.ts';
import type { EntityRewrite } from '../../shared/ipc-contracts/entity-events.ts';
import { isBatchesChanged, isStale, useEntityEventBus } from '../connection/EntityEventBus.tsx';
import { useWorkspaceOperations } from '../features/workspace/ExplorationWorkspaceProvider.tsx';

/** A burst of events becomes one change of the tabs. */
const COALESCE_MS = 50;

/** Keeps open tabs on living entities: those of merged ones move, those of split and deleted ones close. */
export function EntityIdRewriter() {
  const { subscribe } = useEntityEventBus();
  const { applyEntityRewrites } = useWorkspaceOperations();

  useEffect(() => {
    let pending: EntityRewrite[] = [];
    let timer: ReturnType<typeof setTimeout> | undefined;
    const flush = () => {
      clearTimeout(timer);
      timer = undefined;
      if (pending.length > 0) applyEntityRewrites(pending);
      pending = [];
    };
    const unsubscribe = subscribe((value) => {
      if (isStale(value) || isBatchesChanged(value)) return;
      const rewrites = eventToRewrites(value);
      if (rewrites.length === 0) return;
      pending.push(...rewrites);
      timer ??= setTimeout(flush, COALESCE_MS);
    });
    return () => {
      unsubscribe();
      flush();
    };
  }, [subscribe, applyEntityRewrites]);
  return null;
}
