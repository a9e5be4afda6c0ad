import type { LocalEngine } from '../../shared/entity-engine.ts';
import { Turns } from '../../shared/turns.ts';

interface Answer {
  data?: unknown;
  errors?: readonly { message: string }[];
}

/** Asks the local engine with a request of its own each time. */
export function localEngineAt(endpointUrl: string): LocalEngine {
  return {
    async ask<Data>(query: string, variables: object = {}, { signal }: { signal?: AbortSignal } = {}) {
      const response = await fetch(endpointUrl, {
        method: 'POST',
        headers: { 'content-type': 'application/json' },
        body: JSON.stringify({ query, variables }),
        ...(signal && { signal }),
      });
      const { data, errors }: Answer = JSON.parse(await textInTurns(response));
      if (errors?.length) throw new Error(errors.map(({ message }) => message).join('\n'));
      if (!data) throw new Error('The engine gave no data.');
      // What becomes of an answer of 10 MB takes long as well: not in one go with reading it.
      await new Turns().next();
      return data as Data;
    },
  };
}

/** The text of an answer, put together in turns: one of 10 MB would hold up the page. */
async function textInTurns({ body }: Response): Promise<string> {
  const decoder = new TextDecoder();
  const turns = new Turns();
  let text = '';
  for await (const piece of body ?? []) {
    if (turns.isOver) await turns.next();
    text += decoder.decode(piece, { stream: true });
  }
  return text + decoder.decode();
}
