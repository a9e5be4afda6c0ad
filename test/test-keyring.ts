import { type CredentialEncryption, KeyringClosedError } from '../src/main/shell/credential-encryption.ts';

/** A keyring in place of the system's, which a test can close, or empty, in the middle of a run. */
export function testKeyring(): CredentialEncryption & { isOpen: boolean; key: string } {
  const keyring = {
    isOpen: true,
    key: 'first',
    isAvailable: () => true,
    encrypt: async (text: string) => Buffer.from(`${opened()} ${Buffer.from(text).toString('hex')}`),
    async decrypt(data: Uint8Array) {
      const [key, text = ''] = Buffer.from(data).toString().split(' ');
      if (key !== opened()) throw new Error('another key');
      return Buffer.from(text, 'hex').toString();
    },
  };
  function opened(): string {
    if (!keyring.isOpen) throw new KeyringClosedError('closed', true);
    return keyring.key;
  }
  return keyring;
}
