/*
 * Checks `nextAssemblyStep` as a function of the last time work was seen, the latest observation
 * and the current time, and then a whole `AssemblyMonitor` on fake timers. `watch` builds a
 * monitor whose engine is swapped through `connect`, and collects what it publishes and warns
 * about. Time moves only when a test advances it, so polls fall at exact moments.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { AssemblyIndicator } from '../../shared/assembly-indicator.ts';
import type { AssemblyStatus } from '../../shared/assembly-wait.ts';
import { AssemblyMonitor, nextAssemblyStep } from './assembly-monitor.ts';

const idle = { indicator: { phase: 'idle' }, lastInProgressAt: null, nextPollMs: 60_000 };
const busy = (estimatedTimeRemaining?: number | null) => ({ state: 'IN_PROGRESS', estimatedTimeRemaining });

// The current time is 100,000 in each case, which makes the second column an age. Work seen at
// 42,000 is 58 s old, so 2 s of the finalizing minute are left and the next look comes after 2,000
// ms instead of 5,000. Work seen at 40,000 is exactly a minute old and already counts as over.
it.each<[string, number | null, AssemblyStatus | null, object]>([
  [
    'assembles without an estimate',
    null,
    busy(0),
    { indicator: { phase: 'assembling', etaMinutes: null }, lastInProgressAt: 100_000, nextPollMs: 5_000 },
  ],
  [
    'assembles for two more minutes',
    40_000,
    busy(2),
    { indicator: { phase: 'assembling', etaMinutes: 2 }, lastInProgressAt: 100_000, nextPollMs: 5_000 },
  ],
  [
    'tells the last moment as a minute',
    40_000,
    busy(0.0000136),
    { indicator: { phase: 'assembling', etaMinutes: 1 }, lastInProgressAt: 100_000, nextPollMs: 5_000 },
  ],
  [
    'finalizes after a failed look',
    95_000,
    null,
    { indicator: { phase: 'finalizing' }, lastInProgressAt: 95_000, nextPollMs: 5_000 },
  ],
  [
    'looks again when finalizing ends',
    42_000,
    { state: 'READY' },
    { indicator: { phase: 'finalizing' }, lastInProgressAt: 42_000, nextPollMs: 2_000 },
  ],
  ['is idle a minute after the last work', 40_000, { state: 'READY' }, idle],
  ['is idle without any work', null, null, idle],
])('%s', (_case, lastInProgressAt, observation, step) => {
  expect(nextAssemblyStep(lastInProgressAt, observation, 100_000)).toEqual(step);
});

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

function watch() {
  const published: AssemblyIndicator[] = [];
  const warnings: string[] = [];
  const engines = new Map<string, () => Promise<AssemblyStatus>>();
  let connected: string | null = null;
  const monitor = new AssemblyMonitor({
    resolveTarget: () => (connected === null ? null : { key: connected, query: engines.get(connected)! }),
    publish: (indicator) => published.push(indicator),
    warn: (message) => warnings.push(message),
  });
  // Advancing by 0 ms lets the answer to the first query arrive before the test goes on.
  const connect = async (key: string | null, query: () => Promise<AssemblyStatus> = async () => busy(1)) => {
    if (key !== null) engines.set(key, query);
    connected = key;
    monitor.refresh();
    await vi.advanceTimersByTimeAsync(0);
  };
  return { monitor, published, warnings, connect };
}

it('publishes changes only, and drops the late answer of an engine that is gone', async () => {
  const { monitor, published, connect } = watch();
  let answerLate = (_status: AssemblyStatus) => {};
  await connect('a');
  await vi.advanceTimersByTimeAsync(10_000);
  await connect(
    'b',
    () =>
      new Promise((resolve) => {
        answerLate = resolve;
      }),
  );
  await connect('c', async () => ({ state: 'READY' }));
  answerLate(busy(9));
  await vi.advanceTimersByTimeAsync(10_000);
  // The estimate of one minute is published once, however often it was polled. The 9 minutes that
  // `b` reports after `c` took over don't show up.
  expect(published).toEqual([{ phase: 'assembling', etaMinutes: 1 }, { phase: 'idle' }]);
  monitor.stop();
  // After `stop`, a refresh must neither change the indicator nor leave a timer behind.
  await connect('a');
  expect(monitor.get()).toEqual({ phase: 'idle' });
  expect(vi.getTimerCount()).toBe(0);
});

it('logs one failure until the engine answers again', async () => {
  const { warnings, connect, monitor } = watch();
  const answers = [
    () => new Promise<never>(() => {}),
    async () => Promise.reject(new Error('down')),
    async () => busy(1),
    async () => Promise.reject(new Error('down')),
  ];
  await connect('a', () => answers.shift()!());
  // The parts follow the four answers: a timeout after 15 s, a failure a minute later that stays
  // silent, an answer after another minute, and 5 s later a failure that is logged again because
  // the engine had answered in between.
  await vi.advanceTimersByTimeAsync(15_000 + 60_000 + 60_000 + 5_000);
  expect(warnings).toEqual([
    '[assembly] status of a unavailable: no answer within 15 s',
    '[assembly] status of a unavailable: down',
  ]);
  monitor.stop();
});

it('finalizes for a minute, also when the clock is set back meanwhile', async () => {
  const { connect, monitor } = watch();
  const answers = [busy(1)];
  await connect('a', async () => answers.shift() ?? { state: 'READY' });
  // Sets the clock back an hour without touching the timers. Measured by that clock, the last work
  // would lie in the future and finalizing would last far longer than the minute advanced below.
  vi.setSystemTime(Date.now() - 3_600_000);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(monitor.get()).toEqual({ phase: 'idle' });
  monitor.stop();
});
