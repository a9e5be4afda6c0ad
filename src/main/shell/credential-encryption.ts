import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { AsyncEntry } from '@napi-rs/keyring';

const ALGORITHM = 'aes-256-gcm';
const KEY_BYTES = 32;
const IV_BYTES = 12;
const TAG_BYTES = 16;
/** A locked keyring asks the user for its password. */
const UNLOCK_LIMIT_MS = 60_000;

export type KeyringBackend = 'secret-service' | 'keychain' | 'credential-manager' | 'none';

/** Encrypts with a key that only the system's keyring holds. Without a keyring nothing is encrypted, never in the clear. */
export interface CredentialEncryption {
  available(): Promise<boolean>;
  backend(): Promise<KeyringBackend>;
  encrypt(text: string): Promise<Uint8Array>;
  /** Rejects for data of another keyring, and for data that was changed. */
  decrypt(data: Uint8Array): Promise<string>;
}

const BACKENDS: Partial<Record<NodeJS.Platform, KeyringBackend>> = {
  darwin: 'keychain',
  win32: 'credential-manager',
};

async function readOrCreateKey(service: string): Promise<Buffer> {
  // Left to itself the library falls back to a store of the Linux kernel, which a restart of the machine empties.
  const entry = new AsyncEntry(service, 'encryption key', { linux: { store: 'secret-service' } });
  const signal = AbortSignal.timeout(UNLOCK_LIMIT_MS);
  let stored = await entry.getPassword(signal);
  if (stored === null) {
    stored = randomBytes(KEY_BYTES).toString('base64');
    await entry.setPassword(stored, signal);
  }
  const key = Buffer.from(stored, 'base64');
  if (key.length !== KEY_BYTES) throw new Error(`The keyring's entry "${service}" is not a key of this program.`);
  return key;
}

/** `service` is the name under which people find the entry in their keyring. */
export function keyringEncryption(service: string, log: (message: string) => void): CredentialEncryption {
  let pending: Promise<Buffer> | undefined;

  /** One question to the keyring at a time; after a refusal the next use asks again. */
  function key(): Promise<Buffer> {
    pending ??= readOrCreateKey(service).catch((error: unknown) => {
      pending = undefined;
      log(`the system keyring is not available: ${error instanceof Error ? error.message : error}`);
      throw new Error('The system keyring is not available.', { cause: error });
    });
    return pending;
  }

  const available = () =>
    key().then(
      () => true,
      () => false,
    );

  return {
    available,
    backend: async () => ((await available()) ? (BACKENDS[process.platform] ?? 'secret-service') : 'none'),
    async encrypt(text) {
      const iv = randomBytes(IV_BYTES);
      const cipher = createCipheriv(ALGORITHM, await key(), iv);
      const encrypted = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
      return Buffer.concat([iv, cipher.getAuthTag(), encrypted]);
    },
    async decrypt(data) {
      const iv = data.subarray(0, IV_BYTES);
      const decipher = createDecipheriv(ALGORITHM, await key(), iv, { authTagLength: TAG_BYTES });
      decipher.setAuthTag(data.subarray(IV_BYTES, IV_BYTES + TAG_BYTES));
      return Buffer.concat([decipher.update(data.subarray(IV_BYTES + TAG_BYTES)), decipher.final()]).toString('utf8');
    },
  };
}
