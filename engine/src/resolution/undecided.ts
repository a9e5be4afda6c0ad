import type { EntityGraph, Member } from './entity-graph.ts';
import type { Store } from './store.ts';

/** So many times as many records tell anew how rare a value is. */
const MANY_MORE = 1.1;

/** Records that were nearly linked, each with the number of records that there were then. */
export class Undecided {
  readonly #graph: EntityGraph;
  readonly #statements;

  constructor(store: Store, graph: EntityGraph) {
    this.#graph = graph;
    this.#statements = {
      put: store.prepare('INSERT OR REPLACE INTO undecided VALUES (?, ?)'),
      due: store.prepare<{ id: string }>(`SELECT content ->> 'id' AS id FROM undecided JOIN records ON arrival = record
        WHERE record_count < ? AND json_valid(content) ORDER BY record_count, record`),
      // Those that have gone meanwhile, too.
      forget: store.prepare('DELETE FROM undecided WHERE record_count < ?'),
    };
  }

  add({ arrival }: Member): void {
    this.#statements.put.run(arrival, this.#graph.recordCount);
  }

  /** Those who are still alone, once there are enough others to judge them anew. */
  takeDue(): Member[] {
    const count = this.#graph.recordCount / MANY_MORE;
    const due = this.#statements.due.all(count).flatMap(({ id }) => this.#graph.record(id) ?? []);
    this.#statements.forget.run(count);
    return due.filter(({ entity }) => entity?.members.length === 1);
  }
}
