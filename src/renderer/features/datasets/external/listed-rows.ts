import { deriveEntityRow } from '../../../../shared/entity-rows.ts';
import type { EntityListRow } from '../../../../shared/external-datasets.ts';
import { mapWithPool } from '../../../../shared/pool.ts';
import type { Entity } from '../../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import type { MatchedEntityRow } from '../overlap/matched-entities/matched-entity-row.ts';

const FETCH_CONCURRENCY = 6;

/** The rows of a table, each of which has what its entity's records tell as soon as those have been read: once. */
export class ListedRows {
  readonly #readEntity: (entityId: string) => Promise<Entity | null>;
  readonly #config: SchemaConfig;
  /** A row that changes is another object: the others aren't drawn again. */
  readonly #rows = new Map<string, MatchedEntityRow>();
  readonly #asked = new Set<string>();

  constructor(readEntity: (entityId: string) => Promise<Entity | null>, config: SchemaConfig) {
    this.#readEntity = readEntity;
    this.#config = config;
  }

  rowOf({ entityId: id, size, sources = {} }: EntityListRow): MatchedEntityRow {
    let row = this.#rows.get(id);
    if (!row) {
      const entity = { id, recordCount: size, batchIds: Object.keys(sources), recordsByBatch: sources };
      row = { entity, facts: undefined };
      this.#rows.set(id, row);
    }
    return row;
  }

  /** Those that nobody has asked for yet, in their order. */
  async read(entities: readonly EntityListRow[], onRead: () => void, signal: AbortSignal): Promise<void> {
    const asked = entities.filter(({ entityId }) => !this.#asked.has(entityId));
    for (const { entityId } of asked) this.#asked.add(entityId);
    await mapWithPool(
      asked,
      FETCH_CONCURRENCY,
      async (listed) => {
        const { entityId } = listed;
        const entity = await this.#readEntity(entityId).catch((error) => {
          if (!signal.aborted) console.error('[external-datasets] failed to load entity', error);
          return null;
        });
        if (signal.aborted) return;
        const row = this.rowOf(listed);
        const read = entity ? { facts: deriveEntityRow(entity, this.#config) } : { isUnreadable: true };
        this.#rows.set(entityId, { ...row, ...read });
        onRead();
      },
      { signal },
    );
  }
}
