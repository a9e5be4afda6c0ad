/*
 * Checks that a refused listing of claimed cases surfaces as an error, unless the signal was
 * aborted by then.
 */
import { expect, it } from 'vitest';
import type { ReviewEngine } from './engine.ts';
import { releaseUnrecordedClaims } from './releases.ts';

it.each([
  ['fails while its profile is active', false],
  ['ends quietly once its profile has been left', true],
])('a look for claims without a record that the engine refuses %s', async (_case, isLeft) => {
  const pass = new AbortController();
  const listCases = async () => {
    if (isLeft) pass.abort();
    throw new Error('the engine is closing');
  };
  // Must be "local": for other kinds the function returns before it lists anything, and neither
  // case would be tested.
  const engine = { kind: 'local', listCases } as unknown as ReviewEngine;
  const looked = releaseUnrecordedClaims(engine, { kind: 'HUMAN', id: 'ada', name: 'Ada' }, pass.signal);
  if (isLeft) await looked;
  else await expect(looked).rejects.toThrow('the engine is closing');
});
