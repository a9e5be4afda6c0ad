import { randomBytes } from 'node:crypto';

// A process of its own: a question to a locked keyring opens the system's password prompt and can't be taken back, and a
// program whose question stands doesn't end.

const KEY_BYTES = 32;

export interface KeyringQuestion {
  /** The name under which people find the entry in their keyring. */
  service: string;
  /** To store something there has to be a key; to read, one that was made just now is no help. */
  mayCreate: boolean;
}

/** The key in Base64; null when the keyring has none. */
export type KeyringAnswer = { key: string | null } | { error: string };

async function answer({ service, mayCreate }: KeyringQuestion): Promise<KeyringAnswer> {
  try {
    // In here, so that a system without what the library needs is told as one without a keyring.
    const { AsyncEntry } = await import('@napi-rs/keyring');
    // Left to itself the library falls back to a store of the Linux kernel, which a restart of the machine empties.
    const entry = new AsyncEntry(service, 'encryption key', { linux: { store: 'secret-service' } });
    let key = await entry.getPassword();
    if (key === null && mayCreate) {
      key = randomBytes(KEY_BYTES).toString('base64');
      await entry.setPassword(key);
    }
    return { key };
  } catch (error) {
    return { error: error instanceof Error ? error.message : String(error) };
  }
}

// Only the end that can't be held up by a question that stands.
process.on('disconnect', () => process.kill(process.pid, 'SIGKILL'));
process.once('message', async (question: KeyringQuestion) => {
  const given = await answer(question);
  process.send!(given, () => process.disconnect());
});
