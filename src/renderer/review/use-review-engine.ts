/*
 * Derives the review engine from the active connection, or null while reviewing isn't possible.
 * The hook first reduces the connection to a few plain values, each null, undefined or false where
 * its kind of connection lacks it. The memo then builds from these alone, so a new connection
 * object with the same values keeps the same engine.
 */
import { useMemo } from 'react';
import { useActiveConnection, useConnectionStorageKey } from '../connection/active-connection.ts';
import { useExternalConnection } from '../connection/ExternalConnectionProvider.tsx';
import { localEngineAt } from '../connection/local-engine.ts';
import { canReview } from './availability.ts';
import { createExternalReviewEngine, createLocalReviewEngine, type ReviewEngine } from './engine.ts';

/** The review queue of what is connected; null while that can't be reviewed. */
export function useReviewEngine(): ReviewEngine | null {
  const connection = useActiveConnection();
  const storageKey = useConnectionStorageKey();
  const { rules } = useExternalConnection().state;
  const isAvailable = canReview(connection);
  const config = connection.kind === 'none' ? null : connection.config;
  const useCaseId = connection.kind === 'local' ? connection.profile.useCaseId : null;
  const endpointUrl = connection.kind === 'local' ? connection.endpointUrl : null;
  const instanceId = connection.kind === 'external' ? connection.instance?.instanceId : undefined;
  // Stays false until the schema is known; once it reports the capability, a new engine is made.
  const manualJoin = connection.kind === 'external' && connection.schema?.capabilities.reviewManualJoin === true;

  // Jobs hold on to their engine: only what it is made of makes another one.
  return useMemo(() => {
    if (!isAvailable || !config || !storageKey) return null;
    // Only an external connection sets this id, so it alone decides between the two kinds; a local
    // one goes on to need its use case and endpoint.
    if (instanceId) return createExternalReviewEngine(instanceId, config, rules, manualJoin);
    if (!useCaseId || !endpointUrl) return null;
    return createLocalReviewEngine(localEngineAt(endpointUrl), storageKey, useCaseId, config);
  }, [config, storageKey, isAvailable, instanceId, useCaseId, endpointUrl, rules, manualJoin]);
}
