import { useCallback } from 'react';
import { tellEngineJob } from '../lib/unsaved-changes.ts';
import { type BulkEngine, openBulkEngine } from './bulk-engine.ts';
import { useVandrel } from './VandrelStoreProvider.tsx';

/** Nothing can answer there: without an engine a job fails at its first request. */
const NOWHERE = 'http://localhost:0/graphql';

export type BulkWork = <Result>(job: (engine: BulkEngine) => Promise<Result>) => Promise<Result>;

/** Runs a long job on the local engine. Open views follow its events once they pause. */
export function useBulkWork(): BulkWork {
  const { runtimeState } = useVandrel();
  const endpointUrl = runtimeState.status === 'ready' ? runtimeState.endpointUrl : NOWHERE;
  return useCallback(
    async (job) => {
      const engine = openBulkEngine(endpointUrl);
      const tellEnd = tellEngineJob();
      try {
        return await job(engine);
      } finally {
        tellEnd();
        engine.close();
      }
    },
    [endpointUrl],
  );
}
