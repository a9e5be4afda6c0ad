import type { BatchSearchRow, RowChange } from '../../../shared/batch-search.ts';
import { ROW_CHANGE_KINDS } from '../../../shared/batch-search-index.ts';
import type { FileRow } from '../../../shared/file-profile.ts';
import {
  changeOfRow,
  isFinalStatus,
  mappedValues,
  matchedRecordCount,
  type RemovedRow,
  type RowIdentity,
  rowKeys,
  type ScreeningRunDiff,
} from '../../../shared/screening-list.ts';
import { Turns } from '../../../shared/turns.ts';
import { inputIn, RowFile } from './row-file.ts';
import type { FinishedRun } from './search-run.ts';

/** Instead of a place. */
const [NONE, SAME] = [-1, -2];
const UNCHANGED: RowChange = { kind: 'unchanged', newRecords: [], lostRecords: [], entityMoves: [] };

/** What a run of a screening list has to do with the one before. Details are read from both when they are asked for. */
export class RunComparison {
  readonly #previous: RowFile;
  /** For each row its place in the run before. */
  readonly #previousPlaces: Int32Array;
  readonly #removed: { key: string; at: number }[];
  readonly #valuesOf: (input: FileRow) => string;
  readonly counts: ScreeningRunDiff['counts'];

  private constructor(
    previous: RowFile,
    places: Int32Array,
    removed: { key: string; at: number }[],
    valuesOf: (input: FileRow) => string,
  ) {
    this.#previous = previous;
    this.#previousPlaces = places;
    this.#removed = removed;
    this.#valuesOf = valuesOf;
    const none = Object.fromEntries(ROW_CHANGE_KINDS.map((kind) => [kind, 0]));
    this.counts = { ...(none as ScreeningRunDiff['counts']), 'removed-row': removed.length };
  }

  /**
   * Compares each row with the same one of an earlier run, and writes what kind of change it is into the run's index.
   * Nothing when the earlier run can't be read: it is no worse than a first one.
   */
  static async with(previousPath: string, run: FinishedRun, identity: RowIdentity): Promise<RunComparison | undefined> {
    const inputs: FileRow[] = [];
    const takeInput = (text: string) => inputs.push(inputIn(text));
    const previous = (await RowFile.open(previousPath, () => takeInput).catch(() => undefined))?.rows;
    if (!previous) return undefined;
    try {
      const left = new Map(rowKeys(inputs, identity).map((key, at) => [key, at]));
      const places = Int32Array.from(rowKeys(run.index.inputs, identity), (key) => {
        const at = left.get(key) ?? NONE;
        left.delete(key);
        return at;
      });
      const removed = Array.from(left, ([key, at]) => ({ key, at }));
      const comparison = new RunComparison(previous, places, removed, mappedValues(identity.columnMapping));
      await comparison.#compare(run);
      return comparison;
    } catch {
      previous.close();
      run.index.changes.fill(0);
      return undefined;
    }
  }

  async #compare({ index, rows }: FinishedRun): Promise<void> {
    const turns = new Turns();
    for (const [at, place] of this.#previousPlaces.entries()) {
      if (turns.isOver) await turns.next();
      // Most rows find the same again, and their texts are compared much faster than read.
      const isSame = place !== NONE && hasSameOutcome(rows.textOf(at), this.#previous.textOf(place));
      if (isSame && isFinalStatus(index.statusOf(at))) this.#previousPlaces[at] = SAME;
      const { kind } = this.#previousPlaces[at] === SAME ? UNCHANGED : this.changeOf(rows.read(at), at);
      index.changes[at] = 1 + ROW_CHANGE_KINDS.indexOf(kind);
      this.counts[kind]++;
    }
  }

  changeOf(row: BatchSearchRow, at: number): RowChange {
    const place = this.#previousPlaces[at]!;
    if (place === SAME) return UNCHANGED;
    return changeOfRow(row, place === NONE ? undefined : this.#previous.read(place), this.#valuesOf);
  }

  /** The rows that the file doesn't hold any more. */
  *removedRows(): Generator<RemovedRow> {
    for (const { key, at } of this.#removed) {
      const row = this.#previous.read(at);
      yield { key, input: row.input, records: matchedRecordCount(row) };
    }
  }

  close(): void {
    this.#previous.close();
  }
}

/** Whether two rows as JSON differ in nothing but their numbers and what changed before. */
function hasSameOutcome(text: Buffer, other: Buffer): boolean {
  return outcomeIn(text).equals(outcomeIn(other));
}

function outcomeIn(text: Buffer): Buffer {
  // No cell can look like this: in a text the quotes are escaped.
  const change = text.lastIndexOf(',"change":{');
  return text.subarray(text.indexOf(','), change === -1 ? -1 : change);
}
