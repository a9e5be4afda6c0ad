import { useEffect, useState } from 'react';

/** Work that takes seconds for an entity of thousands of records. */
export type GraphJob<Input, Result> = (input: Input, signal: AbortSignal) => Promise<Result>;

/**
 * Has a thread do it, which answers one message with the result of `Work`. Each time another one: whoever doesn't wait any
 * more ends it, however much there was left to do.
 */
export function graphJob<Work extends (input: never) => unknown>(
  startThread: () => Worker,
): GraphJob<Parameters<Work>[0], ReturnType<Work>> {
  return (input, signal) => {
    const thread = startThread();
    signal.addEventListener('abort', () => thread.terminate());
    return new Promise<ReturnType<Work>>((resolve, reject) => {
      thread.addEventListener('message', ({ data }) => resolve(data));
      thread.addEventListener('error', ({ message }) => {
        reject(
          new Error(message ? `Working out the diagram failed: ${message}` : 'What works out diagrams did not load.'),
        );
      });
      thread.postMessage(input);
    }).finally(() => thread.terminate());
  };
}

/** What a view asks for: the job's input, and beside it whatever the view needs to draw the result. */
export interface GraphRequest<Input> {
  input: Input;
}

/**
 * Gives the last result with its request, which is an older one until the new one's is there. The same object asks for the
 * same thing.
 */
export function useGraphJob<Input, Result, Request extends GraphRequest<Input>>(
  job: GraphJob<Input, Result>,
  request: Request | null,
): { request: Request; result: Result } | null {
  const [finished, setFinished] = useState<{ request: Request; result: Result } | null>(null);
  const [failure, setFailure] = useState<{ request: Request; error: unknown } | null>(null);
  useEffect(() => {
    if (!request) return;
    const asked = new AbortController();
    job(request.input, asked.signal).then(
      (result) => setFinished({ request, result }),
      (error: unknown) => setFailure({ request, error }),
    );
    return () => asked.abort();
  }, [job, request]);
  if (failure && failure.request === request) throw failure.error;
  return finished;
}
