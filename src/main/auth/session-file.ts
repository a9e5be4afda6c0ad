import { existsSync } from 'node:fs';
import { readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { messageOf } from '../../shared/error-message.ts';
import { appDataDir } from '../app-data-dir.ts';
import { desktop } from '../desktop.ts';
import { log } from '../logger.ts';
import { finishedBeforeQuit } from '../quit.ts';
import { serialQueue } from '../serial-queue.ts';
import { KeyringClosedError } from '../shell/credential-encryption.ts';
import { writeAtomic } from '../write-atomic.ts';

// Keeps people signed in over a restart. Nothing here fails: who can't be remembered signs in again.

const sessionFile = join(appDataDir, 'auth-session.enc');

const inTurn = serialQueue();
/** The keyring may take a minute. What was changed meanwhile holds. */
let lastChange = 0;

/** Rejects with a `KeyringClosedError` while nobody can tell what the file holds, which may take a minute to find out. */
export async function loadRefreshToken(): Promise<string | undefined> {
  // Only the reading has its turn: a sign-out can't wait for somebody to open the keyring.
  const data = await inTurn(() => readFile(sessionFile)).catch((error: NodeJS.ErrnoException) => {
    if (error.code !== 'ENOENT') log.warn('[auth] could not read the stored session:', error);
  });
  if (!data) return undefined;
  try {
    return JSON.parse(await desktop().secrets.decrypt(data)).refreshToken || undefined;
  } catch (error) {
    if (error instanceof KeyringClosedError) throw error;
    // Without the error: one of a text that is no JSON would quote it.
    log.warn('[auth] stored session could not be decrypted - discarding it');
    return undefined;
  }
}

/** In place of the one before, which goes also when this one can't be kept: it would come back at the next start. */
export const saveRefreshToken = finishedBeforeQuit(async (refreshToken: string) => {
  const change = ++lastChange;
  const data = await desktop()
    .secrets.encrypt(JSON.stringify({ refreshToken, savedAt: Date.now() }))
    .catch((error) => log.warn(`[auth] ${messageOf(error)} - staying signed in across restarts is off`));
  await inTurn(async () => {
    if (change !== lastChange) return;
    if (!data) return removeFile();
    await writeAtomic(sessionFile, data, { mode: 0o600, flush: true }).catch((error) => {
      log.error('[auth] could not persist the session:', error);
      return removeFile();
    });
  });
});

/** For one that the service has renewed. Where the one before couldn't be kept, nobody is asked again for the keyring. */
export async function renewRefreshToken(refreshToken: string): Promise<void> {
  if (existsSync(sessionFile)) await saveRefreshToken(refreshToken);
}

export const clearRefreshToken = finishedBeforeQuit(async () => {
  lastChange++;
  await inTurn(removeFile);
});

async function removeFile(): Promise<void> {
  await rm(sessionFile, { force: true }).catch((error) =>
    log.warn('[auth] could not remove the stored session:', error),
  );
}
