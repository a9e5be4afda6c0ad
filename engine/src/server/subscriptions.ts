import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { useServer as serveOperations } from 'graphql-ws/use/ws';
import { WebSocketServer } from 'ws';
import type { GraphQLService } from './graphql-service.ts';
import { MAX_BODY } from './http-server.ts';

/** The WebSocket side of the endpoint: all kinds of operations, of which only subscriptions need it. */
export function subscriptionServer(service: Pick<GraphQLService, 'check'>) {
  const sockets = new WebSocketServer({ noServer: true, maxPayload: MAX_BODY });
  const server = serveOperations({ onSubscribe: (_context, _id, request) => service.check(request) }, sockets);
  return {
    upgrade: (request: IncomingMessage, socket: Duplex, head: Buffer): void =>
      sockets.handleUpgrade(request, socket, head, (client) => sockets.emit('connection', client, request)),
    close: (): void => void server.dispose(),
  };
}
