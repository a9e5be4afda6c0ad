import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { useServer as serveOperations } from 'graphql-ws/use/ws';
import { type WebSocket, WebSocketServer } from 'ws';
import { type Caller, callerOn } from './engine-calls.ts';
import type { GraphQLService } from './graphql-service.ts';
import { MAX_BODY } from './http-server.ts';
import type { UntakenAnswers } from './untaken-answers.ts';

/** What is answered in one turn leaves in one write: each takes longer than the answer to a submission. */
function gatherWrites({ extra }: { extra: { request: IncomingMessage } }): void {
  const { socket } = extra.request;
  socket.cork();
  setImmediate(() => socket.uncork());
}

/** An answer to somebody who has gone is no failure: each of the thousands under way would be logged as one. */
function watchAnswers(client: WebSocket, untaken: UntakenAnswers): void {
  const send = client.send.bind(client);
  client.send = (data: string, onSent?: unknown) => {
    const taken = untaken.add(data.length, () => client.terminate());
    send(data, () => {
      taken();
      if (typeof onSent === 'function') onSent();
    });
  };
}

/** The WebSocket side of the endpoint: subscriptions need it, and jobs of thousands of requests are faster over it. */
export function subscriptionServer(service: Pick<GraphQLService, 'check' | 'execute'>, untaken: UntakenAnswers) {
  const sockets = new WebSocketServer({ noServer: true, maxPayload: MAX_BODY });
  const callers = new WeakMap<WebSocket, Caller>();
  const server = serveOperations(
    {
      onSubscribe: (_context, _id, request) => service.check(request),
      context: ({ extra }) => callers.get(extra.socket),
      execute: service.execute,
      onNext: gatherWrites,
      onComplete: gatherWrites,
    },
    sockets,
  );
  return {
    upgrade: (request: IncomingMessage, socket: Duplex, head: Buffer): void =>
      sockets.handleUpgrade(request, socket, head, (client) => {
        callers.set(client, callerOn(client));
        watchAnswers(client, untaken);
        sockets.emit('connection', client, request);
      }),
    close: (): void => void server.dispose(),
  };
}
