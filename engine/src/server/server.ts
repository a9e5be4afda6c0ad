import type { Engine } from '../engine.ts';
import type { UseCase } from '../record.ts';
import { graphQLService } from './graphql-service.ts';
import { type HttpServer, startHttpServer } from './http-server.ts';
import { operationsOf } from './operations.ts';
import { schemaOf } from './schema.ts';
import { subscriptionServer } from './subscriptions.ts';

interface Settings {
  port: number;
  useCase: UseCase;
  isPlaceholder(text: string): boolean;
}

/** Serves the engine's GraphQL endpoint on loopback. */
export async function startServer(engine: Engine, { port, useCase, isPlaceholder }: Settings): Promise<HttpServer> {
  const schema = schemaOf(useCase);
  const service = graphQLService(schema, operationsOf(engine, { schema, useCase, isPlaceholder }));
  const subscriptions = subscriptionServer(service);
  const http = await startHttpServer(port, { answer: service.answer, upgrade: subscriptions.upgrade });
  return {
    close() {
      subscriptions.close();
      return http.close();
    },
  };
}
