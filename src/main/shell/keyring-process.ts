import { randomBytes } from 'node:crypto';

// A process of its own: a question to a locked keyring opens the system's password prompt and can't be taken back, and a
// program whose question stands doesn't end.

const KEY_BYTES = 32;
/**
 * What the library says when it has waited 2 s for one answer. The first program that asks after a login waits longer: the
 * system starts the keyring for it. A prompt that nobody answers is told in other words.
 */
const NO_ANSWER_YET = /did not receive a reply/i;

export interface KeyringQuestion {
  /** The name under which people find the entry in their keyring. */
  service: string;
  /** To store something there has to be a key; to read, one that was made just now is no help. */
  mayCreate: boolean;
}

/** The key in Base64; null when the keyring has none. */
export type KeyringAnswer = { key: string | null } | { error: string };

async function answer(question: KeyringQuestion): Promise<KeyringAnswer> {
  for (;;) {
    try {
      return { key: await keyFor(question) };
    } catch (error) {
      const reason = error instanceof Error ? error.message : String(error);
      // Whoever has asked ends this process when it takes too long.
      if (!NO_ANSWER_YET.test(reason)) return { error: reason };
    }
  }
}

async function keyFor({ service, mayCreate }: KeyringQuestion): Promise<string | null> {
  // In here, so that a system without what the library needs is told as one without a keyring.
  const { AsyncEntry } = await import('@napi-rs/keyring');
  // Left to itself the library falls back to a store of the Linux kernel, which a restart of the machine empties.
  const entry = new AsyncEntry(service, 'encryption key', { linux: { store: 'secret-service' } });
  const key = await entry.getPassword();
  if (key !== null || !mayCreate) return key;
  const created = randomBytes(KEY_BYTES).toString('base64');
  await entry.setPassword(created);
  return created;
}

// Only the end that can't be held up by a question that stands.
process.on('disconnect', () => process.kill(process.pid, 'SIGKILL'));
process.once('message', async (question: KeyringQuestion) => {
  const given = await answer(question);
  process.send!(given, () => process.disconnect());
});
