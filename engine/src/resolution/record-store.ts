import { isDeepStrictEqual } from 'node:util';
import type { RecordTexts } from '../engine.ts';
import type { RecordContent } from '../record.ts';
import type { Store } from './store.ts';

/** The contents of the records, read from the file when an answer needs them. */
export class RecordStore {
  readonly #statements;

  constructor(store: Store) {
    this.#statements = {
      insert: store.prepare('INSERT INTO records VALUES (?, 1, ?, ?)'),
      revise: store.prepare('UPDATE records SET version = version + 1, content = ?, normalized = ? WHERE arrival = ?'),
      read: store.prepare<RecordTexts>('SELECT content, normalized FROM records WHERE arrival = ?'),
      delete: store.prepare('DELETE FROM records WHERE arrival = ?'),
    };
  }

  insert(arrival: number, { content, normalized }: RecordTexts): void {
    this.#statements.insert.run(arrival, content, normalized);
  }

  revise(arrival: number, { content, normalized }: RecordTexts): void {
    this.#statements.revise.run(content, normalized, arrival);
  }

  delete(arrival: number): void {
    this.#statements.delete.run(arrival);
  }

  texts(arrival: number): RecordTexts {
    return this.#statements.read.get(arrival)!;
  }

  /** What stands in all fields, and not where the record is from. Callers may send them in another order. */
  wordsOf(arrival: number): string {
    const { id, source, sourceID, recordedAt, address, ...texts } = JSON.parse(
      this.texts(arrival).content,
    ) as RecordContent;
    return JSON.stringify(Object.entries({ ...texts, ...address }).sort());
  }
}

/** Callers may send the same members in another order. */
export function isSameContent(a: string, b: string): boolean {
  return a === b || isDeepStrictEqual(JSON.parse(a), JSON.parse(b));
}
