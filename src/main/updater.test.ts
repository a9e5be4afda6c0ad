/*
 * Runs the real updater against a feed on this machine: `publish` signs a release and puts it, its
 * signature and its installer into `files`, the server hands them out, and `published` collects
 * the states that the updater broadcasts. The updater loads once, so its state carries over from
 * test to test. The installing test comes last, as the earlier ones expect that `exit` was never
 * called.
 */
import { createHash, generateKeyPairSync, sign } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, it, vi } from 'vitest';
import type { UpdateState } from '../shared/update-state.ts';
import { appDataDir } from './app-data-dir.ts';
import { broadcastTo } from './broadcast.ts';

const { publicKey, privateKey } = generateKeyPairSync('ed25519');
const files = new Map<string, Buffer>();
// Never hangs up on an idle connection: a test that was halted may be about to use it.
const server = createServer({ keepAliveTimeout: 0 }, (request, response) => {
  const file = files.get(request.url ?? '');
  response.writeHead(file ? 200 : 404, { 'content-length': file?.length ?? 0 }).end(file);
});
await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening));
afterAll(() => server.close());

// Both have to be set before the import below: the updater decides while it loads whether it is
// on.
vi.stubEnv('VANDREL_UPDATE_FEED_URL', `http://127.0.0.1:${(server.address() as AddressInfo).port}/latest.json`);
vi.stubEnv('VANDREL_UPDATE_PUBLIC_KEY', publicKey.export({ format: 'der', type: 'spki' }).toString('base64'));
/**
 * A real exit would end the test run.
 */
const exit = vi.spyOn(process, 'exit').mockReturnValue(undefined as never);
const { checkForUpdates, getUpdateState, initUpdater, installUpdate } = await import('./updater.ts');

const published: UpdateState[] = [];
broadcastTo(() => [{ send: (_event, state) => published.push(state as UpdateState) }]);
beforeEach(() => {
  // Emptied in place, as the broadcast target keeps pushing to this same array.
  published.length = 0;
});

const proof = join(appDataDir, 'installed');
const installer = Buffer.from(`#!/bin/sh\necho "$@" > "${proof}"\n`);

function publish(version: string, { content = installer, signedBy = privateKey } = {}): void {
  // The hash is that of the genuine installer even when `content` differs, so other bytes arrive
  // under a valid signature and fail only at the digest.
  const sha512 = createHash('sha512').update(installer).digest('hex');
  const platform = `${process.platform}-${process.arch}`;
  const description = Buffer.from(
    JSON.stringify({ version, releaseNotes: ' Faster. ', installers: { [platform]: { url: 'setup.run', sha512 } } }),
  );
  files.set('/latest.json', description);
  files.set('/latest.json.sig', Buffer.from(sign(null, description, signedBy).toString('base64')));
  files.set('/setup.run', content);
}

/**
 * `checkForUpdates` returns while the download still runs, so the outcome has to be polled for.
 */
const settled = () => expect.poll(() => getUpdateState().status).toMatch(/^(downloaded|error)$/);

it('offers nothing that is not newer', async () => {
  publish('1.0.0');
  expect(await checkForUpdates()).toMatchObject({ status: 'not-available' });
  expect(published.map(({ status }) => status)).toEqual(['checking', 'not-available']);
});

it.each([
  ['the feed is gone', () => files.clear(), /answered with 404/],
  [
    'another key signed it',
    () => publish('9.0.0', { signedBy: generateKeyPairSync('ed25519').privateKey }),
    /valid signature/,
  ],
  [
    'the installer is another one',
    () => publish('9.0.0', { content: Buffer.from('other') }),
    /not what the release promises/,
  ],
])('tells why there is no update when %s', async (_case, prepare, reason) => {
  prepare();
  await checkForUpdates();
  await settled();
  expect(getUpdateState()).toMatchObject({ status: 'error', error: expect.stringMatching(reason) });
  installUpdate();
  expect(exit).not.toHaveBeenCalled();
});

it('downloads a newer release at once, and installs it as the last thing before the program ends', async () => {
  publish('9.0.0');
  initUpdater();
  await settled();
  expect(getUpdateState()).toMatchObject({
    status: 'downloaded',
    version: '9.0.0',
    percent: 100,
    releaseNotes: 'Faster.',
  });
  // As a set, because the number of `downloading` states depends on how the body is cut into
  // chunks.
  expect(new Set(published.map(({ status }) => status))).toEqual(
    new Set(['checking', 'available', 'downloading', 'downloaded']),
  );
  installUpdate();
  await expect.poll(() => exit).toHaveBeenCalledWith(0);
  // The shell creates the file before `echo` fills it, so its content is polled, too. `--start` is
  // there because `installUpdate` asked for it.
  await expect.poll(() => existsSync(proof) && readFileSync(proof, 'utf8')).toMatch(/^--silent --target .* --start\n$/);
});
