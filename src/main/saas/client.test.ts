import { afterAll, expect, it } from 'vitest';
import { startAccountService } from '../../../test/account-service/account-service.ts';
import { signInTo } from '../../../test/account-service/main-process.ts';
import { freePort } from '../../../test/free-port.ts';

const service = await startAccountService({ redirectPorts: [await freePort()] });
afterAll(() => service.close());
const { getAuthState, signInAs, signOut } = await signInTo(service);
const { listInstances } = await import('./instances.ts');
const { updateMember } = await import('./organizations.ts');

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

it('does not go on with a change in the name of somebody who has signed in meanwhile', async () => {
  await signInAs('u-tomas');
  const answer = Promise.withResolvers<void>();
  service.answerNext('/graphql', answer.promise);
  service.answerNext('/oauth2/revoke', { status: 503 }); // the token outlives the session
  const changes = { role: 'ANALYST', assign: ['partners'], instanceRoles: [], revoke: [] };
  const stopped = expect(updateMember('o-nordhaf', 'u-bram', changes)).rejects.toThrow('the account has changed');
  await expect.poll(() => service.requests.at(-1)?.body).toContain('AmbletSetMemberRole');
  await signOut();
  await signInAs('u-ida');
  answer.resolve();
  await stopped;
  const { organizations, instances } = service.state;
  expect(organizations.flatMap(({ members }) => members)).toContainEqual(
    expect.objectContaining({ personId: 'u-bram', role: 'ANALYST' }),
  );
  expect(instances.find(({ id }) => id === 'partners')?.access).not.toHaveProperty('u-bram');
});
