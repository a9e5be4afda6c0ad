import { MessageChannel } from 'node:worker_threads';
import { expect, it, onTestFinished } from 'vitest';
import { personRules, TestEngine } from '../resolution/test-engine.ts';
import { answerCalls, engineClient } from './engine-calls.ts';

it('refuses what still arrives while the engine closes', async () => {
  const test = await TestEngine.start(await personRules());
  onTestFinished(() => test.remove());
  const { port1, port2 } = new MessageChannel();
  onTestFinished(() => port1.close());
  const client = engineClient(port1);
  const refuseCalls = answerCalls(test.engine, port2);
  expect(await client.call('entity', 'unknown')).toBeNull();

  refuseCalls();
  await test.engine.close();
  client.subscribe(() => {});
  await expect(client.call('entityByRecord', 'a')).rejects.toThrow('the engine is closing');
});
