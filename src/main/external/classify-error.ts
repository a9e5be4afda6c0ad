import { messageOf } from '../../shared/error-message.ts';
import type { ExternalError, ExternalErrorCode } from '../../shared/external-state.ts';
import { SaasUnavailableError } from '../saas/client.ts';
import { isRedirect, MALFORMED, SaasApiError } from '../saas/graphql-post.ts';
import { KeyringClosedError } from '../shell/credential-encryption.ts';
import { ClientCredentialsError } from './client-credentials.ts';
import { NoIntrospectionError } from './introspection.ts';
import { MissingSecretError } from './target.ts';

/** Why an instance can't be connected to, for the page to put into words. */
export function classifyExternalError(error: unknown): ExternalError {
  return { code: codeOf(error), detail: messageOf(error) };
}

function codeOf(error: unknown): ExternalErrorCode {
  if (error instanceof MissingSecretError) return 'no-secret';
  if (error instanceof KeyringClosedError) return 'keyring-closed';
  if (error instanceof ClientCredentialsError) {
    if (error.status === 0) return 'unreachable';
    if (error.status === 429) return 'busy';
    return error.status === 400 || error.status === 401 ? 'bad-credentials' : 'unknown';
  }
  if (error instanceof NoIntrospectionError) return 'no-introspection';
  if (error instanceof SaasUnavailableError) return error.message.includes('signed in') ? 'not-signed-in' : 'unknown';
  if (!(error instanceof SaasApiError)) return 'no-schema';
  const { status, message } = error;
  if (status === 0) return 'unreachable';
  if (status === 401 || status === 403) return 'unauthorized';
  if (status === 429) return 'busy';
  if (isRedirect(status)) return 'redirected';
  // A page in place of an answer; one of a gateway whose service is down says nothing about the address.
  return status === 404 || (status < 500 && message.startsWith(MALFORMED)) ? 'no-graphql' : 'unknown';
}
