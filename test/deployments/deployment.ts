import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';

export const CLIENT = { clientId: 'workbench', clientSecret: 'client secret: 100 %' };

export interface Answer {
  status: number;
  body: string;
  type?: string;
  location?: string;
  /** Seconds. */
  retryAfter?: number;
}

/** Instead of a good answer: another one, or nothing at all. */
export type Fault = Answer | 'silence';

export const WEB_PAGE: Answer = { status: 200, type: 'text/html', body: '<!doctype html><h1>Welcome</h1>' };
export const NO_INTROSPECTION: Answer = {
  status: 200,
  body: JSON.stringify({
    errors: [{ message: 'GraphQL introspection is not allowed, but the query contained __type' }],
  }),
};

export type Deployment = Awaited<ReturnType<typeof startDeployment>>;

interface Options {
  /** Any free one when left out. */
  port?: number;
  /** How long a token lives. */
  tokenSeconds?: number;
  /** Anybody may ask, without a token. */
  isOpen?: boolean;
  /** Decides who may ask, in place of the tokens of its own. */
  admits?(authorization: string | undefined): Promise<boolean>;
}

/** Puts a GraphQL service behind a token endpoint of its own, as whoever runs one for others does. */
export async function startDeployment(answer: (body: string) => Promise<Answer>, options: Options = {}) {
  const { port = 0, tokenSeconds = 3600, isOpen = false } = options;
  const valid = new Set<string>();
  const { admits = async (authorization = '') => isOpen || valid.has(authorization.replace('Bearer ', '')) } = options;
  /** What each request said about who asks, the oldest first: of the token endpoint and of the service. */
  const authorizations = { token: [] as (string | undefined)[], graphql: [] as (string | undefined)[] };
  const faults: { token?: Fault | undefined; graphql?: Fault | undefined } = {};
  const basic = `Basic ${btoa(Object.values(CLIENT).map(encodeURIComponent).join(':'))}`;

  function tokenFor(authorization: string | undefined, body: string): Answer {
    if (authorization !== basic) return { status: 401, body: '{"error":"invalid_client"}' };
    if (body !== 'grant_type=client_credentials') return { status: 400, body: '{"error":"unsupported_grant_type"}' };
    const token = randomUUID();
    valid.add(token);
    return { status: 200, body: JSON.stringify({ access_token: token, expires_in: tokenSeconds }) };
  }

  async function answerTo(path: 'token' | 'graphql', authorization: string | undefined, body: string) {
    const fault = faults[path];
    if (fault) return fault;
    if (path === 'token') return tokenFor(authorization, body);
    return (await admits(authorization)) ? answer(body) : { status: 401, body: '' };
  }

  function send(response: ServerResponse, { status, body, type = 'application/json', ...more }: Answer): void {
    if (more.location !== undefined) response.setHeader('location', more.location);
    if (more.retryAfter !== undefined) response.setHeader('retry-after', more.retryAfter);
    response.writeHead(status, { 'content-type': type }).end(body);
  }

  const server = createServer(async (request, response) => {
    const path = request.url === '/token' ? 'token' : 'graphql';
    const { authorization } = request.headers;
    authorizations[path].push(authorization);
    const given = await answerTo(path, authorization, await text(request));
    if (given !== 'silence') send(response, given);
  });
  // A caller who was halted meanwhile would send his next request to a connection that has just been closed.
  server.keepAliveTimeout = 0;
  await once(server.listen(port, '127.0.0.1'), 'listening');
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  return {
    apiUrl: `${address}/graphql`,
    tokenUrl: `${address}/token`,
    authorizations,
    faults,
    /** All tokens so far are refused from now on. */
    revokeTokens: () => valid.clear(),
    close(): void {
      server.closeAllConnections();
      server.close();
    },
  };
}
