import { Turns } from '../turns.ts';
import { encodeValue, ValueDecoder } from './value-encoding.ts';

/** Up to this many characters a value crosses as one text, written and read without a pause. */
const SHORT_VALUE = 100_000;
/** Posting a megabyte holds up a page for a moment, and on a message of 100 MB a browser closes the line for good. */
const SLICE_SIZE = 250_000;

/** A value that another thread has written: its slices cross as they are. */
export class WrittenValue<T> {
  readonly slices: AsyncGenerator<string, void>;
  readonly value?: T;

  constructor(slices: AsyncGenerator<string, void>) {
    this.slices = slices;
  }
}

/**
 * The value as one text when it is short, else in slices. What takes longer than a turn to write is read while the
 * program goes on: whoever sends so much must not change it any more.
 */
export function writeValue(value: unknown): string | AsyncGenerator<string, void> {
  if (value instanceof WrittenValue) return value.slices;
  const steps = encodeValue(value);
  const turns = new Turns();
  const pieces: string[] = [];
  let size = 0;
  while (!turns.isOver) {
    const step = steps.next();
    if (step.done) return size <= SHORT_VALUE ? pieces.join('\n') : slices(pieces);
    if (step.value === undefined) continue;
    pieces.push(step.value);
    size += step.value.length;
  }
  return slices(pieces, steps);
}

async function* slices(written: string[], steps: Iterable<string | undefined> = []): AsyncGenerator<string, void> {
  const turns = new Turns();
  let slice: string[] = [];
  let size = 0;
  for (const pieces of [written, steps]) {
    for (const piece of pieces) {
      if (turns.isOver) await turns.next();
      if (piece === undefined) continue;
      slice.push(piece);
      size += piece.length;
      if (size < SLICE_SIZE) continue;
      yield slice.join('\n');
      slice = [];
      size = 0;
    }
  }
  if (slice.length > 0) yield slice.join('\n');
}

/** Reads a value that crossed as one text. */
export function readValue(text: string): unknown {
  const decoder = new ValueDecoder();
  for (const piece of text.split('\n')) decoder.add(piece);
  return decoder.value;
}

/** Reads a value from its slices. */
export class SliceReader {
  readonly #decoder = new ValueDecoder();
  readonly #turns = new Turns();

  async add(slice: string): Promise<void> {
    for (const piece of slice.split('\n')) {
      if (this.#turns.isOver) await this.#turns.next();
      this.#decoder.add(piece);
    }
  }

  get value(): unknown {
    return this.#decoder.value;
  }
}
