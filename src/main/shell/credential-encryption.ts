import { fork } from 'node:child_process';
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { serialQueue } from '../serial-queue.ts';
import type { KeyringAnswer, KeyringQuestion } from './keyring-process.ts';

const ALGORITHM = 'aes-256-gcm';
const KEY_BYTES = 32;
const IV_BYTES = 12;
const TAG_BYTES = 16;
/** A locked keyring asks the user for its password. */
const UNLOCK_LIMIT_MS = 60_000;
/** An open one answers in half a second, and what was just being stored still is when the program ends. */
const LAST_ANSWER_MS = 2_000;

// The build makes one file of the process and puts it beside that of the main process.
const program = new URL(import.meta.url.endsWith('.ts') ? './keyring-process.ts' : './keyring.js', import.meta.url);

/** The keyring hasn't given the key: what is encrypted may well be good, and readable on another day. */
export class KeyringClosedError extends Error {
  override readonly name = 'KeyringClosedError';
  /** Somebody can still open it. */
  readonly isLocked: boolean;
  constructor(reason: string, isLocked: boolean) {
    super(`The system keyring is not available: ${reason}`);
    this.isLocked = isLocked;
  }
}

/** Encrypts with a key that only the system's keyring holds. Without a keyring nothing is encrypted, never in the clear. */
export interface CredentialEncryption {
  /** False once the system has turned out to have no keyring. Asks nobody: a locked one would open a prompt. */
  isAvailable(): boolean;
  /** Asks for the keyring to be opened, each time anew. Rejects with a `KeyringClosedError`. */
  encrypt(text: string): Promise<Uint8Array>;
  /**
   * Rejects with a `KeyringClosedError` when the keyring gives no key, which it is asked for once a run, and with another
   * error for data of another keyring or data that was changed.
   */
  decrypt(data: Uint8Array): Promise<string>;
}

/** `service` is the name under which people find the entry in their keyring. */
export function keyringEncryption(
  service: string,
  log: (message: string) => void,
): CredentialEncryption & { stopAsking(): void } {
  const stopped = new AbortController();
  const oneAtATime = serialQueue();
  let key: Buffer | undefined;
  let refusal: KeyringClosedError | undefined;

  const keyFor = (use: 'storing' | 'reading') =>
    oneAtATime(async () => {
      if (key) return key;
      if (refusal && use === 'reading') throw refusal;
      try {
        key = await askKeyring({ service, mayCreate: use === 'storing' }, stopped.signal);
        refusal = undefined;
        return key;
      } catch (error) {
        refusal = error as KeyringClosedError;
        log(refusal.message);
        throw refusal;
      }
    });

  return {
    isAvailable: () => refusal?.isLocked ?? true,
    async encrypt(text) {
      const iv = randomBytes(IV_BYTES);
      const cipher = createCipheriv(ALGORITHM, await keyFor('storing'), iv);
      const encrypted = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
      return Buffer.concat([iv, cipher.getAuthTag(), encrypted]);
    },
    async decrypt(data) {
      const iv = data.subarray(0, IV_BYTES);
      const decipher = createDecipheriv(ALGORITHM, await keyFor('reading'), iv, { authTagLength: TAG_BYTES });
      decipher.setAuthTag(data.subarray(IV_BYTES, IV_BYTES + TAG_BYTES));
      return Buffer.concat([decipher.update(data.subarray(IV_BYTES + TAG_BYTES)), decipher.final()]).toString('utf8');
    },
    stopAsking: () => void setTimeout(() => stopped.abort(), LAST_ANSWER_MS),
  };
}

function askKeyring(question: KeyringQuestion, signal: AbortSignal): Promise<Buffer> {
  return new Promise((resolve, reject) => {
    const child = fork(program, {
      execArgv: [],
      stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
      timeout: UNLOCK_LIMIT_MS,
      killSignal: 'SIGKILL',
      signal,
    });
    child.on('error', (error) => reject(new KeyringClosedError(error.message, true)));
    child.on('exit', () => reject(new KeyringClosedError('it has not answered', true)));
    child.on('message', (answer: KeyringAnswer) => {
      if ('error' in answer) return reject(new KeyringClosedError(answer.error, /dismissed|locked/.test(answer.error)));
      if (answer.key === null) return reject(new KeyringClosedError('it has no key of this program', true));
      const key = Buffer.from(answer.key, 'base64');
      if (key.length === KEY_BYTES) return resolve(key);
      reject(new KeyringClosedError(`its entry "${question.service}" is not a key of this program`, false));
    });
    child.send(question, (error) => error && reject(new KeyringClosedError(error.message, true)));
  });
}
