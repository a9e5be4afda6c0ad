import type { AuthAccount } from './ipc-contracts/preferences.ts';

export type AuthErrorCode = 'not-configured' | 'port-in-use' | 'timeout' | 'denied' | 'network' | 'clock' | 'unknown';

/** The sign-in as pages see it; tokens never leave the main process. */
export interface AuthState {
  /** During a sign-in, the account that was signed in before. */
  account: AuthAccount | null;
  status: 'signed-out' | 'signing-in' | 'signed-in';
  error?: { code: AuthErrorCode; detail?: string };
  /** Whether this build can sign anyone in at all. */
  available: boolean;
}
