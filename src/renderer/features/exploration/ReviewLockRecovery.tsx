import { useEffect, useEffectEvent, useRef } from 'react';
import { releaseLeftLocks, releaseUnrecordedClaims, unreturnedClaims } from '../../lib/review-session.ts';
import { useReviewEngine } from '../../lib/use-review-engine.ts';
import { useReviewActor } from './review-actor.ts';

/**
 * Releases the cases that were still claimed when the program ended, once for each connection: after that the locks
 * belong to whoever reviews now, except when a review ended together with its engine.
 */
export function ReviewLockRecovery(): null {
  const engine = useReviewEngine();
  const key = engine?.storageKey;
  const lastKey = useRef<string>(undefined);

  const release = useEffectEvent(async (signal: AbortSignal) => {
    if (engine) await releaseLeftLocks(engine, signal);
  });
  useEffect(() => {
    if (!key || (!unreturnedClaims.delete(key) && key === lastKey.current)) return;
    lastKey.current = key;
    const pass = new AbortController();
    let isDone = false;
    release(pass.signal)
      .catch((error) => console.error('[review] could not read the locks that were left:', error))
      .finally(() => {
        isDone = true;
      });
    return () => {
      pass.abort();
      if (!isDone) lastKey.current = undefined; // what is left waits for the connection to come back
    };
  }, [key]);

  const actor = useReviewActor();
  useEffect(() => {
    if (!engine || !actor) return;
    const pass = new AbortController();
    releaseUnrecordedClaims(engine, actor, pass.signal).catch((error) => {
      console.error('[review] could not release the claims without a record:', error);
    });
    return () => pass.abort();
  }, [engine, actor]);
  return null;
}
