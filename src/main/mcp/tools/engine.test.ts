/*
 * Checks through an agent session how the activation of a cloud profile ends when it can't
 * succeed. An instance that isn't deployed is refused before any connection is tried, while a
 * deployed one that can't be reached is answered as a failed state.
 */
import { afterAll, expect, it } from 'vitest';
import { startAccountService } from '../../../../test/account-service/account-service.ts';
import { signInTo } from '../../../../test/account-service/main-process.ts';
import { freePort } from '../../../../test/free-port.ts';

const service = await startAccountService({ redirectPorts: [await freePort()] });
afterAll(() => service.close());
const { signInAs } = await signInTo(service);
/**
 * Loaded dynamically, because static imports would be evaluated before the account service is up
 * and `signInTo` has run.
 */
const { Agent, startAgentServer } = await import('../../../../test/agent.ts');
const { externalConnection } = await import('../../external/external-connection.ts');

it('connects to no cloud instance before it is deployed, and tells why one fails', async () => {
  await signInAs('u-priya');
  const instance = service.state.instances.find(({ id }) => id === 'partners')!;
  const agent = await Agent.connect(await startAgentServer());
  const activate = () => agent.json('vandrel_amblet_activate_profile', { id: 'partners' });

  instance.state = 'IN_PROGRESS';
  await expect(activate()).rejects.toThrow('is still being provisioned (state: IN_PROGRESS)');
  // Still idle: the refusal came before the connection was touched.
  expect(externalConnection.getState()).toEqual({ status: 'idle' });

  // Nothing is expected to listen on port 1 of this machine, so the attempt fails without leaving
  // it.
  Object.assign(instance, { state: 'READY', apiUrl: 'http://127.0.0.1:1/graphql' });
  expect(await activate()).toMatchObject({
    profileId: 'partners',
    tags: ['managed', 'external'],
    status: 'failed',
    error: { message: 'unreachable' },
  });
  await agent.endSession();
});
