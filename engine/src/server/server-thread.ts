/*
 * Runs the HTTP and WebSocket server in a worker thread and reaches the engine through calls over
 * a message port. The first message from the starter brings the settings; the answer is null once
 * the server listens, or the text of an EngineError that prevented it. The next message closes the
 * server and ends the thread.
 */
import { type MessagePort, parentPort, workerData } from 'node:worker_threads';
import { EngineError } from '../engine.ts';
import { readRuleBook } from '../matching/read-rule-book.ts';
import { placeholderTest, readReferenceLists } from '../matching/reference-lists.ts';
import type { UseCase } from '../record.ts';
import { engineClient } from './engine-calls.ts';
import { graphQLService } from './graphql-service.ts';
import { startHttpServer } from './http-server.ts';
import { operationsOf } from './operations.ts';
import { recordReader } from './record-input.ts';
import { schemaOf } from './schema.ts';
import { subscriptionServer } from './subscriptions.ts';
import { UntakenAnswers } from './untaken-answers.ts';

export interface ServerSettings {
  port: number;
  useCase: UseCase;
  configFile: string;
  /** Folder of the reference lists. */
  referenceLists: string;
}

/** Null: it listens. */
export type ListenRefusal = string | null;

/**
 * One count for the engine client, the sockets and HTTP, so that unread answers add up whichever
 * way they were sent.
 */
const untaken = new UntakenAnswers();
const { calls, sent } = workerData as { calls: MessagePort; sent: Int32Array };
const engine = engineClient(calls, { sent, untaken });
const starter = parentPort!;

starter.once('message', async (settings: ServerSettings) => {
  try {
    const server = await startServer(settings);
    // Registered only after the start has succeeded, and any message counts as the request to
    // close. In a worker, process.exit ends this thread alone, and Server.close waits for that
    // exit.
    starter.once('message', async () => {
      await server.close();
      process.exit();
    });
    starter.postMessage(null satisfies ListenRefusal);
  } catch (error) {
    if (!(error instanceof EngineError)) throw error;
    starter.postMessage(error.message satisfies ListenRefusal);
  }
});

async function startServer({ port, useCase, configFile, referenceLists }: ServerSettings) {
  const schema = schemaOf(useCase);
  const isPlaceholder = placeholderTest(await readReferenceLists(referenceLists));
  const rules = await readRuleBook(configFile, referenceLists);
  const read = recordReader(useCase, isPlaceholder);
  const service = graphQLService(schema, operationsOf(engine, { schema, rules, read }));
  const subscriptions = subscriptionServer(service, untaken);
  const http = await startHttpServer(port, { answer: service.answer, upgrade: subscriptions.upgrade }, untaken);
  return {
    close() {
      subscriptions.close();
      return http.close();
    },
  };
}
