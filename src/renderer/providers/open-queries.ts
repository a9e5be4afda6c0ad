import { type Client, type Exchange, mapExchange, type Operation } from 'urql';

/** Knows the queries that views have open, and can ask them all again. */
export class OpenQueries {
  readonly #open = new Map<number, Operation>();

  readonly exchange: Exchange = mapExchange({
    onOperation: (operation) => {
      if (operation.kind === 'query') this.#open.set(operation.key, operation);
      else if (operation.kind === 'teardown') this.#open.delete(operation.key);
    },
  });

  /** Views keep what they show until the new answers are there. */
  refresh(client: Client): void {
    for (const { query, variables, key } of this.#open.values()) {
      client.reexecuteOperation(
        client.createRequestOperation('query', { query, variables, key }, { requestPolicy: 'network-only' }),
      );
    }
  }
}
