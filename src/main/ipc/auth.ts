/*
 * Passes the page's sign-in, cancel, sign-out and state calls to the session module unchanged.
 */
import { cancelSignIn, getAuthState, signIn, signOut } from '../auth/session.ts';
import type { Registry } from './registry.ts';

export function registerAuthHandlers({ handle }: Registry): void {
  handle('auth.getState', getAuthState);
  handle('auth.signIn', signIn);
  handle('auth.cancelSignIn', cancelSignIn);
  handle('auth.signOut', signOut);
}
