/*
 * Finds the entity that a preview can be filled with, in two steps: it reads the recently opened
 * entity's id from the bridge, then looks that entity up through the connection. The result is a
 * single state that names the first thing missing, or carries the lookup.
 */
import { useQuery } from '@tanstack/react-query';
import { externalProfileStorageKey } from '../../../../shared/profile-ids.ts';
import type { Entity } from '../../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { useExternalConnection } from '../../../connection/ExternalConnectionProvider.tsx';
import { type EntityLookup, useEntityLookup } from '../../../connection/use-entity-lookup.ts';
import { vandrelBridge } from '../../../lib/bridge.ts';
import { ONCE_A_VISIT } from '../../../lib/query-options.ts';

/** What a preview with a real entity lacks, or how far it is. */
export type PreviewEntity =
  | { at: 'reading-recent' | 'no-recent' | 'not-connected' | 'off' }
  | { at: 'looked-up'; lookup: EntityLookup; filled: { entity: Entity; config: SchemaConfig } | null };

/** The entity of a profile that was opened last, while it is wanted and the profile is connected. */
export function usePreviewEntity(profileId: string, isWanted: boolean): PreviewEntity {
  const { state } = useExternalConnection();
  // A connection that is ready for another instance doesn't count, as its schema isn't the one of
  // this profile.
  const isConnected = state.status === 'ready' && state.instance?.instanceId === profileId;
  const config = isConnected ? (state.schema?.record ?? null) : null;

  const storageKey = externalProfileStorageKey(profileId);
  const { data: recent, isPending } = useQuery({
    queryKey: ['recent-entity', storageKey],
    queryFn: () => vandrelBridge().recentEntity.get(storageKey),
    ...ONCE_A_VISIT,
  });
  // Hooks have to run on every render, so the conditions go into the argument: the id is null
  // unless the preview is wanted, connected and has a recent entity.
  const lookup = useEntityLookup(isWanted && config && recent ? recent.entityId : null);

  // Must come first, because `recent` is also undefined while the query is pending. A read that
  // failed is no longer pending and ends as 'no-recent'.
  if (isPending) return { at: 'reading-recent' };
  if (!recent) return { at: 'no-recent' };
  if (!config) return { at: 'not-connected' };
  if (!isWanted) return { at: 'off' };
  return { at: 'looked-up', lookup, filled: lookup.entity && { entity: lookup.entity, config } };
}
