/*
 * Polls the connected engine for its assembly status and publishes an indicator whenever that
 * changes. A refresh resolves the connection to a target; when its key differs from the last one,
 * the running loop is aborted, the indicator goes back to idle and a new loop starts. Each round
 * of a loop queries under a time limit, has a pure function turn the answer into indicator and
 * delay, publishes, then pauses. The abort signal ties this together: a loop whose signal is
 * aborted must not touch the shared indicator again.
 */
import { isDeepStrictEqual } from 'node:util';
import type { AssemblyIndicator } from '../../shared/assembly-indicator.ts';
import { ASSEMBLY_STATUS_QUERY_STRING, type AssemblyStatus } from '../../shared/assembly-wait.ts';
import { messageOf } from '../../shared/error-message.ts';
import { pause } from '../../shared/pause.ts';
import { broadcast } from '../broadcast.ts';
import { externalConnection } from '../external/external-connection.ts';
import { log } from '../logger.ts';
import { httpQueryCore } from '../vandrel/http-query.ts';
import { vandrelRuntime } from '../vandrel/runtime.ts';
import { getActiveConnection } from './connection.ts';

const IDLE_POLL_MS = 60_000;
const ACTIVE_POLL_MS = 5_000;
const FINALIZING_WINDOW_MS = 60_000;
const QUERY_TIMEOUT_MS = 15_000;

const IDLE_INDICATOR: AssemblyIndicator = { phase: 'idle' };

interface Step {
  indicator: AssemblyIndicator;
  lastInProgressAt: number | null;
  nextPollMs: number;
}

/** What a look at the engine means; one that failed tells nothing, and counts as "not assembling". */
export function nextAssemblyStep(
  lastInProgressAt: number | null,
  observation: AssemblyStatus | 'disk-full' | null,
  now: number,
): Step {
  if (observation === 'disk-full') {
    // A full disk counts as work in progress, so "finalizing" follows once the engine answers
    // normally again.
    return { indicator: { phase: 'disk-full' }, lastInProgressAt: now, nextPollMs: ACTIVE_POLL_MS };
  }
  if (observation?.state === 'IN_PROGRESS') {
    // Engines tell fractions, and people read whole minutes.
    const minutes = Math.ceil(observation.estimatedTimeRemaining ?? 0);
    // An estimate of 0.2 becomes 1 minute; a missing, zero or negative one becomes null.
    const etaMinutes = minutes > 0 ? minutes : null;
    return { indicator: { phase: 'assembling', etaMinutes }, lastInProgressAt: now, nextPollMs: ACTIVE_POLL_MS };
  }
  // With the last progress seen at 100,000 and now at 157,000, 3,000 ms are left: still
  // finalizing, with the next look after 3 s rather than 5, just as the window closes. From then
  // on it is idle, polled once a minute.
  const left = lastInProgressAt === null ? 0 : lastInProgressAt + FINALIZING_WINDOW_MS - now;
  return left > 0
    ? { indicator: { phase: 'finalizing' }, lastInProgressAt, nextPollMs: Math.min(ACTIVE_POLL_MS, left) }
    : { indicator: IDLE_INDICATOR, lastInProgressAt: null, nextPollMs: IDLE_POLL_MS };
}

interface Target {
  /** Another one means another engine: all that was known is void. */
  key: string;
  query(signal: AbortSignal): Promise<AssemblyStatus>;
}

interface MonitorOptions {
  resolveTarget(): Target | null;
  publish(indicator: AssemblyIndicator): void;
  warn(message: string): void;
}

/** Gives up, and aborts what it asked for, when the answer takes too long or nobody waits for it any more. */
async function withinTime<T>(ask: (signal: AbortSignal) => Promise<T>, watch: AbortSignal): Promise<T> {
  const tooLate = new AbortController();
  const error = new Error(`no answer within ${QUERY_TIMEOUT_MS / 1000} s`);
  const timer = setTimeout(() => tooLate.abort(error), QUERY_TIMEOUT_MS);
  const signal = AbortSignal.any([watch, tooLate.signal]);
  // The race is needed because a query may ignore its signal, as the external one below does. The
  // listener hears only later aborts, so `watch` must not be aborted yet on entry.
  const aborted = new Promise<never>((_, reject) => {
    signal.addEventListener('abort', () => reject(signal.reason));
  });
  return Promise.race([ask(signal), aborted]).finally(() => clearTimeout(timer));
}

/** Watches whether the connected engine assembles. It never throws, and logs one failure until the engine answers. */
export class AssemblyMonitor {
  readonly #options: MonitorOptions;
  #key: string | null = null;
  #indicator: AssemblyIndicator = IDLE_INDICATOR;
  /** Ends the looks at the engine before: its late answer is dropped. */
  #watch = new AbortController();
  #stopped = false;

  constructor(options: MonitorOptions) {
    this.#options = options;
  }

  get(): AssemblyIndicator {
    return this.#indicator;
  }

  /** To be called whenever something else may be connected. */
  refresh(): void {
    if (this.#stopped) return;
    const target = this.#readTarget();
    const key = target?.key ?? null;
    // A change event that leaves the key alone must not restart the loop, which would lose its
    // finalizing window.
    if (key === this.#key) return;
    this.#key = key;
    this.#watch.abort();
    this.#watch = new AbortController();
    this.#set(IDLE_INDICATOR);
    // Without a target nothing polls until the next refresh.
    if (target) void this.#follow(target, this.#watch.signal);
  }

  stop(): void {
    this.#stopped = true;
    this.#watch.abort();
  }

  #readTarget(): Target | null {
    try {
      return this.#options.resolveTarget();
    } catch (error) {
      this.#options.warn(`[assembly] could not read the connection: ${messageOf(error)}`);
      return null;
    }
  }

  /**
   * `query` is taken off its target and called alone, so it cannot rely on `this`.
   */
  async #follow({ key, query }: Target, signal: AbortSignal): Promise<void> {
    let lastInProgressAt: number | null = null;
    let isFailureLogged = false;
    while (!signal.aborted) {
      let observation: AssemblyStatus | 'disk-full' | null = null;
      try {
        observation = await withinTime(query, signal);
        isFailureLogged = false;
      } catch (error) {
        // An abort by refresh or stop also lands here, and is no failure of the engine.
        if (!isFailureLogged && !signal.aborted) {
          this.#options.warn(`[assembly] status of ${key} unavailable: ${messageOf(error)}`);
        }
        isFailureLogged = true;
        if (messageOf(error).includes('disk is full')) observation = 'disk-full';
      }
      // The query may have been aborted while it was awaited; going on would overwrite the
      // indicator of the newer target.
      if (signal.aborted) return;
      // A monotonic clock: setting the system time neither stretches nor cuts the window.
      const step = nextAssemblyStep(lastInProgressAt, observation, performance.now());
      lastInProgressAt = step.lastInProgressAt;
      this.#set(step.indicator);
      await pause(step.nextPollMs, signal);
    }
  }

  #set(indicator: AssemblyIndicator): void {
    // Steps build new objects, so identity would report a change at every poll.
    if (isDeepStrictEqual(indicator, this.#indicator)) return;
    // Stored before publishing, so that `get` is right even if publishing throws.
    this.#indicator = indicator;
    try {
      this.#options.publish(indicator);
    } catch (error) {
      this.#options.warn(`[assembly] could not publish the status: ${messageOf(error)}`);
    }
  }
}

interface StatusAnswer {
  metrics: { assemblyStatus: AssemblyStatus };
}

function resolveTarget(): Target | null {
  const connection = getActiveConnection();
  if (connection.kind === 'local' && connection.endpointUrl) {
    const { profile, endpointUrl } = connection;
    return {
      key: `local:${profile.id}:${endpointUrl}`,
      query: async (signal) => {
        const answer = await httpQueryCore<StatusAnswer>(endpointUrl, ASSEMBLY_STATUS_QUERY_STRING, {}, { signal });
        return answer.metrics.assemblyStatus;
      },
    };
  }
  if (connection.kind === 'external' && connection.ready && connection.instance) {
    const { instanceId, apiUrl } = connection.instance;
    return { key: `external:${instanceId}:${apiUrl}`, query: () => externalConnection.assemblyStatus() };
  }
  return null;
}

const monitor = new AssemblyMonitor({
  resolveTarget,
  publish: (indicator) => broadcast('assembly.onChanged', indicator),
  warn: (message) => log.warn(message),
});

/** Called once, at the start of the program. */
export function startAssemblyMonitor(): void {
  const refresh = () => monitor.refresh();
  vandrelRuntime.on('change', refresh);
  externalConnection.onStateChange(refresh);
  // The listeners only tell of changes; this picks up what is connected already.
  refresh();
}

export const stopAssemblyMonitor = (): void => monitor.stop();
export const getAssemblyIndicator = (): AssemblyIndicator => monitor.get();
