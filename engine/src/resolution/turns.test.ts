import { expect, it } from 'vitest';
import { person, personRules, stopClock, TestEngine } from './test-engine.ts';

it.each([
  ['at length for somebody who waits for it', true],
  ['little in each turn otherwise', false],
])('links %s, while others never stop calling', async (_how, isAwaited) => {
  const test = await TestEngine.start(await personRules(), { isCalled: () => true });
  stopClock();
  const records = Array.from({ length: 300 }, (_, at) => person(`r${at}`, { email: `mail${at}@example.com` }));
  await Promise.all(records.map((record) => test.submit([record])));
  if (isAwaited) void test.submitWithPreview([person('a')], true);
  let turns = 0;
  for (; !test.find('r299'); turns++) await new Promise(setImmediate);
  if (isAwaited) expect(turns).toBeLessThan(100);
  else expect(turns).toBeGreaterThan(100);
  await test.remove();
});

it('links also while requests fill every turn', async () => {
  const test = await TestEngine.start(await personRules(), { isCalled: () => true });
  await test.submit(Array.from({ length: 300 }, (_, at) => person(`r${at}`)));
  while (!test.find('r299')) await test.engine.acknowledgeEntityStreamEvents([]);
  await test.remove();
});
