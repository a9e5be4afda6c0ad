import { afterEach, expect, it, vi } from 'vitest';
import { getUseCaseConfig } from '../../shared/use-cases.ts';
import { createExternalReviewEngine, reviewErrorMessage } from './engine.ts';

afterEach(() => vi.unstubAllGlobals());

it('reaches the queue of an external instance through the main process', async () => {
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
  expect(review).toHaveBeenCalledWith({ op: 'create', input: { entityID: 'e1' } });
  expect(await engine.listCases({})).toBeNull();
  await expect(engine.releaseCase({ id: 'c1' })).rejects.toThrow(/^vandrel\.locked: Ida reviews it$/);
  const descriptions = await engine.ruleDescriptions();
  expect([...descriptions.keys()].sort()).toEqual(['MANUAL', 'R1', 'STATIC']);
  expect(descriptions.get('MANUAL')).toBe('By hand');
});

it.each([
  ['vandrel.entity_busy: the entity is being reviewed', 'the entity is being reviewed'],
  ['input.verdicts[0].b: the record "x" isn\'t part of this review', 'the record "x" isn\'t part of this review'],
  ['input: nothing', 'nothing'],
  ['inputs are closed: try later', 'inputs are closed: try later'],
])('says "%s" without what is for programs', (message, expected) => {
  expect(reviewErrorMessage(new Error(message))).toBe(expected);
});
