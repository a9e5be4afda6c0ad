import type { BatchSearchRow, RowChangeKind, SharedEntity } from './batch-search.ts';
import type { FileRow } from './file-profile.ts';
import { BATCH_SEARCH_STATUS_ORDER, type BatchSearchRowStatus } from './ipc-contracts/screening.ts';

/** What is known of an entity, wherever it was found. */
export type FoundEntity = Pick<SharedEntity, 'entityId' | 'label' | 'recordCount' | 'sources' | 'coherence'>;

export const ROW_CHANGE_KINDS: readonly RowChangeKind[] = [
  'new-row',
  'row-changed',
  'new-match',
  'match-lost',
  'unchanged',
  'not-compared',
];

const MATCHED = BATCH_SEARCH_STATUS_ORDER.indexOf('matched');
const NOT_RUN = BATCH_SEARCH_STATUS_ORDER.indexOf('not-run');
const MORE_HITS = 1;

/**
 * What memory keeps of a run: all that filters, sorts and charts read. The hits themselves can be millions, and lie on
 * disk; here each is two numbers, its entity and the rules that found it.
 */
export class BatchSearchIndex {
  readonly inputs: readonly FileRow[];
  /** For each row its place in `BATCH_SEARCH_STATUS_ORDER`. */
  readonly statuses: Uint8Array;
  readonly hitCounts: Uint8Array;
  /** NaN without a hit, or without a score. */
  readonly topHitScores: Float64Array;
  /** For each row 1 + its place in `ROW_CHANGE_KINDS`, 0 when it was compared with none. */
  readonly changes: Uint8Array;
  readonly entities: FoundEntity[] = [];
  /** The different sets of rules that found some hit. */
  readonly ruleSets: (readonly string[])[] = [];
  readonly #flags: Uint8Array;
  readonly #starts: Uint32Array;
  readonly #entityNumbers = new Map<string, number>();
  readonly #ruleSetNumbers = new Map<string, number>();
  /** The entity and the rules of each hit, side by side. */
  #hits = new Uint32Array(1024);
  #hitCount = 0;

  /** No row was searched yet. The inputs may still be coming. */
  constructor(inputs: readonly FileRow[], length = inputs.length) {
    this.inputs = inputs;
    this.statuses = new Uint8Array(length).fill(NOT_RUN);
    this.hitCounts = new Uint8Array(length);
    this.topHitScores = new Float64Array(length).fill(Number.NaN);
    this.changes = new Uint8Array(length);
    this.#flags = new Uint8Array(length);
    this.#starts = new Uint32Array(length);
  }

  get length(): number {
    return this.statuses.length;
  }

  /** Takes what became of a row, at its place in the file. */
  set(at: number, { status, hits, moreHits, change }: Omit<BatchSearchRow, 'row' | 'input'>): void {
    this.statuses[at] = BATCH_SEARCH_STATUS_ORDER.indexOf(status);
    this.hitCounts[at] = hits.length;
    this.#flags[at] = moreHits ? MORE_HITS : 0;
    this.topHitScores[at] = hits[0]?.hitScore ?? Number.NaN;
    if (change) this.changes[at] = 1 + ROW_CHANGE_KINDS.indexOf(change.kind);
    this.#starts[at] = this.#hitCount;
    for (const { entityId, label, recordCount, sources, coherence, rulesFired = [] } of hits) {
      const entity = numberOf(this.#entityNumbers, entityId, this.entities, () => ({
        entityId,
        label,
        recordCount,
        sources,
        ...(coherence && { coherence }),
      }));
      const rules = numberOf(this.#ruleSetNumbers, rulesFired.join('\0'), this.ruleSets, () => rulesFired);
      if (this.#hits.length === 2 * this.#hitCount) {
        const larger = new Uint32Array(2 * this.#hits.length);
        larger.set(this.#hits);
        this.#hits = larger;
      }
      this.#hits[2 * this.#hitCount] = entity;
      this.#hits[2 * this.#hitCount + 1] = rules;
      this.#hitCount++;
    }
  }

  statusOf(at: number): BatchSearchRowStatus {
    return BATCH_SEARCH_STATUS_ORDER[this.statuses[at]!]!;
  }

  hasMoreHits(at: number): boolean {
    return this.#flags[at] === MORE_HITS;
  }

  isMatched(at: number): boolean {
    return this.statuses[at] === MATCHED;
  }

  /** The place in `entities` of what hit `number` of a row found. */
  entityOf(at: number, number: number): number {
    return this.#hits[2 * (this.#starts[at]! + number)]!;
  }

  /** The place in `ruleSets` of the rules behind it. */
  rulesOf(at: number, number: number): number {
    return this.#hits[2 * (this.#starts[at]! + number) + 1]!;
  }

  changeOf(at: number): RowChangeKind | undefined {
    return ROW_CHANGE_KINDS[this.changes[at]! - 1];
  }
}

function numberOf<T>(numbers: Map<string, number>, key: string, list: T[], make: () => T): number {
  const known = numbers.get(key);
  if (known !== undefined) return known;
  numbers.set(key, list.length);
  return list.push(make()) - 1;
}

/** The places of all rows, in file order. */
export function allRows({ length }: BatchSearchIndex): Uint32Array {
  return Uint32Array.from({ length }, (_, at) => at);
}
