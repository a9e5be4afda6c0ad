/*
 * Runs an OpenID Connect provider in which a person is chosen from a list instead of proving who
 * they are. An authorization request leads to the choice page, whose links come back with a
 * person's id or a refusal, and from that the provider finishes the interaction and later gives
 * out tokens. The provider's state lives in one object that the caller owns, changed in place and
 * followed by a call to save. The same state lets an access token be traced back to its person.
 */
import { generateKeyPairSync } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { type Adapter, type AdapterPayload, Provider } from 'oidc-provider';
import type { Person } from './account-state.ts';

const DAY_SECONDS = 86_400;

/** Sessions, grants and tokens, by model and id. */
export type SignIns = Record<string, AdapterPayload>;

/** Keeps them where the caller does, so that a restart signs nobody out. */
const keptIn =
  (signIns: SignIns, save: () => void) =>
  (model: string): Adapter => ({
    async upsert(id, payload) {
      // One object holds the entries of several models, so the key carries both: a Session with
      // the id abc lies under `Session:abc`.
      signIns[`${model}:${id}`] = payload;
      save();
    },
    find: async (id) => signIns[`${model}:${id}`],
    findByUid: async (uid) =>
      Object.entries(signIns).find(([key, payload]) => key.startsWith(`${model}:`) && payload.uid === uid)?.[1],
    findByUserCode: async () => undefined,
    async consume(id) {
      // In seconds, as the provider's other times are. The entry has to exist, or this throws.
      signIns[`${model}:${id}`]!.consumed = Math.floor(Date.now() / 1000);
      save();
    },
    async destroy(id) {
      delete signIns[`${model}:${id}`];
      save();
    },
    async revokeByGrantId(grantId) {
      // Entries of different models can belong to one grant, so the search isn't limited to this
      // adapter's model. Object.entries gives a list of its own, which makes deleting during the
      // loop harmless.
      for (const [key, payload] of Object.entries(signIns)) if (payload.grantId === grantId) delete signIns[key];
      save();
    },
  });

interface SignInOptions {
  issuer: string;
  clientId: string;
  redirectUris: string[];
  /** How long an access token lives. */
  tokenSeconds: number;
  /**
   * Looked up again for each sign-in and token, so a change to this array takes effect at once.
   */
  people: Person[];
  signIns: SignIns;
  save(): void;
  /** Hears what was posted, before the answer goes out. */
  onForm(request: IncomingMessage, form: Record<string, unknown>): void;
}

/** A real sign-in server, whose page asks for no password but who somebody wants to be. */
export function signInServer(options: SignInOptions) {
  const { issuer, clientId, redirectUris, tokenSeconds, people, signIns, save, onForm } = options;
  // Made anew for each server: an ID token signed before a restart doesn't verify against the new
  // key.
  const signingKey = generateKeyPairSync('rsa', { modulusLength: 2048 }).privateKey.export({ format: 'jwk' });
  const provider = new Provider(issuer, {
    clients: [
      {
        client_id: clientId,
        token_endpoint_auth_method: 'none',
        application_type: 'native',
        grant_types: ['authorization_code', 'refresh_token'],
        redirect_uris: redirectUris,
      },
    ],
    routes: { authorization: '/oauth2/authorize', token: '/oauth2/token', revocation: '/oauth2/revoke' },
    scopes: ['openid', 'email', 'profile', 'aws.cognito.signin.user.admin'],
    claims: { openid: ['sub', 'token_use'], email: ['email'], profile: ['name'] },
    conformIdTokenClaims: false,
    rotateRefreshToken: false,
    // By default the provider would want the scope offline_access for this, which isn't among the
    // scopes above.
    issueRefreshToken: async () => true,
    features: {
      revocation: { enabled: true, allowedPolicy: async () => true },
      devInteractions: { enabled: false },
    },
    ttl: {
      AccessToken: tokenSeconds,
      IdToken: 3600,
      RefreshToken: 30 * DAY_SECONDS,
      Grant: 30 * DAY_SECONDS,
      Session: DAY_SECONDS,
      Interaction: 3600,
    },
    jwks: { keys: [{ ...signingKey, kid: 'signing', use: 'sig', alg: 'RS256' }] },
    cookies: { keys: ['account-service'] },
    adapter: keptIn(signIns, save),
    async findAccount(_context, id) {
      const person = people.find((one) => one.id === id);
      if (!person) return undefined;
      const { email, name } = person;
      return { accountId: id, claims: async () => ({ sub: id, token_use: 'id', email, name }) };
    },
    interactions: { url: (_context, { uid }) => `/sign-in/${uid}` },
  });
  // The form and the answer's body exist only once the provider has done its work, hence the await
  // of next first. The answer is sent after this function ends, so the body can still be changed
  // here.
  provider.use(async (context, next) => {
    await next();
    if (context.method === 'POST') onForm(context.req, context.oidc?.body ?? {});
    // The service that it stands for gives no new refresh token on a refresh.
    if (context.oidc?.params?.grant_type === 'refresh_token') delete context.body.refresh_token;
  });
  const answerOauth = provider.callback();

  return {
    /** Who has this access token. */
    async viewerOf(authorization = ''): Promise<Person | undefined> {
      // Without a header this looks for an empty token, and the result is undefined.
      const token = await provider.AccessToken.find(authorization.replace(/^Bearer /, ''));
      return people.find(({ id }) => id === token?.accountId);
    },

    async answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
      // `/sign-in/u1/anna` gives the page sign-in, the uid u1 and the choice anna; without the
      // last part the list is shown.
      const [, page, uid, choice] = request.url?.split('/') ?? [];
      // Whoever signed in last time doesn't have to be the one now.
      if (request.url?.startsWith('/oauth2/authorize?')) delete request.headers.cookie;
      if (page !== 'sign-in') return answerOauth(request, response);
      if (!choice) {
        response.writeHead(200, { 'content-type': 'text/html; charset=utf-8' }).end(choicePage(uid ?? '', people));
        return;
      }
      // The provider finds the interaction by the browser's cookie, so the choice must come from
      // the browser that began to sign in.
      const { params } = await provider.interactionDetails(request, response);
      if (choice === 'decline') return provider.interactionFinished(request, response, { error: 'access_denied' });
      // The grant covers the whole scope that was asked for, so that no question of consent is
      // left. It has to be saved first, as the result names it by id.
      const grant = new provider.Grant({ accountId: choice, clientId });
      grant.addOIDCScope(String(params.scope));
      await provider.interactionFinished(request, response, {
        login: { accountId: choice },
        consent: { grantId: await grant.save() },
      });
    },
  };
}

function choicePage(uid: string, people: Person[]): string {
  const choices = people.map(
    ({ id, name, about }) => `<li><a href="/sign-in/${uid}/${id}">${name}</a> <small>${about}</small>`,
  );
  return `<!doctype html>
    <title>Sign In</title>
    <meta name="color-scheme" content="light dark">
    <style>body { font: 16px/2 system-ui; margin: 3rem auto; width: 26rem } ul { padding: 0; list-style: none }</style>
    <h1>Sign In As</h1>
    <ul>${choices.join('')}</ul>
    <a href="/sign-in/${uid}/decline">Decline</a>`;
}
