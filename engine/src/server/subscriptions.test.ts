/*
 * Opens a real WebSocket, starts an operation that never ends, drops the connection and expects
 * the operation's caller to be told.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { parse } from 'graphql';
import { expect, it } from 'vitest';
import { WebSocket } from 'ws';
import type { Caller } from './engine-calls.ts';
import { subscriptionServer } from './subscriptions.ts';
import { UntakenAnswers } from './untaken-answers.ts';

it('tells what is under way over a socket when its caller has left', async () => {
  const asked = Promise.withResolvers<Caller>();
  const sockets = subscriptionServer(
    {
      check: () => ({ document: parse('{ __typename }') }) as never,
      execute({ contextValue }) {
        asked.resolve(contextValue as Caller);
        // Never settles, so the operation is still under way when the client goes.
        return new Promise(() => {});
      },
    },
    new UntakenAnswers(),
  );
  const http = createServer().on('upgrade', sockets.upgrade).listen(0, '127.0.0.1');
  await once(http, 'listening');
  const client = new WebSocket(`ws://127.0.0.1:${(http.address() as AddressInfo).port}`, 'graphql-transport-ws');
  await once(client, 'open');
  client.send('{"type":"connection_init"}');
  // Waits for the acknowledgement: the protocol lets a server close a socket that subscribes
  // before it.
  await once(client, 'message');
  client.send('{"type":"subscribe","id":"1","payload":{"query":"{ __typename }"}}');

  const caller = await asked.promise;
  const gone = new Promise<void>((resolve) => void caller.whenGone(resolve));
  // Cuts the connection without a closing handshake, after the listener above is in place.
  client.terminate();
  await expect(gone).resolves.toBeUndefined();
  sockets.close();
  http.close();
});
