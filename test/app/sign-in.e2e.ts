/*
 * Runs the program against one local account service and one browser, and checks how long a
 * sign-in lasts: over restarts, with a locked keyring, without one, and without a connection.
 * Service, browser and home directory are made once for the file, while programs and keyring
 * sessions are started by helpers that put their cleanup on a shared list, emptied after each
 * test. Runs given the same userData act as restarts of one installation. The last test closes the
 * service itself, so a test that needs it has to stand before that one.
 */
import { existsSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Browser, chromium } from 'playwright-core';
import { afterAll, afterEach, expect, it } from 'vitest';
import { findBrowser } from '../../src/main/shell/find-browser.ts';
import { startAccountService } from '../account-service/account-service.ts';
import { freePort } from '../free-port.ts';
import { hasKeyring, type KeyringSession, leaveUnanswered, startSession } from '../shell/keyring.ts';
import { filesWith } from './files-with.ts';
import { Program } from './program.ts';
import { signIn } from './sign-in.ts';

// Each call renews the access token, and so finds out whether the service is there.
const service = await startAccountService({
  redirectPorts: [await freePort(), await freePort()],
  tokenSeconds: 60,
});
/**
 * The keyring sessions share this directory, so a later session can open what an earlier one has
 * kept.
 */
const home = mkdtempSync(join(tmpdir(), 'keyring-'));
const browser: Browser = await chromium.launch({ executablePath: findBrowser(), args: ['--no-sandbox'] });
const closing: (() => unknown)[] = [];
// Newest first: a program is removed before the keyring session it was started with ends.
// splice(0) empties the list while handing it over, so no step is left for the next test.
afterEach(async () => {
  for (const close of closing.splice(0).reverse()) await close();
});
afterAll(async () => {
  service.close();
  await browser.close();
  rmSync(home, { recursive: true, force: true });
});

/**
 * Without a session the bus address leads nowhere, which keeps the keyring of the machine itself
 * out of the test. It is spread last, so it wins over a value from the service's env.
 */
async function start(options: { userData?: string; session?: KeyringSession }): Promise<Program> {
  const env = options.session?.env ?? { DBUS_SESSION_BUS_ADDRESS: 'unix:path=/nowhere' };
  const program = await Program.start({
    ...(options.userData && { userData: options.userData }),
    env: { ...service.env, ...env },
  });
  closing.push(() => program.remove());
  return program;
}

async function startKeyring(options?: { isUnlocked: boolean }): Promise<KeyringSession> {
  const session = await startSession(home, options);
  closing.push(() => session.end());
  return session;
}

/**
 * Also demands exit code 0, so a crash does not count as a quick quit.
 */
async function msToQuit(program: Program): Promise<number> {
  const from = performance.now();
  expect(await program.quit()).toBe(0);
  return performance.now() - from;
}

it.skipIf(!hasKeyring)('waits for nobody to open the keyring, and is signed in again once it is open', async () => {
  const open = await startKeyring();
  const first = await start({ session: open });
  await signIn(first, browser, 'Ida');
  await first.page.getByText('ida@amblet.example').first().waitFor();
  // The page can show the address before the file is written, and both later runs start from that
  // file.
  await expect.poll(() => existsSync(join(first.userData, 'auth-session.enc'))).toBe(true);
  // Measured on the same machine, as the base for the limit below: after a usual 1,500 ms the
  // locked run has to quit within 21,500.
  const usualMs = await msToQuit(first);
  await open.end();

  const answerAgain = leaveUnanswered(home);
  const locked = await startKeyring({ isUnlocked: false });
  const second = await start({ userData: first.userData, session: locked });
  // A busy machine may have something to show only after the keyring has been given up.
  await second.page.getByText(/^(ida@amblet\.example|Not signed in)$/).waitFor();
  // Else it would wait for half a minute more.
  expect(await msToQuit(second)).toBeLessThan(usualMs + 20_000);
  await locked.end();
  answerAgain();

  // Nobody signs in here: the session has to come from what the first run stored.
  const { page } = await start({ userData: first.userData, session: await startKeyring() });
  await page.getByText('ida@amblet.example').waitFor();
  // The address shows even without a connection, as the last test finds, so this asks for the
  // organizations too.
  await expect.poll(() => page.evaluate(() => window.vandrel!.saas.organizations.list())).toHaveLength(2);
});

it('is signed in for one run on a computer without a keyring', async () => {
  const first = await start({});
  await signIn(first, browser, 'Bram');
  await first.page.getByText('bram@oosterveld.example').first().waitFor();
  await first.quit();
  // Looked for after the quit, so that a file written while closing would be found as well.
  expect(existsSync(join(first.userData, 'auth-session.enc'))).toBe(false);
  const { page } = await start({ userData: first.userData });
  await page.getByText('Not signed in').waitFor();
});

it.skipIf(!hasKeyring)('stays signed in over a restart and without a connection, and writes no secret', async () => {
  const session = await startKeyring();
  const first = await start({ session });
  expect(await signIn(first, browser, 'Priya')).toBe('Signed In');
  await first.page.getByText('priya@nordhaf.example').first().waitFor();
  expect(await first.quit()).toBe(0);

  // Takes the leading word and colon off each key: "kind:abc" becomes "abc".
  const issued = Object.keys(service.signIns).map((key) => key.replace(/^\w+:/, ''));
  const sent = service.requests.flatMap(({ body }) => /"code_verifier":"([^"]+)/.exec(body)?.[1] ?? []);
  // With either list empty, the loop over the secrets would pass without having searched for them.
  expect(issued).not.toEqual([]);
  expect(sent).not.toEqual([]);
  // Shows that the search does find text in this directory; only then does an empty result for a
  // secret mean something.
  expect(filesWith(first.userData, 'priya@nordhaf.example')).not.toEqual([]);
  for (const secret of [...issued, ...sent]) expect(filesWith(first.userData, secret)).toEqual([]);

  const second = await start({ userData: first.userData, session });
  const { page, pageErrors } = second;
  await page.evaluate(() => window.vandrel!.profiles.apply({ name: 'Own Customers', useCaseId: 'person' }));
  // The answers wait for one promise, so the page stays in its refreshing state until release()
  // lets them all go.
  const { promise: held, resolve: release } = Promise.withResolvers<void>();
  for (let request = 0; request < 5; request++) service.answerNext('/graphql', held, 'AmbletListInstances');
  await page.getByRole('link', { name: 'Profiles' }).click();
  await page.getByRole('row', { name: 'Own Customers' }).waitFor();
  await page.getByText('Refreshing the list…').waitFor(); // the cloud profiles are still to come
  release();
  await page.getByText('1,284,906').waitFor();
  service.close();
  await page.getByRole('link', { name: 'Home' }).click();
  await page.getByRole('link', { name: 'Profiles' }).click();
  // The failed read is awaited first. Otherwise the figure could be found before the refresh has
  // failed, and would not show that the earlier list is kept.
  await expect.poll(() => pageErrors.join()).toContain('Failed to read saas');
  await page.getByText('1,284,906').waitFor();

  await second.quit();
  // A new process has no list from before to fall back on, so a message takes its place, while the
  // account is still known.
  const offline = await start({ userData: first.userData, session });
  await offline.page.getByText('priya@nordhaf.example').waitFor();
  await offline.page.getByRole('link', { name: 'Profiles' }).click();
  await offline.page.getByText('Your cloud profiles could not be loaded.').waitFor();
  await offline.page.getByRole('button', { name: 'New Profile' }).click(); // a local one needs no connection
});
