import { setTimeout as wait } from 'node:timers/promises';
import { buildMode } from '../build-mode.ts';

/** Any engine answers this at once, also while it still loads its records. */
const INTROSPECTION = JSON.stringify({ query: '{ __typename }' });

/** Tests start many engines at once, on a machine that is busy with all of them. */
const PATIENCE_MS = buildMode === 'production' ? 10_000 : 60_000;

interface ReadinessOptions {
  /** Between two attempts, and what each of them may take. */
  intervalMs?: number;
  timeoutMs?: number;
  signal?: AbortSignal;
}

async function answers(url: string, signal: AbortSignal): Promise<boolean> {
  try {
    const response = await fetch(url, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: INTROSPECTION,
      signal,
    });
    await response.body?.cancel();
    return response.ok;
  } catch {
    return false;
  }
}

/** Returns once the engine answers. */
export async function waitUntilReady(
  url: string,
  { intervalMs = 250, timeoutMs = PATIENCE_MS, signal = new AbortController().signal }: ReadinessOptions = {},
): Promise<void> {
  const deadline = performance.now() + timeoutMs;
  while (!(await answers(url, AbortSignal.any([signal, AbortSignal.timeout(intervalMs)])))) {
    signal.throwIfAborted();
    if (performance.now() >= deadline) throw new Error(`Vandrel did not become ready within ${timeoutMs} ms`);
    await wait(intervalMs, undefined, { signal });
  }
}
