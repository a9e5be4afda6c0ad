/*
 * Checks the engine for an external instance against a stubbed bridge on `window`, with no real
 * main process behind it. The stub answers by operation name and throws for the ones it doesn't
 * know.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { getUseCaseConfig } from '../../shared/use-cases.ts';
import { createExternalReviewEngine } from './engine.ts';

afterEach(() => vi.unstubAllGlobals());

it('reaches the queue of an external instance through the main process', async () => {
  // `cases` answers with an empty object, which `listCases` has to turn into null.
  const answers: { [op: string]: unknown } = { create: { createReviewCase: { created: true } }, cases: {} };
  const review = vi.fn(async ({ op }: { op: string }) => {
    if (op in answers) return answers[op];
    throw new Error("Error invoking remote method 'external.review': Error: vandrel.locked: Ida reviews it");
  });
  vi.stubGlobal('window', { vandrel: { external: { review } } });
  const rules = [{ id: 'R1', description: 'Same name' }, { id: 'R2' }, { id: 'MANUAL', description: 'By hand' }];
  const engine = createExternalReviewEngine('north', getUseCaseConfig('person'), rules, false);

  // An instance that can't review two entities together knows no second one.
  expect(await engine.createCase('e1', '')).toEqual({ created: true });
  expect(review).toHaveBeenCalledWith({ instanceId: 'north', op: 'create', input: { entityID: 'e1' } });
  expect(await engine.listCases({})).toBeNull();
  // The anchored pattern makes sure that both prefixes put before the message are gone.
  await expect(engine.releaseCase({ id: 'c1' })).rejects.toThrow(/^vandrel\.locked: Ida reviews it$/);
  const descriptions = await engine.ruleDescriptions();
  // R2 has no description and is left out, while STATIC is there without being passed in.
  expect([...descriptions.keys()].sort()).toEqual(['MANUAL', 'R1', 'STATIC']);
  expect(descriptions.get('MANUAL')).toBe('By hand');
});
