/*
 * Takes the session through sign-in, renewal, restart and sign-out against an account service that
 * runs locally, with a keyring the tests can lock. The program, the service and the session file
 * are shared by all tests, so each begins by signing out. Several tests hold back or replace the
 * service's next answer to the token endpoint, to catch the session in the middle of a step. The
 * file on disk is looked at as well as the state, because it decides what a restart brings back.
 */
import { existsSync, readFileSync, rmSync } from 'node:fs';
import { createServer } from 'node:net';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, it } from 'vitest';
import { startAccountService } from '../../../test/account-service/account-service.ts';
import { choosePerson } from '../../../test/account-service/choose-person.ts';
import { signInTo } from '../../../test/account-service/main-process.ts';
import { freePort } from '../../../test/free-port.ts';
import { hasIpv6 } from '../../../test/has-ipv6.ts';
import { appDataDir } from '../app-data-dir.ts';
import { persistence } from '../persistence/index.ts';
import { finishTasks } from '../quit.ts';

// Each call needs a new access token: those of a minute count as old at once.
const redirectPorts = [await freePort(), await freePort()];
const service = await startAccountService({ redirectPorts, tokenSeconds: 60 });
afterAll(() => service.close());
const program = await signInTo(service);
const { cancelSignIn, getAccessToken, getAuthState, restoreSession, signIn, signOut } = program;
const { focus, keyring, openedPage, pages, signInAs } = program;

const sessionFile = join(appDataDir, 'auth-session.enc');
const IDA = { name: 'Ida Hallgren', email: 'ida@amblet.example' };
const TOMAS = { name: 'Tomas Ekdahlen', email: 'tomas@nordhaf.example' };

/** The service's answer, with these claims in the id token. */
function tokensOf(claims: object): string {
  // Has no expiry and no refresh token unless the caller adds them. An exp of 1 is one second into
  // 1970, so long over.
  const { VANDREL_SIGN_IN_POOL: pool, VANDREL_SIGN_IN_CLIENT_ID: aud } = service.env;
  const all = { iss: `https://cognito-idp.eu-west-1.amazonaws.com/${pool}`, aud, email: IDA.email, ...claims };
  const idToken = `head.${Buffer.from(JSON.stringify(all)).toString('base64url')}.signature`;
  return JSON.stringify({ access_token: 'access', id_token: idToken });
}

/**
 * Counts from the last time the list was emptied. The exchange of a code at sign-in doesn't match,
 * which is why one renewal after a sign-in gives 1.
 */
const refreshes = () => service.requests.filter(({ body }) => body.includes('"refresh_token"')).length;
const validRefreshTokens = () => Object.keys(service.signIns).filter((key) => key.startsWith('RefreshToken:')).length;

beforeEach(async () => {
  // A test may have left the keyring locked. The requests are cleared after the sign-out, so that
  // those it makes aren't counted in the test.
  keyring.isOpen = true;
  await signOut();
  service.requests.length = 0;
});

it('signs in through the browser, and still is after a restart', async () => {
  const { state, browser } = await signInAs('u-ida');
  expect(state).toEqual({ account: IDA, status: 'signed-in', available: true });
  expect(browser).toEqual([200, 'Signed In']);
  expect(focus).toHaveBeenCalled();

  // Stands for a restart within the same process: the session is taken up again from what was
  // stored.
  restoreSession();
  expect(getAuthState()).toMatchObject({ account: IDA, status: 'signed-in' });
  // The path is given as a list, so that a dot in the token isn't read as a step into a nested
  // property.
  expect(service.signIns).toHaveProperty([`AccessToken:${await getAccessToken()}`]);
});

it('says in the browser and in the program when somebody declines, and signs in at the next try', async () => {
  const { state, browser } = await signInAs('decline');
  expect(state).toMatchObject({ account: null, status: 'signed-out', error: { code: 'denied' } });
  expect(browser).toEqual([400, 'Sign-In Not Completed']);
  expect((await signInAs('u-ida')).state).toEqual({ account: IDA, status: 'signed-in', available: true });
});

it.each([
  ['cancelled', cancelSignIn],
  ['signed out', signOut],
])('gives up what the exchange of the code brings after it was %s', async (_case, end) => {
  // The answer with the tokens is held back until release. The poll below makes sure that the
  // exchange is under way, so the end falls between the code and its tokens.
  const release = Promise.withResolvers<void>();
  service.answerNext('/oauth2/token', release.promise);
  const signingIn = signIn();
  const browser = choosePerson(await openedPage(), 'u-ida');
  await expect.poll(() => service.requests.at(-1)?.path).toBe('/oauth2/token');

  expect(await end()).toEqual({ account: null, status: 'signed-out', available: true });
  expect((await browser).status).toBe(400);
  expect((await signingIn).status).toBe('signed-out');
  // Now the tokens arrive for a sign-in that is over. They have to be revoked, leaving no valid
  // refresh token at the service and no file here.
  release.resolve();
  await expect.poll(() => service.requests.at(-1)?.path).toBe('/oauth2/revoke');
  await expect.poll(validRefreshTokens).toBe(0);
  expect(getAuthState().account).toBeNull();
  expect(existsSync(sessionFile)).toBe(false);
});

// The renewal in between must not reset the status to signed-in, or the second click would open
// another page. Cancelling brings back the account from before, and the port is let go, so the
// page that was left open can't reach anybody.
it('opens one page for two clicks, also when an access token is renewed between them', async () => {
  await signInAs('u-ida');
  const signingIn = signIn();
  const page = await openedPage();
  await getAccessToken();
  expect(await signIn()).toMatchObject({ account: IDA, status: 'signing-in' });
  expect(pages).toEqual([]);
  expect(cancelSignIn()).toMatchObject({ account: IDA, status: 'signed-in' });
  await signingIn;
  await expect(choosePerson(page, 'u-tomas')).rejects.toThrow('fetch failed');
});

it('says that the clock is wrong when what it has just got is over already', async () => {
  const tokens = { ...JSON.parse(tokensOf({ exp: 1 })), refresh_token: 'refresh' };
  // The claims are otherwise good, so the expiry alone turns the sign-in down, with the code that
  // blames the clock.
  service.answerNext('/oauth2/token', { status: 200, body: JSON.stringify(tokens) });
  expect((await signInAs('u-ida')).state).toMatchObject({ status: 'signed-out', error: { code: 'clock' } });
});

// All ten calls start before the first renewal can finish, and have to share it: one request, one
// token.
it('renews an access token once for ten calls', async () => {
  await signInAs('u-ida');
  const tokens = await Promise.all(Array.from({ length: 10 }, getAccessToken));
  expect(new Set(tokens).size).toBe(1);
  expect(refreshes()).toBe(1);
});

// None of these answers says that the session itself is invalid, so it must survive them. An
// expired id token ends a sign-in, as tested above, but not a session that exists already.
it.each([
  ['is busy', { status: 503 }, 'http_503'],
  ['wants fewer requests', { status: 429 }, 'http_429'],
  ['is said to be elsewhere', { status: 302 }, 'http_302'],
  ['is unknown to a gateway', { status: 404, body: '{"error":"Not Found"}' }, 'Not Found'],
  ['is hidden behind the page of a hotel’s network', { status: 200, body: '<html>' }, 'malformed token response'],
  ['seems to live in another time', { status: 200, body: tokensOf({ exp: 1 }) }, 'id token is expired'],
])('keeps the session, and tells why it can’t be used, while the service %s', async (_case, answer, reason) => {
  await signInAs('u-ida');
  service.answerNext('/oauth2/token', answer);
  await expect(getAccessToken()).rejects.toThrow(reason);
  expect(getAuthState()).toMatchObject({ account: IDA, status: 'signed-in' });
  // The replaced answer was for one request. The next gets a real one, which proves that the
  // refresh token was kept.
  expect(await getAccessToken()).toBeDefined();
});

it.each([400, 403])('signs out when the service refuses the session (%d)', async (status) => {
  await signInAs('u-ida');
  service.answerNext('/oauth2/token', { status, body: '{"error":"invalid_grant"}' });
  // A refusal resolves to undefined, whereas the passing failures above reject: callers can tell
  // "signed out" from "try again".
  expect(await getAccessToken()).toBeUndefined();
  expect(getAuthState()).toEqual({ account: null, status: 'signed-out', available: true });
  expect(persistence.getAuthAccount()).toBeNull();
  // The state changes at once, while the file is removed in the background; without this wait it
  // could still be there.
  await finishTasks();
  expect(existsSync(sessionFile)).toBe(false);
});

it('drops the renewed token of a session that has ended meanwhile', async () => {
  /** Asks for an access token whose renewal is under way until `release`. */
  async function renewing() {
    await signInAs('u-ida');
    const { promise, resolve: release } = Promise.withResolvers<void>();
    // Leaves the sign-in's own requests out, so that a length of 1 means the renewal has reached
    // the service.
    service.requests.length = 0;
    service.answerNext('/oauth2/token', promise);
    // The error becomes a value. The promise may reject before the test awaits it, which would
    // count as unhandled otherwise.
    const token = getAccessToken().catch((error) => error);
    await expect.poll(() => service.requests).toHaveLength(1);
    return { token, release };
  }

  const beforeSignOut = await renewing();
  await signOut();
  beforeSignOut.release();
  // Nobody is signed in any more, so the late token is dropped and the call ends as for any
  // signed-out user.
  expect(await beforeSignOut.token).toBeUndefined();
  expect(getAuthState().status).toBe('signed-out');

  const beforeSignIn = await renewing();
  // Another session has taken the place of the first. The late call must fail instead of handing
  // out a token of Ida's or of Tomas's, and must leave the new session alone.
  await signInAs('u-tomas');
  beforeSignIn.release();
  expect(await beforeSignIn.token).toBeInstanceOf(Error);
  expect(getAuthState()).toMatchObject({ account: TOMAS, status: 'signed-in' });
});

it('is signed out while the keyring is locked, and has the session back once it opens', async () => {
  await signInAs('u-ida');
  const stored = readFileSync(sessionFile);
  keyring.isOpen = false;
  restoreSession();
  // The remembered account shows immediately, before the file has been decrypted. Only the call
  // for a token finds out that the keyring is locked.
  expect(getAuthState().account).toEqual(IDA);
  expect(await getAccessToken()).toBeUndefined();
  expect(getAuthState()).toMatchObject({ account: null, status: 'signed-out' });
  // A locked keyring says nothing about the file, so it has to stay byte for byte; deleting it
  // would lose the session for good.
  expect(readFileSync(sessionFile)).toEqual(stored);

  keyring.isOpen = true;
  restoreSession();
  expect(await getAccessToken()).toBeDefined();
  expect(getAuthState().account).toEqual(IDA);
});

it('forgets the session before when a new one can’t be stored', async () => {
  await signInAs('u-ida');
  // Encrypting Tomas's token fails, and Ida's file has to go, or the next start would sign her in
  // again. The session of Tomas goes on in memory, as the last line shows.
  keyring.isOpen = false;
  expect((await signInAs('u-tomas')).state.account).toEqual(TOMAS);
  await finishTasks();
  expect(existsSync(sessionFile)).toBe(false);
  expect(await getAccessToken()).toBeDefined();
});

// In both cases it is certain that no token can be had, unlike with a locked keyring, so the
// remembered account is cleared too.
it.each([
  ['of another keyring', () => Object.assign(keyring, { key: 'second' })],
  ['that is gone', () => rmSync(sessionFile)],
])('signs out at the start with a session file %s', async (_case, spoil) => {
  await signInAs('u-ida');
  spoil();
  restoreSession();
  expect(await getAccessToken()).toBeUndefined();
  expect(getAuthState().account).toBeNull();
  expect(persistence.getAuthAccount()).toBeNull();
  await finishTasks();
  expect(existsSync(sessionFile)).toBe(false);
});

it('waits on the next port when one is taken, and says which when all are', async () => {
  // Takes both ports on the loopback address that browsers try first, where there is IPv6.
  const others = redirectPorts.map((port) => createServer().listen(port, hasIpv6 ? '::1' : '127.0.0.1'));
  await expect.poll(() => others.every(({ listening }) => listening)).toBe(true);
  expect((await signIn()).error).toEqual({ code: 'port-in-use', detail: redirectPorts.join(', ') });
  // With the second port free and the first still taken, the sign-in can only work by moving on in
  // the list.
  others[1]?.close();
  expect((await signInAs('u-ida')).state.status).toBe('signed-in');
  others[0]?.close();
});
