import { useEffect, useEffectEvent, useRef } from 'react';
import { useReviewActor } from '../../review/actor.ts';
import { releaseLeftLocks, releaseUnrecordedClaims, returnClaims } from '../../review/releases.ts';
import { useReviewEngine } from '../../review/use-review-engine.ts';

const TRY_AGAIN_MS = 20_000;

/**
 * Releases the cases that were still claimed when the program ended, once for each connection: after that the locks
 * belong to whoever reviews now, except for those that the engine didn't take back.
 */
export function ReviewLockRecovery(): null {
  const engine = useReviewEngine();
  const key = engine?.storageKey;
  const lastKey = useRef<string>(undefined);

  const release = useEffectEvent(async (signal: AbortSignal) => {
    if (engine) await releaseLeftLocks(engine, signal);
  });
  useEffect(() => {
    if (!key || key === lastKey.current) return;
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
    let isLeft = true;
    const tryToRelease = async () => {
      await returnClaims(engine);
      try {
        if (isLeft) await releaseUnrecordedClaims(engine, actor, pass.signal);
        isLeft = false;
      } catch (error) {
        console.error('[review] could not release the claims without a record:', error);
      }
    };
    void tryToRelease();
    const timer = setInterval(() => void tryToRelease(), TRY_AGAIN_MS);
    return () => {
      pass.abort();
      clearInterval(timer);
    };
  }, [engine, actor]);
  return null;
}
