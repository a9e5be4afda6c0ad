import { spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it } from 'vitest';

const home = mkdtempSync(join(tmpdir(), 'keyring-'));
mkdirSync(join(home, '.local/share/keyrings'), { recursive: true });
afterAll(() => rmSync(home, { recursive: true, force: true }));

const hasKeyring = spawnSync('sh', ['-c', 'command -v gnome-keyring-daemon dbus-run-session']).status === 0;
const module = join(import.meta.dirname, '../../src/main/shell/credential-encryption.ts');

/** Runs a script on the module in a session of its own, where the keyring is or isn't unlocked. */
function inSession(unlock: string, script: string): unknown {
  const env = { ...process.env, HOME: home, XDG_RUNTIME_DIR: home, NODE: process.execPath, SCRIPT: script };
  const program = `import { keyringEncryption } from ${JSON.stringify(module)};
    const secrets = keyringEncryption('Workbench test', () => {});
    console.log(JSON.stringify(await (${script})(secrets)));`;
  const run = `${unlock} "$NODE" --input-type=module-typescript -e "$PROGRAM"`;
  const { stdout, stderr } = spawnSync('dbus-run-session', ['--', 'sh', '-c', run], {
    env: { ...env, PROGRAM: program },
    encoding: 'utf8',
  });
  const answer = stdout.trim().split('\n').at(-1);
  if (!answer) throw new Error(stderr);
  return JSON.parse(answer);
}

const unlocked = "printf 'password\\n' | gnome-keyring-daemon --unlock --components=secrets >/dev/null 2>&1;";

it.skipIf(!hasKeyring)('decrypts in the next session what it has encrypted in this one', () => {
  const encrypted = inSession(
    unlocked,
    `async (secrets) => {
      const [first, second] = [await secrets.encrypt('Pässword'), await secrets.encrypt('Pässword')];
      return { first: Buffer.from(first).toString('base64'), differs: !Buffer.from(first).equals(second) };
    }`,
  ) as { first: string; differs: boolean };
  expect(encrypted.differs).toBe(true);

  const later = inSession(
    unlocked,
    `async (secrets) => {
      const data = Buffer.from('${encrypted.first}', 'base64');
      const text = await secrets.decrypt(data);
      data[data.length - 1] ^= 1;
      const changed = await secrets.decrypt(data).catch(() => 'refused');
      return [await secrets.backend(), text, changed];
    }`,
  );
  expect(later).toEqual(['secret-service', 'Pässword', 'refused']);
});

it.skipIf(!hasKeyring)('encrypts nothing without a keyring', () => {
  const answers = inSession(
    '',
    `async (secrets) => [
      await secrets.available(), await secrets.backend(), await secrets.encrypt('x').catch((error) => error.message),
    ]`,
  );
  expect(answers).toEqual([false, 'none', 'The system keyring is not available.']);
});
