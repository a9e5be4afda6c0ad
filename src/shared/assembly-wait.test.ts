/*
 * Checks the status query against the engine's own schema, and the polling loop under fake timers.
 * The helper plays back scripted statuses and notes when each was asked for. Each timed test
 * starts the wait first, then runs the timers, and only then looks at the outcome.
 */
import { parse, validate } from 'graphql';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { schemaOf } from '../../engine/src/server/schema.ts';
import { ASSEMBLY_STATUS_QUERY_STRING, type AssemblyStatus, waitForAssembly } from './assembly-wait.ts';

it('asks what the engine answers', () => {
  expect(validate(schemaOf('person'), parse(ASSEMBLY_STATUS_QUERY_STRING))).toEqual([]);
});

describe('waitForAssembly', () => {
  beforeEach(() => vi.useFakeTimers());
  afterEach(() => vi.useRealTimers());

  /** Answers the statuses one after the other, the last one for ever, and notes when it was asked. */
  function engine(...statuses: (AssemblyStatus | undefined)[]) {
    const start = performance.now();
    const askedAt: number[] = [];
    const readStatus = async () => {
      askedAt.push(performance.now() - start);
      // The last status is never shifted out, so a single one keeps being answered until the
      // timeout.
      return statuses.length > 1 ? statuses.shift() : statuses[0];
    };
    return { askedAt, readStatus };
  }
  const working = (estimatedTimeRemaining?: number | null) => ({ state: 'IN_PROGRESS', estimatedTimeRemaining });

  it('asks the more often the sooner the engine expects to be ready', async () => {
    const { askedAt, readStatus } = engine(working(3), working(0.5), working(null), working(), { state: 'READY' });
    const polled: (number | null | undefined)[] = [];
    const wait = waitForAssembly(readStatus, { onPoll: (status) => polled.push(status.estimatedTimeRemaining) });
    await vi.runAllTimersAsync();
    await wait;
    // A pause is a thirtieth of the estimate, held between 250 and 2000 ms: 3 minutes give 6000,
    // cut to 2000; half a minute gives 1000; null and a missing estimate count as 0 and are raised
    // to 250.
    expect(askedAt).toEqual([0, 2000, 3000, 3250, 3500]);
    expect(polled).toEqual([3, 0.5, null, undefined, undefined]);
  });

  it.each([
    ['the engine never settles', [working(1)], 'Vandrel did not settle within 5s (still IN_PROGRESS)'],
    ['there is no status', [undefined], 'metrics.assemblyStatus query returned no data'],
  ])('fails when %s', async (_case, statuses, message) => {
    // The expectation is attached before the timers run, or the rejection would arrive with nobody
    // handling it.
    const wait = expect(waitForAssembly(engine(...statuses).readStatus, { timeoutMs: 5000 })).rejects.toThrow(message);
    await vi.runAllTimersAsync();
    await wait;
  });

  // Readiness is checked before the time limit, so an answer after 9 s still counts although the
  // limit is 5 s.
  it('takes a late answer that is ready', async () => {
    const late = async () => {
      await new Promise((resolve) => setTimeout(resolve, 9000));
      return { state: 'READY' };
    };
    const wait = waitForAssembly(late, { timeoutMs: 5000 });
    await vi.runAllTimersAsync();
    await expect(wait).resolves.toBeUndefined();
  });
});
