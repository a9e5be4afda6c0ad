import type { EntityRecords } from '../../../../../shared/batch-detail.ts';
import { deriveEntityRow, type EntityRow } from '../../../../../shared/entity-rows.ts';
import { Turns } from '../../../../../shared/turns.ts';
import type { SchemaConfig } from '../../../../../shared/use-cases.ts';

/** So many of a large profile come in one answer that holds up neither process. */
const ENTITIES_AT_ONCE = 5000;

/** Reads the records of entities, a part at a time, and keeps what a table shows of them. */
export class EntityFactsReader {
  readonly #readRecords: (entityIds: string[]) => Promise<EntityRecords>;
  readonly #config: SchemaConfig;
  readonly #known = new Map<string, { facts: EntityRow; version: number }>();
  /** The one call under way. It is finished whoever still waits, so that no typed letter asks for the same again. */
  #call: Promise<void> | undefined;

  constructor(readRecords: (entityIds: string[]) => Promise<EntityRecords>, config: SchemaConfig) {
    this.#readRecords = readRecords;
    this.#config = config;
  }

  /** What is known by now, some of it perhaps from before the last change. */
  get facts(): ReadonlyMap<string, EntityRow> {
    return new Map(Array.from(this.#known, ([id, { facts }]) => [id, facts]));
  }

  /** Returns once all of them are known as they are in this version of the data. */
  async read(entityIds: readonly string[], version: number, signal?: AbortSignal): Promise<void> {
    for (;;) {
      while (this.#call) await this.#call.catch(() => {}); // whoever made the call hears of its failure
      signal?.throwIfAborted();
      const missing = entityIds.filter((id) => this.#known.get(id)?.version !== version).slice(0, ENTITIES_AT_ONCE);
      if (missing.length === 0) return;
      this.#call = this.#readPart(missing, version).finally(() => {
        this.#call = undefined;
      });
      await this.#call;
    }
  }

  async #readPart(entityIds: string[], version: number): Promise<void> {
    const records = await this.#readRecords(entityIds);
    const turns = new Turns();
    for (const id of entityIds) {
      if (turns.isOver) await turns.next();
      const held = Object.hasOwn(records, id) ? records[id]! : [];
      this.#known.set(id, { facts: deriveEntityRow({ id, records: held }, this.#config), version });
    }
  }
}
