import type { AuthAccount } from '../../shared/ipc-contracts/preferences.ts';
import { isObject } from '../../shared/is-object.ts';
import { parsedJson } from '../parsed-json.ts';
import { AuthFlowError } from './errors.ts';

// The signature is not verified: the token comes from the service itself, over a connection that names it.

/** Errors never quote the token. */
function decodeJwtPayload(token: string): Record<string, unknown> {
  const parts = token.split('.');
  if (parts.length !== 3 || !parts[1]) throw new Error('malformed token');
  const claims = parsedJson(Buffer.from(parts[1], 'base64url').toString('utf8'));
  if (!isObject(claims)) throw new Error('malformed token payload');
  return claims;
}

const trimmed = (claim: unknown) => (typeof claim === 'string' ? claim.trim() : '');

/** The account that the token is for; throws for one of another service, client or kind, and for an old one. */
export function accountFromIdToken(
  token: string,
  { issuer, clientId }: { issuer: string; clientId: string },
  now = Date.now(),
): AuthAccount {
  const claims = decodeJwtPayload(token);
  if (claims.iss !== issuer) throw new Error('id token issued by an unexpected issuer');
  if (![claims.aud].flat().includes(clientId)) throw new Error('id token issued for a different app client');
  if (claims.token_use !== undefined && claims.token_use !== 'id') throw new Error('not an id token');
  if (typeof claims.exp !== 'number' || claims.exp * 1000 <= now) {
    // It has just been made: the clock of this computer is ahead.
    throw new AuthFlowError('clock', 'id token is expired', new Date(now).toString());
  }
  const email = trimmed(claims.email);
  if (!email) throw new Error('id token carries no email address');
  const fullName = [trimmed(claims.given_name), trimmed(claims.family_name)].filter(Boolean).join(' ');
  return { name: trimmed(claims.name) || fullName || email, email };
}

/** The way of signing in that the person chose, such as "google". */
export function providerOf(idToken: string): string {
  try {
    const [identity] = [decodeJwtPayload(idToken).identities].flat();
    const provider = isObject(identity) ? trimmed(identity.providerName) : '';
    return provider.toLowerCase() || 'cognito';
  } catch {
    return 'cognito';
  }
}
