import { getOrMake } from '../get-or-make.ts';
import type { Handle } from '../matching/value-index.ts';
import type { Bond } from './edges.ts';
import type { Entity, EntityGraph } from './entity-graph.ts';
import { linkablePair, type Row } from './judged-link.ts';
import type { PairTable } from './pair-table.ts';
import type { RecordStore } from './record-store.ts';
import { isLinkRejected, type Verdict } from './verdict.ts';

/** Records that say the same, and are more than one row for what people have decided about some of them. */
export class DividedRows {
  readonly #parts;
  readonly #divided: Handle[][][] = [];

  constructor(parts: {
    graph: EntityGraph;
    records: RecordStore;
    verdicts: PairTable<Verdict>;
    bonds: PairTable<Bond>;
  }) {
    this.#parts = parts;
  }

  /**
   * What people have decided about Jean Martin is not said of JEAN MARTIN: where they have, each way to write it is a row.
   * Whoever was told from others that say the same is a row of his own.
   */
  divide(equals: Handle[]): Handle[][] {
    const { graph, records, verdicts, bonds } = this.#parts;
    const decided = equals.filter((handle) => {
      const { id } = graph.recordAt(handle);
      return verdicts.of(id).size + bonds.of(id).size > 0;
    });
    if (decided.length === 0) return [equals];
    const others = new Set(equals);
    const told = decided.filter((handle) =>
      Array.from(verdicts.of(graph.recordAt(handle).id)).some(
        ([id, verdict]) => isLinkRejected(verdict) && others.has(graph.record(id)?.handle ?? -1),
      ),
    );
    for (const handle of told) others.delete(handle);
    const wordsOf = (handle: Handle) => records.wordsOf(graph.recordAt(handle).arrival);
    const byWords = (told.length > 0 ? this.#byEntity(others) : [[...others]]).flatMap((together) => [
      ...Map.groupBy(together, wordsOf).values(),
    ]);
    const rows = [...told.map((handle) => [handle]), ...byWords];
    if (rows.length > 1) this.#divided.push(rows);
    return rows;
  }

  /** Whoever is with some of those who were told apart stays there, and who comes alone is with most of them. */
  #byEntity(equals: Iterable<Handle>): Handle[][] {
    const entityOf = (handle: Handle) => this.#parts.graph.recordAt(handle).entity!;
    const alone: Handle[] = [];
    const together = new Map<Entity, Handle[]>();
    for (const handle of equals) {
      const entity = entityOf(handle);
      if (entity.members.length === 1) alone.push(handle);
      else getOrMake(together, entity, () => []).push(handle);
    }
    const groups = [...together.values()].sort((a, b) => b.length - a.length);
    return [[...(groups[0] ?? []), ...alone], ...groups.slice(1)];
  }

  /** The rows that say the same, as far as reviewers haven't told them apart. */
  *pairs(rowOf: (handle: Handle) => Row): Iterable<{ a: Row; b: Row; isWrittenSame: boolean; areTogether: boolean }> {
    const { records, verdicts } = this.#parts;
    for (const divided of this.#divided) {
      const rows = divided.map(([first]) => {
        const row = rowOf(first!);
        const entities = new Set(row.members.map(({ entity }) => entity));
        return { row, entities, words: records.wordsOf(row.members[0]!.arrival) };
      });
      for (const [at, { row: a, entities, words }] of rows.entries()) {
        for (const other of rows.slice(at + 1)) {
          if (!linkablePair(verdicts, a, other.row)) continue;
          const areTogether = [...entities].some((entity) => other.entities.has(entity));
          yield { a, b: other.row, isWrittenSame: words === other.words, areTogether };
        }
      }
    }
  }
}
