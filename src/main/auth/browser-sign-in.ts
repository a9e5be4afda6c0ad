/*
 * Signs a person in with the OAuth 2.0 authorization code flow and PKCE. A listener on this
 * computer is started first, then the browser is sent to the sign-in page, and the code that comes
 * back is exchanged for tokens, from which the account is read. The abort signal can end the wait
 * for the code as well as the exchange. However it ends, the listener is told the outcome last, so
 * that the browser's page can show it.
 */
import { createHash, randomBytes } from 'node:crypto';
import { messageOf } from '../../shared/error-message.ts';
import type { AuthAccount } from '../../shared/ipc-contracts/preferences.ts';
import { desktop } from '../desktop.ts';
import { log } from '../logger.ts';
import { authConfig } from './auth-config.ts';
import { listenForCallback } from './callback-server.ts';
import { AuthFlowError } from './errors.ts';
import { accountFromIdToken } from './id-token.ts';
import { exchangeCode, revokeToken, type TokenSet } from './token-endpoint.ts';

/**
 * Five minutes for the browser to bring the code; the exchange after it is not covered by this
 * limit.
 */
const SIGN_IN_TIMEOUT_MS = 300_000;

export interface SignedIn {
  account: AuthAccount;
  tokens: TokenSet;
}

/** Has the person sign in on the service's own page. Ends at once with the signal, whatever it is waiting for. */
export async function signInThroughBrowser(signal: AbortSignal): Promise<SignedIn> {
  // 32 random bytes give 43 characters in base64url, the shortest verifier that PKCE allows. Just
  // its hash goes into the page's address; the verifier itself follows with the exchange and ties
  // the code to this sign-in.
  const verifier = randomBytes(32).toString('base64url');
  const state = randomBytes(16).toString('base64url');
  const { redirectUris } = authConfig;
  // Has to come before the page is opened: the address to return to depends on which port was
  // free.
  const callback = await listenForCallback({ redirectUris, state, timeoutMs: SIGN_IN_TIMEOUT_MS, signal });
  let isSignedIn = false;
  try {
    // An abort while the port was being looked for came before the listener subscribed to the
    // signal, and would go unnoticed. Inside the try, so that the port is released.
    signal.throwIfAborted();
    log.info('[auth] opening the sign-in page');
    // Side by side: on some desktops the browser counts as opened only when it ends.
    const opened = openPage(authorizeUrl(callback.redirectUri, verifier, state)).then(() => callback.code);
    // Opening the page successfully doesn't decide the race, since that branch goes on to wait for
    // the same code. A browser that can't be opened rejects it at once, without waiting for the
    // timeout.
    const code = await Promise.race([callback.code, opened]);
    const signedIn = await exchanged(code, callback.redirectUri, verifier, signal);
    isSignedIn = true;
    return signedIn;
  } finally {
    callback.end(isSignedIn);
  }
}

function authorizeUrl(redirectUri: string, verifier: string, state: string): string {
  const query = new URLSearchParams({
    response_type: 'code',
    client_id: authConfig.clientId,
    redirect_uri: redirectUri,
    scope: authConfig.scopes.join(' '),
    state,
    code_challenge: createHash('sha256').update(verifier).digest('base64url'),
    code_challenge_method: 'S256',
    prompt: 'login',
  });
  return `${authConfig.domain}/oauth2/authorize?${query}`;
}

async function openPage(address: string): Promise<void> {
  try {
    await desktop().openExternal(address);
  } catch (error) {
    throw new AuthFlowError('unknown', 'could not open the browser', messageOf(error));
  }
}

/** An exchange can't be taken back: what it brings after the end of the sign-in is given up again. */
async function exchanged(code: string, redirectUri: string, verifier: string, signal: AbortSignal): Promise<SignedIn> {
  // Can only reject, so the race below is won either by the tokens or by the abort.
  const { promise: ended, reject } = Promise.withResolvers<never>();
  signal.addEventListener('abort', () => reject(signal.reason));
  const exchange = exchangeCode(code, redirectUri, verifier);
  try {
    const tokens = await Promise.race([exchange, ended]);
    return { tokens, account: accountFromIdToken(tokens.idToken, authConfig) };
  } catch (error) {
    // Reached after an abort and also when the id token is refused. The exchange may still be
    // running: its refresh token is revoked once it arrives, while the error goes out without
    // delay. If the exchange itself failed, there is nothing to revoke and the empty catch
    // swallows its error.
    exchange.then(({ refreshToken }) => revokeToken(refreshToken)).catch(() => {});
    throw error;
  }
}
