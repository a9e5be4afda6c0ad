/*
 * Tallies entities by the exact set of their sources, and for each source its entities and its
 * records. add takes one entity's counts at a time, and result turns the running maps into a plain
 * aggregate.
 */
import type { CountBySource, SourceOverlapAggregate } from '../../../../shared/external-datasets.ts';
import { entitySourceSet } from './rows.ts';

const MAX_COMBOS = 4_096;
const MAX_SOURCES = 100;

/** Counts how the sources of entities overlap, one entity after the other. */
export class SourceAggregator {
  readonly #combos = new Map<string, { sources: string[]; count: number }>();
  readonly #sizes = new Map<string, number>();
  readonly #records = new Map<string, number>();
  #isTruncated = false;

  add(counts: CountBySource): void {
    const sources = entitySourceSet({ sources: counts });
    if (sources.length === 0) return;
    // The names come sorted, so the same set gives the same key whatever order the counts had.
    const key = sources.join('\0');
    let combo = this.#combos.get(key);
    if (!combo) {
      // A set that is already known still counts after this point. An entity turned away here adds
      // to neither sizes nor records.
      if (this.#combos.size >= MAX_COMBOS || this.#sizes.size >= MAX_SOURCES) {
        this.#isTruncated = true;
        return;
      }
      combo = { sources, count: 0 };
      this.#combos.set(key, combo);
    }
    combo.count++;
    for (const source of sources) {
      this.#sizes.set(source, (this.#sizes.get(source) ?? 0) + 1);
      this.#records.set(source, (this.#records.get(source) ?? 0) + counts[source]!);
    }
  }

  result(): SourceOverlapAggregate {
    return {
      combos: [...this.#combos.values()],
      sourceSizes: Object.fromEntries(this.#sizes),
      sourceRecords: Object.fromEntries(this.#records),
      truncated: this.#isTruncated,
    };
  }
}
