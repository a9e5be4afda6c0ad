import type { Engine } from '../engine.ts';
import type { RuleBook } from '../matching/rule-book.ts';
import { graphQLService } from './graphql-service.ts';
import { type HttpServer, startHttpServer } from './http-server.ts';
import { operationsOf } from './operations.ts';
import { schemaOf } from './schema.ts';
import { subscriptionServer } from './subscriptions.ts';

/** Serves the engine's GraphQL endpoint on loopback. */
export async function startServer(
  engine: Engine,
  { port, rules }: { port: number; rules: RuleBook },
): Promise<HttpServer> {
  const schema = schemaOf(rules.useCase);
  const service = graphQLService(schema, operationsOf(engine, { schema, rules }));
  const subscriptions = subscriptionServer(service);
  const http = await startHttpServer(port, { answer: service.answer, upgrade: subscriptions.upgrade });
  return {
    close() {
      subscriptions.close();
      return http.close();
    },
  };
}
