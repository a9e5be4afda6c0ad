import { messageOf } from '../../shared/error-message.ts';
import { givenText } from '../../shared/given-text.ts';
import { isObject } from '../../shared/is-object.ts';
import { request } from '../internet/request.ts';
import { log } from '../logger.ts';
import { parsedJson } from '../parsed-json.ts';
import { withoutSecret } from '../without-secret.ts';

/** A token that ends this soon may have ended when it arrives. One that lives no longer serves for half of its life. */
const MARGIN_MS = 60_000;
const DEFAULT_LIFETIME_SECONDS = 3600;
const MAX_DETAIL_LENGTH = 200;

/** The token endpoint has refused, or could not be reached. */
export class ClientCredentialsError extends Error {
  override readonly name = 'ClientCredentialsError';
  /** That of the answer; 0 when none came. */
  readonly status: number;

  constructor(status: number, message: string) {
    super(message);
    this.status = status;
  }
}

export interface OAuthClient {
  readonly tokenUrl: string;
  readonly clientId: string;
  /** Asked for each token: a secret that was changed serves with the next one. */
  secret(): Promise<string>;
}

interface Token {
  readonly text: string;
  readonly goodUntil: number;
}

/**
 * Gets the tokens of one client, and keeps them to itself: those of a client that somebody only tries out serve nobody
 * else, and end with it. All who need a new one wait for the same. A token that was refused isn't given again.
 */
export function clientTokens(client: OAuthClient): (refused?: string) => Promise<string> {
  let current: Token | undefined;
  let minting: Promise<Token> | undefined;
  return async (refused) => {
    if (current && current.text !== refused && current.goodUntil > Date.now()) return current.text;
    minting ??= mint(client).finally(() => {
      minting = undefined;
    });
    current = await minting;
    return current.text;
  };
}

async function mint({ tokenUrl, clientId, secret }: OAuthClient): Promise<Token> {
  const clientSecret = await secret();
  const credentials = Buffer.from([clientId, clientSecret].map(encodeURIComponent).join(':')).toString('base64');
  const response = await request(tokenUrl, {
    headers: {
      'content-type': 'application/x-www-form-urlencoded',
      authorization: `Basic ${credentials}`,
      accept: 'application/json',
    },
    body: new URLSearchParams({ grant_type: 'client_credentials' }),
  }).catch((error) => {
    throw new ClientCredentialsError(0, `could not reach the token endpoint: ${messageOf(error)}`);
  });
  const { status, ok } = response;
  const received = await response.text();
  const parsed = parsedJson(received);
  const answer = isObject(parsed) ? parsed : {};
  if (!ok) {
    const told = givenText(answer.error_description) ?? givenText(answer.error) ?? received;
    // Before it is cut: half of a secret is one, too.
    const detail = withoutSecret(told, clientSecret, { also: credentials }).slice(0, MAX_DETAIL_LENGTH);
    throw new ClientCredentialsError(status, `the token endpoint answered ${status}${detail && `: ${detail}`}`);
  }
  const text = givenText(answer.access_token);
  if (!text) throw new ClientCredentialsError(status, 'the token endpoint answered without an access_token');
  const { expires_in: given } = answer;
  const seconds = typeof given === 'number' && given > 0 ? given : DEFAULT_LIFETIME_SECONDS;
  log.info(`[external] got a token of ${seconds} s from ${new URL(tokenUrl).host}`);
  const lifetime = seconds * 1000;
  return { text, goodUntil: Date.now() + Math.max(lifetime - MARGIN_MS, lifetime / 2) };
}
