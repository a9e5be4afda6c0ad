import type { AuthState } from '../../shared/auth-state.ts';
import { messageOf } from '../../shared/error-message.ts';
import type { AuthAccount } from '../../shared/ipc-contracts/preferences.ts';
import { track } from '../analytics.ts';
import { broadcast } from '../broadcast.ts';
import { desktop } from '../desktop.ts';
import { log } from '../logger.ts';
import { persistence } from '../persistence/index.ts';
import { KeyringClosedError } from '../shell/credential-encryption.ts';
import { authConfig, authConfigured } from './auth-config.ts';
import { type SignedIn, signInThroughBrowser } from './browser-sign-in.ts';
import { AuthFlowError, TokenEndpointError } from './errors.ts';
import { accountFromIdToken, providerOf } from './id-token.ts';
import { clearRefreshToken, loadRefreshToken, renewRefreshToken, saveRefreshToken } from './session-file.ts';
import { refreshTokens, revokeToken } from './token-endpoint.ts';

const EXPIRY_MARGIN_MS = 60_000;

/** Ends with a sign-out or the next sign-in: whoever has waited compares his with the current one. */
interface Session {
  /** Right after the start it is still being read; nothing when none was stored. */
  refreshToken: Promise<string | undefined>;
  access?: { token: string; expiresAt: number };
  /** All who need a new access token wait for the same one. */
  refreshing?: Promise<string | undefined>;
}

let account: AuthAccount | null = null;
let error: AuthState['error'];
let session: Session | undefined;
/** The sign-in that is under way in the browser. */
let signingIn: AbortController | undefined;
const listeners = new Set<(state: AuthState) => void>();

export function getAuthState(): AuthState {
  const settled = account ? 'signed-in' : 'signed-out';
  return { account, status: signingIn ? 'signing-in' : settled, ...(error && { error }), available: authConfigured };
}

export function onAuthStateChanged(listener: (state: AuthState) => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

function publish(change: { account?: AuthAccount | null; error?: AuthState['error'] } = {}): void {
  if (change.account !== undefined) account = change.account;
  error = change.error;
  const state = getAuthState();
  broadcast('auth.onChanged', state);
  for (const listener of listeners) {
    try {
      listener(state);
    } catch (cause) {
      log.warn('[auth] state listener failed:', cause);
    }
  }
}

/** Shown at the next start, before anybody knows whether the session still holds. */
function rememberAccount(remembered: AuthAccount | null): void {
  if (JSON.stringify(remembered) === JSON.stringify(persistence.getAuthAccount())) return;
  try {
    persistence.setAuthAccount(remembered);
  } catch (cause) {
    log.warn('[auth] could not store the account:', cause);
  }
}

function applySignedIn(signedIn: AuthAccount): void {
  // An id token tells no role.
  const role = signedIn.email === account?.email ? account.role : undefined;
  const current = role ? { ...signedIn, role } : signedIn;
  rememberAccount(current);
  publish({ account: current });
}

function applySignedOut(): void {
  session = undefined;
  rememberAccount(null);
  void clearRefreshToken();
  publish({ account: null });
}

/** Answers when the sign-in has ended, after minutes perhaps; at once while another one runs. */
export async function signIn(): Promise<AuthState> {
  if (signingIn) return getAuthState();
  if (!authConfigured) {
    log.warn('[auth] this build carries no sign-in configuration');
    publish({ error: { code: 'not-configured' } });
    return getAuthState();
  }
  const flow = new AbortController();
  signingIn = flow;
  publish();
  const outcome = await signInThroughBrowser(flow.signal).catch(asFlowError);
  if (signingIn !== flow) return getAuthState();
  signingIn = undefined;
  if (outcome instanceof AuthFlowError) {
    log.error('[auth] sign-in failed:', outcome.message, outcome.detail ?? '');
    publish({ error: { code: outcome.code, ...(outcome.detail && { detail: outcome.detail }) } });
  } else {
    startSession(outcome);
  }
  return getAuthState();
}

function asFlowError(cause: unknown): AuthFlowError {
  return cause instanceof AuthFlowError ? cause : new AuthFlowError('unknown', 'sign-in failed', messageOf(cause));
}

function startSession({ account: signedIn, tokens }: SignedIn): void {
  session = {
    refreshToken: Promise.resolve(tokens.refreshToken),
    access: { token: tokens.accessToken, expiresAt: tokens.expiresAt },
  };
  void saveRefreshToken(tokens.refreshToken);
  applySignedIn(signedIn);
  log.info('[auth] signed in');
  track('Signed In', { method: providerOf(tokens.idToken) });
  // The browser is in front of it.
  void desktop().windows()[0]?.focus();
}

function endFlow(): void {
  const flow = signingIn;
  signingIn = undefined;
  flow?.abort(new Error('sign-in cancelled'));
}

export function cancelSignIn(): AuthState {
  if (signingIn) {
    endFlow();
    log.info('[auth] sign-in cancelled');
    publish();
  }
  return getAuthState();
}

export async function signOut(): Promise<AuthState> {
  endFlow();
  const ended = session;
  applySignedOut();
  log.info('[auth] signed out');
  track('Signed Out');
  try {
    const refreshToken = await ended?.refreshToken;
    if (refreshToken) await revokeToken(refreshToken);
  } catch (cause) {
    log.warn('[auth] refresh-token revocation failed:', cause);
  }
  return getAuthState();
}

/** Shows the account of last time at once. Whether its session still holds turns out beside the start. */
export function restoreSession(): void {
  if (authConfigured) {
    session = { refreshToken: loadRefreshToken() };
    publish({ account: persistence.getAuthAccount() });
    getAccessToken().catch(() => {});
  } else {
    applySignedOut();
  }
}

/**
 * The only way to the account's token; nothing when nobody is signed in. Rejects with the reason when somebody is, and
 * there is no valid token now: what was read with an earlier one still holds.
 */
export async function getAccessToken(): Promise<string | undefined> {
  const current = session;
  if (!current) return undefined;
  if (current.access && current.access.expiresAt - Date.now() > EXPIRY_MARGIN_MS) return current.access.token;
  current.refreshing ??= refresh(current).finally(() => {
    current.refreshing = undefined;
  });
  const token = await current.refreshing;
  if (session && session !== current) throw new AuthFlowError('unknown', 'somebody has signed in anew');
  return token;
}

/**
 * For one that the service refuses before its time, because the session was ended elsewhere or this computer's clock was
 * put back: the next call brings a new one, or signs out.
 */
export function dropAccessToken(token: string): void {
  if (session?.access?.token === token) delete session.access;
}

async function refresh(current: Session): Promise<string | undefined> {
  try {
    const refreshToken = await current.refreshToken;
    if (session !== current) return undefined;
    if (!refreshToken) {
      if (account) log.info('[auth] stored account has no usable session - signing out');
      applySignedOut();
      return undefined;
    }
    const tokens = await refreshTokens(refreshToken);
    const refreshed = accountFromIdToken(tokens.idToken, authConfig);
    if (session !== current) return undefined;
    current.access = { token: tokens.accessToken, expiresAt: tokens.expiresAt };
    if (tokens.refreshToken !== refreshToken) {
      current.refreshToken = Promise.resolve(tokens.refreshToken);
      void renewRefreshToken(tokens.refreshToken);
    }
    applySignedIn(refreshed);
    return tokens.accessToken;
  } catch (cause) {
    if (session !== current) return undefined;
    if (cause instanceof KeyringClosedError) {
      // For this run only: what is stored comes back once the keyring opens.
      session = undefined;
      publish({ account: null });
      return undefined;
    }
    if (cause instanceof TokenEndpointError) {
      log.info('[auth] stored session is no longer valid:', cause.oauthError);
      applySignedOut();
      return undefined;
    }
    log.warn('[auth] token refresh failed - keeping the session:', messageOf(cause));
    throw cause;
  }
}

/** What the account may do on the whole platform, as its API tells it; null for nothing. */
export function setAccountRole(email: string, role: string | null): void {
  if (getAuthState().status !== 'signed-in' || account?.email !== email || (account.role ?? null) === role) return;
  const current = { name: account.name, email, ...(role && { role }) };
  rememberAccount(current);
  publish({ account: current });
}
