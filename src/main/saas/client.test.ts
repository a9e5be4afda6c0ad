import { afterAll, expect, it } from 'vitest';
import { startAccountService } from '../../../test/account-service/account-service.ts';
import { signInTo } from '../../../test/account-service/main-process.ts';

const service = await startAccountService({ redirectPorts: [27161] });
afterAll(() => service.close());
const { getAuthState, signInAs } = await signInTo(service);
const { listInstances } = await import('./instances.ts');

it('renews a token that is refused before its time, and signs out when the session was ended elsewhere', async () => {
  await signInAs('u-priya');
  const forget = (kind: string) => {
    for (const key of Object.keys(service.signIns)) if (key.startsWith(kind)) delete service.signIns[key];
  };
  forget('AccessToken');
  await expect(listInstances()).rejects.toMatchObject({ status: 401 });
  expect(await listInstances()).toHaveLength(3);

  forget('');
  await expect(listInstances()).rejects.toMatchObject({ status: 401 });
  expect(await listInstances()).toEqual([]);
  expect(getAuthState().status).toBe('signed-out');
});
