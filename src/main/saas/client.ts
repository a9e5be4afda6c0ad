import { messageOf } from '../../shared/error-message.ts';
import { dropAccessToken, getAccessToken, getAuthState } from '../auth/session.ts';
import { ACCOUNT_API_URL } from '../service-settings.ts';
import { graphqlPost, SaasApiError } from './graphql-post.ts';

const apiUrl = ACCOUNT_API_URL.trim().replace(/\/+$/, '');

export const saasConfigured = apiUrl !== '';

/** Nobody is signed in, or the build knows no account API: there is nothing to ask. */
export class SaasUnavailableError extends Error {
  override readonly name = 'SaasUnavailableError';
}

/** For the account's API and the cloud instances alone. */
export async function accountToken(): Promise<string> {
  const token = await getAccessToken().catch((error) => {
    // The account is still held: "not signed in" would empty lists that are as true as before.
    throw new SaasApiError(0, messageOf(error));
  });
  if (token === undefined) throw new SaasUnavailableError('not signed in');
  return token;
}

/** Asks the account's API for the signed-in account. */
export async function saasGraphql<Data>(document: string, variables?: object): Promise<Data> {
  if (!saasConfigured) throw new SaasUnavailableError('this build carries no SaaS API configuration');
  const asker = getAuthState().account?.email;
  const token = await accountToken();
  const answer = await graphqlPost<Data>(apiUrl, token, document, variables).catch((error) => {
    if (error instanceof SaasApiError && error.status === 401) dropAccessToken(token);
    throw error;
  });
  // What takes several calls would go on in the name of whoever has signed in since.
  if (getAuthState().account?.email !== asker) throw new SaasApiError(0, 'the account has changed meanwhile');
  return answer;
}

/** For documents that ask for one thing below one area, as `{ organizations { users } }` does: gives that thing. */
export async function saasField<Answer>(document: string, variables?: object): Promise<Answer> {
  const [area] = Object.values(await saasGraphql<Record<string, Record<string, Answer>>>(document, variables));
  return Object.values(area ?? {})[0] as Answer;
}
