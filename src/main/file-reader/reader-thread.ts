import { type MessagePort, parentPort } from 'node:worker_threads';
import { writeValue } from '../../shared/wire/value-slices.ts';
import { type ReaderCalls, readerCalls } from './reader-calls.ts';

// Reading a large file takes seconds. This thread does it, and keeps the file that the user is looking at.

export interface ReaderRequest {
  call: keyof ReaderCalls;
  args: unknown[];
  /** Takes the answer: a slice for each message that comes from there. */
  answers: MessagePort;
}

/** A slice of the answer as it crosses to the page; none behind the last. */
export type AnswerPart = { slice: string | undefined } | { error: unknown };

async function* written({ call, args }: ReaderRequest): AsyncGenerator<string, void> {
  const answer = await (readerCalls[call] as (...args: unknown[]) => unknown)(...args);
  const text = writeValue(answer);
  if (typeof text === 'string') yield text;
  else yield* text;
}

parentPort!.on('message', (request: ReaderRequest) => {
  const { answers } = request;
  const slices = written(request);
  const send = (part: AnswerPart) => answers.postMessage(part);
  answers.on('message', () => {
    slices.next().then(
      ({ value }) => send({ slice: value ?? undefined }),
      (error) => send({ error }),
    );
  });
});
