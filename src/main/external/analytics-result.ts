import { requestStream } from '../internet/request.ts';

// Apart from the queries: any thread may read a result, but only the main process asks in the name of the account.

export class AthenaError extends Error {
  override readonly name = 'AthenaError';
  /** "aborted": whoever asked has given up. */
  readonly code: 'aborted' | 'sql-failed' | 'unsupported' | 'not-ready';

  constructor(code: AthenaError['code'], options?: ErrorOptions) {
    super(code, options);
    this.code = code;
  }
}

/** Gives the file's bytes as they come. It tells nobody who asks: the store refuses whoever says more than the address. */
export async function openAthenaResult(downloadURL: string, signal?: AbortSignal): Promise<ReadableStream<Uint8Array>> {
  try {
    const { ok, body } = await requestStream(downloadURL, { ...(signal && { signal }) });
    if (ok && body) return body;
    await body?.cancel();
  } catch (cause) {
    throw new AthenaError(signal?.aborted ? 'aborted' : 'sql-failed', { cause });
  }
  throw new AthenaError('sql-failed');
}
