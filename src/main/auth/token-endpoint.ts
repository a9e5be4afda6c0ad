/*
 * Trades a sign-in code or a refresh token for a set of tokens, and asks the service to revoke a
 * refresh token. Each exported call posts a form through `postForm`, which sorts failures into two
 * error classes, and `toTokenSet` then checks the answer and works out the expiry. The class
 * matters to `session.ts`: a `TokenEndpointError` during a refresh signs the user out, while
 * another `AuthFlowError` leaves the session in place.
 */
import { messageOf } from '../../shared/error-message.ts';
import { givenText } from '../../shared/given-text.ts';
import { isObject } from '../../shared/is-object.ts';
import { request } from '../internet/request.ts';
import { isRetryable } from '../internet/retries.ts';
import { parsedJson } from '../parsed-json.ts';
import { authConfig } from './auth-config.ts';
import { AuthFlowError, TokenEndpointError } from './errors.ts';

export interface TokenSet {
  accessToken: string;
  idToken: string;
  refreshToken: string;
  /** In milliseconds since the epoch. */
  expiresAt: number;
}

const DEFAULT_LIFETIME_SECONDS = 3600;

/** What a token endpoint calls its refusals. */
const OAUTH_ERRORS: ReadonlySet<string> = new Set([
  'invalid_request',
  'invalid_client',
  'invalid_grant',
  'unauthorized_client',
  'unsupported_grant_type',
  'invalid_scope',
]);

async function postForm(path: string, fields: Record<string, string>): Promise<Record<string, unknown>> {
  const response = await request(authConfig.domain + path, { body: new URLSearchParams(fields) }).catch((error) => {
    throw new AuthFlowError('network', 'could not reach the sign-in service', messageOf(error));
  });
  const received = (await response.text()).trim();
  const answer = parsedJson(received);
  // A page in place of the answer is often that of a hotel's network.
  if (response.ok && received && answer === undefined) throw new AuthFlowError('network', 'malformed token response');
  // An empty body on success ends up as an empty object. That is enough for a revocation, while
  // `toTokenSet` rejects it for its missing tokens.
  const known = isObject(answer) ? answer : {};
  if (response.ok) return known;
  const refusal = new TokenEndpointError(
    givenText(known.error) ?? `http_${response.status}`,
    givenText(known.error_description),
  );
  // A gateway on the way may answer anything else, and the session still holds.
  const isRefused = [400, 401].includes(response.status) || OAUTH_ERRORS.has(refusal.oauthError);
  // A 403 with `invalid_grant` counts as a refusal through its text, a bare 403 does not. A status
  // that `isRetryable` accepts is no refusal, whatever the body says.
  if (isRefused && !isRetryable(response.status)) throw refusal;
  throw new AuthFlowError(refusal.code, refusal.message, refusal.detail);
}

/** A refresh brings no new refresh token: the one that it was made with stays. */
function toTokenSet(answer: Record<string, unknown>, currentRefreshToken?: string): TokenSet {
  const accessToken = givenText(answer.access_token);
  const idToken = givenText(answer.id_token);
  const refreshToken = givenText(answer.refresh_token) ?? currentRefreshToken;
  if (!accessToken || !idToken || !refreshToken) throw new AuthFlowError('unknown', 'token response is missing tokens');
  // Without `expires_in` the token counts for 3600 s, so `expiresAt` lies 3,600,000 ms ahead.
  const lifetimeSeconds = Number(answer.expires_in ?? DEFAULT_LIFETIME_SECONDS);
  return { accessToken, idToken, refreshToken, expiresAt: Date.now() + lifetimeSeconds * 1000 };
}

export async function exchangeCode(code: string, redirectUri: string, verifier: string): Promise<TokenSet> {
  const answer = await postForm('/oauth2/token', {
    grant_type: 'authorization_code',
    client_id: authConfig.clientId,
    code,
    redirect_uri: redirectUri,
    code_verifier: verifier,
  });
  // No fallback here: a first sign-in without a refresh token in its answer fails.
  return toTokenSet(answer);
}

export async function refreshTokens(refreshToken: string): Promise<TokenSet> {
  const answer = await postForm('/oauth2/token', {
    grant_type: 'refresh_token',
    client_id: authConfig.clientId,
    refresh_token: refreshToken,
  });
  // When the answer brings no new refresh token, the same one comes back, and `session.ts` sees by
  // comparing that there is nothing to store.
  return toTokenSet(answer, refreshToken);
}

/** Ends the sign-in on the service's side, too. */
export async function revokeToken(refreshToken: string): Promise<void> {
  await postForm('/oauth2/revoke', { client_id: authConfig.clientId, token: refreshToken });
}
