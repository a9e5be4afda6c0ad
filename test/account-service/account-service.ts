import { once } from 'node:events';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { dirname, join } from 'node:path';
import { text } from 'node:stream/consumers';
import { buildSchema, graphql } from 'graphql';
import { type AccountState, firstState, type Person } from './account-state.ts';
import { analyticsApi } from './analytics-api.ts';
import { configurations } from './configurations.ts';
import { downloads } from './downloads.ts';
import { instancesApi } from './instances-api.ts';
import { organizationsApi } from './organizations-api.ts';
import { type SignIns, signInServer } from './sign-in-server.ts';

const REGION = 'eu-west-1';
const POOL = `${REGION}_AbCdEfGhI`;
const CLIENT_ID = 'abcdefghijklmnopqrstuvwxy';
const API_PATH = '/graphql';
const DOWNLOADS_PATH = '/downloads/';

const schema = buildSchema(readFileSync(join(import.meta.dirname, 'account-schema.graphql'), 'utf8'));

interface Options {
  /** Any free one when left out. */
  port?: number;
  /** Where the browser may bring its answer. Test files run at once: each names its own. */
  redirectPorts?: number[];
  /** How long an access token lives: one of a minute or less is refreshed at each call. */
  tokenSeconds?: number;
  /** Where instances are reached, by their ids. */
  instanceUrls?: Record<string, string>;
  /** Keeps all there is over a restart, sign-ins included. */
  file?: string;
}

export interface Asked {
  path: string;
  authorization?: string;
  /** A form as JSON, too. */
  body: string;
}

/** What comes in place of an answer: another one, nothing at all, or the real one as soon as the promise is kept. */
type PlannedAnswer = { status: number; body?: string } | 'silence' | Promise<unknown>;

export type AccountService = Awaited<ReturnType<typeof startAccountService>>;

const REDIRECT_PORTS = [53682, 53683, 53684, 53685];
const redirectUrisOf = (ports: number[]) => ports.map((port) => `http://localhost:${port}/callback`);

/** For the program's environment. */
export const accountServiceEnv = (port: number, redirectPorts = REDIRECT_PORTS) => ({
  VANDREL_SIGN_IN_URL: `http://127.0.0.1:${port}`,
  VANDREL_SIGN_IN_REGION: REGION,
  VANDREL_SIGN_IN_POOL: POOL,
  VANDREL_SIGN_IN_CLIENT_ID: CLIENT_ID,
  VANDREL_SIGN_IN_REDIRECTS: redirectUrisOf(redirectPorts).join(),
  VANDREL_ACCOUNT_API_URL: `http://127.0.0.1:${port}${API_PATH}`,
});

/** The sign-in server and the account's API on one port of this computer: real servers, and people to sign in as. */
export async function startAccountService(options: Options = {}) {
  const { port = 0, redirectPorts = REDIRECT_PORTS, tokenSeconds = 3600, file } = options;
  const kept: { state: AccountState; signIns: SignIns } =
    file && existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : { state: firstState(), signIns: {} };
  for (const instance of kept.state.instances) instance.apiUrl = options.instanceUrls?.[instance.id];
  function save(): void {
    if (!file) return;
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, JSON.stringify(kept));
  }

  const files = downloads(DOWNLOADS_PATH);
  const offer = (content: Parameters<typeof files.offer>[0]) => `http://127.0.0.1:${ownPort()}${files.offer(content)}`;
  const analytics = analyticsApi(offer);
  const configs = configurations(offer);
  const requests: Asked[] = [];
  const planned: { path: string; holds: string; answer: PlannedAnswer }[] = [];
  const askedIn = new WeakMap<IncomingMessage, Asked>();
  const signIn = signInServer({
    issuer: `https://cognito-idp.${REGION}.amazonaws.com/${POOL}`,
    clientId: CLIENT_ID,
    redirectUris: redirectUrisOf(redirectPorts),
    tokenSeconds,
    people: kept.state.people,
    signIns: kept.signIns,
    save,
    onForm: (request, form) => Object.assign(askedIn.get(request)!, { body: JSON.stringify(form) }),
  });

  async function answerApi(viewer: Person | undefined, body: string, response: ServerResponse): Promise<void> {
    if (!viewer) {
      response.writeHead(401).end();
      return;
    }
    const { query, variables } = JSON.parse(body);
    const rootValue = {
      profile: { role: viewer.isPlatformAdmin ? 'ADMIN' : null },
      vandRel: instancesApi(kept.state, viewer, analytics, configs),
      organizations: organizationsApi(kept.state, viewer),
    };
    const result = await graphql({ schema, source: query, rootValue, variableValues: variables });
    save();
    response.writeHead(200, { 'content-type': 'application/json' }).end(JSON.stringify(result));
  }

  const server = createServer(async (request, response) => {
    const { url: path = '', headers } = request;
    const asked: Asked = { path, authorization: headers.authorization, body: '' };
    requests.push(asked);
    askedIn.set(request, asked);
    if (path === API_PATH) asked.body = await text(request);
    const plan = planned.find((one) => path.startsWith(one.path) && asked.body.includes(one.holds));
    if (plan) {
      planned.splice(planned.indexOf(plan), 1);
      if (plan.answer === 'silence') return;
      if ('status' in plan.answer) {
        response.writeHead(plan.answer.status).end(plan.answer.body);
        return;
      }
      await plan.answer;
    }
    if (path.startsWith(files.path)) await files.answer(request, response);
    else if (path === API_PATH) await answerApi(await signIn.viewerOf(headers.authorization), asked.body, response);
    else await signIn.answer(request, response);
  });
  // A caller who was halted meanwhile would send his next request to a connection that has just been closed.
  server.keepAliveTimeout = 0;
  const ownPort = () => (server.address() as AddressInfo).port;
  await once(server.listen(port, '127.0.0.1'), 'listening');

  return {
    env: accountServiceEnv(ownPort(), redirectPorts),
    state: kept.state,
    /** Give an instance its `tables`, and `planNext` what becomes of a query. */
    analytics,
    /** Who has this access token: the account's instances ask so, too. */
    viewerOf: signIn.viewerOf,
    /** How instances are configured, by their ids, where it is otherwise than usual. */
    configs: configs.changed,
    /** Sessions, codes and tokens, by their kind and value. */
    signIns: kept.signIns,
    /** All that were made, the oldest first. */
    requests,
    /**
     * Plans the answer to the next request whose path begins so, and whose body holds the text: whatever else the page
     * reads meanwhile is answered as ever.
     */
    answerNext: (path: string, answer: PlannedAnswer, holds = '') => void planned.push({ path, holds, answer }),
    close(): void {
      server.closeAllConnections();
      server.close();
    },
  };
}
