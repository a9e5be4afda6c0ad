import { pause } from './pause.ts';

export const ASSEMBLY_STATUS_QUERY_STRING =
  'query AssemblyStatus { metrics { assemblyStatus { state estimatedTimeRemaining } } }';

export interface AssemblyStatus {
  /** "READY" once the engine has worked through everything it was sent. */
  readonly state: string;
  /** In minutes. */
  readonly estimatedTimeRemaining?: number | null;
}

export interface AssemblyWaitOptions {
  readonly timeoutMs?: number;
  readonly minIntervalMs?: number;
  readonly onPoll?: (status: AssemblyStatus) => void;
}

const MAX_INTERVAL_MS = 2000;

/** Asks until the engine is ready, the more often the sooner it expects to be. */
export async function waitForAssembly(
  readStatus: () => Promise<AssemblyStatus | null | undefined>,
  { timeoutMs = 60_000, minIntervalMs = 250, onPoll }: AssemblyWaitOptions = {},
): Promise<void> {
  const start = performance.now();
  for (;;) {
    const status = await readStatus();
    if (!status) throw new Error('metrics.assemblyStatus query returned no data');
    onPoll?.(status);
    if (status.state === 'READY') return;
    if (performance.now() - start > timeoutMs) {
      throw new Error(`Vandrel did not settle within ${Math.round(timeoutMs / 1000)}s (still ${status.state})`);
    }
    const estimateMs = (status.estimatedTimeRemaining ?? 0) * 60_000;
    const pauseMs = Math.min(Math.max(estimateMs / 30, minIntervalMs), MAX_INTERVAL_MS);
    await pause(pauseMs);
  }
}
