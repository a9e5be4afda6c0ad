import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { useServer as serveOperations } from 'graphql-ws/use/ws';
import { type WebSocket, WebSocketServer } from 'ws';
import type { GraphQLService } from './graphql-service.ts';
import { MAX_BODY } from './http-server.ts';

/** What is answered in one turn leaves in one write: each takes longer than the answer to a submission. */
function gatherWrites({ extra }: { extra: { request: IncomingMessage } }): void {
  const { socket } = extra.request;
  socket.cork();
  setImmediate(() => socket.uncork());
}

/** An answer to somebody who has gone is no failure: each of the thousands under way would be logged as one. */
function ignoreLostAnswers(client: WebSocket): void {
  const send = client.send.bind(client);
  client.send = (data: string, onSent?: unknown) => send(data, () => typeof onSent === 'function' && onSent());
}

/** The WebSocket side of the endpoint: subscriptions need it, and jobs of thousands of requests are faster over it. */
export function subscriptionServer(service: Pick<GraphQLService, 'check' | 'execute'>) {
  const sockets = new WebSocketServer({ noServer: true, maxPayload: MAX_BODY });
  const server = serveOperations(
    {
      onSubscribe: (_context, _id, request) => service.check(request),
      execute: service.execute,
      onNext: gatherWrites,
      onComplete: gatherWrites,
    },
    sockets,
  );
  return {
    upgrade: (request: IncomingMessage, socket: Duplex, head: Buffer): void =>
      sockets.handleUpgrade(request, socket, head, (client) => {
        ignoreLostAnswers(client);
        sockets.emit('connection', client, request);
      }),
    close: (): void => void server.dispose(),
  };
}
