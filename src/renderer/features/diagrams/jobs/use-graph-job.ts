import { useEffect, useState } from 'react';
import type { GraphJobInput, GraphJobResult, GraphJobs } from './graph-jobs.ts';

/** A thread for each job: whoever doesn't wait any more ends it, however much there was left to do. */
function runGraphJob<Name extends keyof GraphJobs>(
  name: Name,
  input: GraphJobInput<Name>,
  signal: AbortSignal,
): Promise<GraphJobResult<Name>> {
  const worker = new Worker(new URL('./graph-worker.ts', import.meta.url), { type: 'module' });
  signal.addEventListener('abort', () => worker.terminate());
  return new Promise<GraphJobResult<Name>>((resolve, reject) => {
    worker.addEventListener('message', ({ data }) => resolve(data));
    worker.addEventListener('error', ({ message }) => {
      reject(
        new Error(message ? `Working out the diagram failed: ${message}` : 'What works out diagrams did not load.'),
      );
    });
    worker.postMessage({ name, input });
  }).finally(() => worker.terminate());
}

/** What a view asks for: the job's input, and beside it whatever the view needs to draw the result. */
export interface GraphRequest<Name extends keyof GraphJobs> {
  input: GraphJobInput<Name>;
}

/**
 * Works it out beside the page. Gives the last result with its request, which is an older one until the new one's is
 * there. The same object asks for the same thing.
 */
export function useGraphJob<Name extends keyof GraphJobs, Request extends GraphRequest<Name>>(
  name: Name,
  request: Request | null,
): { request: Request; result: GraphJobResult<Name> } | null {
  const [finished, setFinished] = useState<{ request: Request; result: GraphJobResult<Name> } | null>(null);
  const [failure, setFailure] = useState<{ request: Request; error: unknown } | null>(null);
  useEffect(() => {
    if (!request) return;
    const asked = new AbortController();
    runGraphJob(name, request.input, asked.signal).then(
      (result) => setFinished({ request, result }),
      (error: unknown) => setFailure({ request, error }),
    );
    return () => asked.abort();
  }, [name, request]);
  if (failure && failure.request === request) throw failure.error;
  return finished;
}
