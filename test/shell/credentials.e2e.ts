/*
 * Tests encryption with a key from the system's keyring, each time in a fresh Node process and,
 * where a keyring is needed, inside a desktop session of its own. A test passes a script as text;
 * it runs on the module's encryption object and its result comes back as JSON on stdout. The
 * sessions share one home folder, so a later one finds the keyring that an earlier one created.
 */
import { spawnSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it } from 'vitest';
import { answerLate, hasKeyring, leaveUnanswered, startSession } from './keyring.ts';

const home = mkdtempSync(join(tmpdir(), 'keyring-'));
afterAll(() => rmSync(home, { recursive: true, force: true }));

const module = join(import.meta.dirname, '../../src/main/shell/credential-encryption.ts');

/** Runs a script on the module, in a process of its own as the program is. */
function run(env: NodeJS.ProcessEnv, script: string): unknown {
  // The script is pasted in as source, so it can't use variables of this file; values must be
  // written into its text, and its result must survive JSON.
  const program = `import { keyringEncryption } from ${JSON.stringify(module)};
    const secrets = keyringEncryption('Workbench test', () => {});
    console.log(JSON.stringify(await (${script})(secrets)));`;
  const { stdout, stderr } = spawnSync(process.execPath, ['--input-type=module-typescript', '-e', program], {
    env: { ...process.env, ...env },
    encoding: 'utf8',
  });
  // An error that nobody catches leaves stdout empty, and stderr then tells what happened.
  if (!stdout) throw new Error(stderr);
  return JSON.parse(stdout);
}

async function inSession(options: { isUnlocked: boolean }, script: string): Promise<unknown> {
  const session = await startSession(home, options);
  try {
    return run(session.env, script);
  } finally {
    await session.end();
  }
}

it.skipIf(!hasKeyring)('decrypts in the next session what it has encrypted in this one', async () => {
  const encrypted = (await inSession(
    { isUnlocked: true },
    `async (secrets) => {
      const [first, second] = [await secrets.encrypt('Pässword'), await secrets.encrypt('Pässword')];
      return { first: Buffer.from(first).toString('base64'), differs: !Buffer.from(first).equals(second) };
    }`,
  )) as { first: string; differs: boolean };
  // The same text encrypted twice must give different bytes.
  expect(encrypted.differs).toBe(true);

  // Decrypts the data as it was, then again with one bit of its last byte flipped. With the
  // keyring open the second attempt fails with a plain Error; with it locked both end in
  // KeyringClosedError, so a caller can tell damaged data from a closed keyring.
  const decrypting = `async (secrets) => {
    const data = Buffer.from('${encrypted.first}', 'base64');
    const text = await secrets.decrypt(data).catch((error) => error.name);
    data[data.length - 1] ^= 1;
    return [text, await secrets.decrypt(data).catch((error) => error.name), secrets.isAvailable()];
  }`;
  expect(await inSession({ isUnlocked: true }, decrypting)).toEqual(['Pässword', 'Error', true]);
  // A locked keyring says nothing about the data, and may be opened later.
  const locked = await inSession({ isUnlocked: false }, decrypting);
  expect(locked).toEqual(['KeyringClosedError', 'KeyringClosedError', true]);
});

it.skipIf(!hasKeyring)('waits for a keyring that the system starts only when it is asked', async () => {
  // The replacement lies in the shared home folder, so it has to be removed even after a failure,
  // or later sessions would start it too.
  const answerAtOnce = answerLate(home);
  try {
    const script = `async (secrets) => secrets.decrypt(await secrets.encrypt('x'))`;
    expect(await inSession({ isUnlocked: false }, script)).toBe('x');
  } finally {
    answerAtOnce();
  }
});

// The array is evaluated in order: `isAvailable()` is true until the first attempt has failed, and
// false after it.
it('encrypts nothing without a keyring', () => {
  const answers = run(
    { DBUS_SESSION_BUS_ADDRESS: 'unix:path=/nowhere' },
    `async (secrets) => [
      secrets.isAvailable(), await secrets.encrypt('x').catch((error) => error.name), secrets.isAvailable(),
    ]`,
  );
  expect(answers).toEqual([true, 'KeyringClosedError', false]);
});

// A second without an outcome shows that the question is still open. `stopAsking` then rejects it,
// and a later request is turned down as well.
it.skipIf(!hasKeyring)('takes back a question that nobody answers when the program quits', async () => {
  const answerAgain = leaveUnanswered(home);
  try {
    const answers = await inSession(
      { isUnlocked: false },
      `async (secrets) => {
        const asked = secrets.encrypt('x').catch((error) => error.name);
        const first = await Promise.race([asked, new Promise((stands) => setTimeout(stands, 1000, 'stands'))]);
        secrets.stopAsking();
        return [first, await asked, await secrets.decrypt(Buffer.alloc(40)).catch((error) => error.name)];
      }`,
    );
    expect(answers).toEqual(['stands', 'KeyringClosedError', 'KeyringClosedError']);
  } finally {
    answerAgain();
  }
});
