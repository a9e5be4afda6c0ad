import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, expect, it } from 'vitest';
import { graphqlPost } from './graphql-post.ts';

let reply = { status: 200, body: '' };
const seen: (string | undefined)[] = [];
// Never hangs up on an idle connection: a test that was halted may be about to use it.
const server = createServer({ keepAliveTimeout: 0 }, (request, response) => {
  seen.push(request.headers.authorization);
  response.writeHead(reply.status).end(reply.body);
});
await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening));
const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/graphql`;
afterAll(() => server.close());

const errors = [{ message: 'no access', path: ['vandRel', 'instance'] }, {}];

it.each([
  ['errors, even with data and success', 200, { errors, data: {} }, 'no access (path: vandRel.instance) unknown error'],
  ['the text of a gateway', 401, { errors: 'not allowed' }, 'not allowed'],
  ['a status without a body', 502, '', 'HTTP 502'],
  ['an empty success', 200, ' ', 'response carried no data'],
  ['a page in place of an answer', 200, '<html>', 'malformed response (HTTP 200)'],
  ['JSON that is no answer', 401, '"no"', 'malformed response (HTTP 401)'],
])('fails for %s', async (_case, status, body, message) => {
  reply = { status, body: typeof body === 'string' ? body : JSON.stringify(body) };
  await expect(graphqlPost(address, 'secret', '{ a }')).rejects.toMatchObject({
    name: 'SaasApiError',
    status,
    message,
  });
});

it('tells who asks only with a token', async () => {
  reply = { status: 200, body: '{"data":{"a":1}}' };
  seen.length = 0;
  expect(await graphqlPost(address, 'secret', '{ a }')).toEqual({ a: 1 });
  await graphqlPost(address, undefined, '{ a }');
  expect(seen).toEqual(['Bearer secret', undefined]);
});

it('says which address it could not reach, without the secrets in it', async () => {
  await expect(graphqlPost('http://me:secret@127.0.0.1:1/graphql?key=s', undefined, '{ a }')).rejects.toMatchObject({
    status: 0,
    message: expect.stringMatching(/^could not reach http:\/\/127\.0\.0\.1:1\/graphql: ./),
  });
});
