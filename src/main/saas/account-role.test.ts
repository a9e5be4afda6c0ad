import { afterAll, expect, it } from 'vitest';
import { startAccountService } from '../../../test/account-service/account-service.ts';
import { signInTo } from '../../../test/account-service/main-process.ts';
import { freePort } from '../../../test/free-port.ts';

const service = await startAccountService({ redirectPorts: [await freePort()] });
afterAll(() => service.close());
const { getAuthState, restoreSession, signInAs } = await signInTo(service);
const { followAccountRole } = await import('./account-role.ts');
followAccountRole({ retryMs: 200 });

const role = () => getAuthState().account?.role;
const asked = () => service.requests.filter(({ path }) => path === '/graphql').length;

it('learns after each sign-in what the account may do, and keeps asking while nobody answers', async () => {
  service.answerNext('/graphql', { status: 503 });
  await signInAs('u-ida');
  await expect.poll(role).toBe('ADMIN');
  expect(asked()).toBe(2);

  const answer = Promise.withResolvers<void>();
  service.answerNext('/graphql', { status: 503 });
  service.answerNext('/graphql', answer.promise);
  await signInAs('u-ida');
  await expect.poll(asked).toBe(4);
  expect(role()).toBe('ADMIN');
  answer.resolve();

  await signInAs('u-tomas');
  await expect.poll(asked).toBe(5);
  expect(role()).toBeUndefined();

  await signInAs('u-ida');
  await expect.poll(role).toBe('ADMIN');
  delete service.state.people[0]?.isPlatformAdmin;
  await signInAs('u-ida');
  await expect.poll(role).toBeUndefined();
});

it('learns it also for an account whose address has changed', async () => {
  const changing = service.state.people.find(({ id }) => id === 'u-lena')!;
  changing.isPlatformAdmin = true;
  await signInAs('u-lena');
  await expect.poll(role).toBe('ADMIN');
  changing.email = 'lena.berg@fjordmark.example';
  restoreSession();
  await expect.poll(() => getAuthState().account).toMatchObject({ email: changing.email, role: 'ADMIN' });
});
