import { useEffect, useRef } from 'react';
import { type EntityLookup, useEntityByRecordLookup } from '../../connection/use-entity-lookup.ts';
import { useExplorationWorkspace } from '../workspace/ExplorationWorkspaceProvider.tsx';
import { useShowInRoute } from '../workspace/use-tab-actions.ts';

/** The entity or the record that the address names. */
export interface RouteEntity {
  id?: string | undefined;
  recordId?: string | undefined;
}

/**
 * Keeps the address and the active entity tab in step: either may lead. Gives the lookup of the record that the address
 * names, while it is under way or has failed.
 */
export function useRouteEntity({ id, recordId }: RouteEntity): EntityLookup | null {
  const showInRoute = useShowInRoute();
  const { activeId, openIds, openEntity, activateEntity } = useExplorationWorkspace();

  const openId = useRef<string>(undefined);
  // Only a change of the address opens a tab: one that was closed since stays closed.
  const shownId = useRef<string>(undefined);
  /** The open entity that the address is on its way to. */
  const awaitedId = useRef<string>(undefined);
  useEffect(() => {
    if (id === shownId.current) return;
    shownId.current = id;
    const wasOpen = id === awaitedId.current;
    awaitedId.current = undefined;
    if (!id || id === activeId) return;
    if (openIds.includes(id)) activateEntity(id);
    else if (wasOpen) openId.current = id;
    else openEntity(id);
  }, [id, activeId, openIds, activateEntity, openEntity]);

  useEffect(() => {
    if (id || recordId || !activeId) return;
    awaitedId.current = activeId;
    showInRoute(activeId, { replace: true });
  }, [id, recordId, activeId, showInRoute]);

  // An open entity may be joined with another one, or removed: its address would open it again, with nothing to show.
  useEffect(() => {
    if (!id || openIds.includes(id)) openId.current = id;
    else if (id === openId.current) {
      openId.current = undefined;
      showInRoute(activeId, { replace: true });
    }
  }, [id, openIds, activeId, showInRoute]);

  const lookup = useEntityByRecordLookup(recordId ?? null);
  const { entity, settled, error } = lookup;
  useEffect(() => {
    if (!recordId || !settled || error) return;
    // What no entity holds may be an entity's own id.
    const entityId = entity?.id ?? recordId;
    openEntity(entityId);
    showInRoute(entityId, { replace: true });
  }, [recordId, entity, settled, error, openEntity, showInRoute]);
  return recordId && !entity && (!settled || error) ? lookup : null;
}
