import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { appDataDir } from '../app-data-dir.ts';
import { desktop } from '../desktop.ts';
import { log } from '../logger.ts';
import { finishedBeforeQuit } from '../quit.ts';
import { serialQueue } from '../serial-queue.ts';
import { KeyringClosedError } from '../shell/credential-encryption.ts';
import { moveOnto, writeAtomic } from '../write-atomic.ts';

// One encrypted file for all secrets that the user enters. They never go to a page.

const storeFile = join(appDataDir, 'external-credentials.enc');
const asideFile = `${storeFile}.broken`;

type Secrets = Record<string, string>;

export class SecretStoreUnavailableError extends Error {
  override readonly name = 'SecretStoreUnavailableError';
}

export const clientSecretKey = (profileId: string) => `unmanaged:${profileId}:clientSecret`;
export const toolApiKeyKey = (toolId: string) => `tool:${toolId}:apiKey`;

const inTurn = serialQueue();

/** As far as is known: the keyring is only asked to read or to store something. */
export const secretsAvailable = (): boolean => desktop().secrets.isAvailable();

/** Asks for the keyring to be opened, before anything is done for the sake of a secret that couldn't be kept. */
export async function prepareToStore(): Promise<void> {
  try {
    await desktop().secrets.encrypt('');
  } catch (cause) {
    const backend = process.platform === 'linux' ? ' (storage backend: secret-service)' : '';
    throw new SecretStoreUnavailableError(
      `no OS-backed encryption is available${backend}, so credentials cannot be stored securely`,
      { cause },
    );
  }
}

/** Gives nothing while the keyring is closed, too: the file then stays for the day on which it opens. */
export async function readSecret(key: string): Promise<string | undefined> {
  try {
    return await readSecretOfOpenKeyring(key);
  } catch (error) {
    if (!(error instanceof KeyringClosedError)) log.error('[secrets] could not read the credential store:', error);
    return undefined;
  }
}

/** For whoever has to tell a secret that is missing from one that nobody can read: fails with a `KeyringClosedError`. */
export function readSecretOfOpenKeyring(key: string): Promise<string | undefined> {
  return inTurn(async () => (await readAll())[key]);
}

export const writeSecret = finishedBeforeQuit(async (key: string, value: string): Promise<void> => {
  await inTurn(async () => {
    await prepareToStore();
    await writeAll({ ...(await readAll()), [key]: value });
  });
});

/** Never fails: nobody can do anything about a secret that stays. */
export const deleteSecret = finishedBeforeQuit(async (key: string): Promise<void> => {
  try {
    await inTurn(async () => {
      const { [key]: removed, ...kept } = await readAll();
      if (removed !== undefined) await writeAll(kept);
    });
  } catch (error) {
    log.error(`[secrets] could not remove the secret for ${key}:`, error);
  }
});

/** Rejects with a `KeyringClosedError` when nobody can tell what the file holds. */
async function readAll(): Promise<Secrets> {
  const data = await readFile(storeFile).catch((error: NodeJS.ErrnoException) => {
    if (error.code === 'ENOENT') return undefined;
    throw error;
  });
  if (!data) return {};
  try {
    const stored = JSON.parse(await desktop().secrets.decrypt(data));
    return { ...(stored?.secrets as Secrets | undefined) };
  } catch (error) {
    if (error instanceof KeyringClosedError) throw error;
    // Without the error: one of a text that is no JSON would quote it.
    log.error(
      `[secrets] the credential store could not be decrypted - moving it to ${asideFile}; affected profiles need their client secret re-entered`,
    );
    await moveOnto(storeFile, asideFile);
    return {};
  }
}

async function writeAll(secrets: Secrets): Promise<void> {
  const data = await desktop().secrets.encrypt(JSON.stringify({ version: 1, secrets }));
  await writeAtomic(storeFile, data, { mode: 0o600, flush: true });
}
