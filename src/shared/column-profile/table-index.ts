import { isBlank } from './cell-values.ts';
import type { ColumnKind } from './column-kind.ts';
import { type ColumnProfile, profileColumn, profileSetColumn } from './column-profile.ts';
import { ANY_FIELD, type Cells, cellOf, type FilterChip, type MatchMode, rowFilter } from './filter-chip.ts';
import { TextColumn } from './text-column.ts';

/**
 * The rows of a large table, made ready to be filtered and charted again with each key that is typed. Make one when the
 * rows change and keep it beside them: each column is read when it is first asked for, and never again.
 */
export class TableIndex {
  private readonly rows: readonly Cells[];
  private readonly notSearched: ReadonlySet<string> | undefined;
  private readonly columns = new Map<string, TextColumn>();
  /** What the chips of the last call let through, as most of them are still there after the next key. */
  private results: ChipResult[] = [];

  /** `notSearched` are the fields that a search of all columns passes over. */
  constructor(rows: readonly Cells[], notSearched?: ReadonlySet<string>) {
    this.rows = rows;
    this.notSearched = notSearched;
  }

  /** The positions of the rows that pass every chip, in order. */
  matching(chips: readonly FilterChip[]): Int32Array {
    const known = this.results;
    this.results = chips.map(
      (chip) => known.find((result) => isSameFilter(result.chip, chip)) ?? this.test(chip, known),
    );
    const positions = new Int32Array(this.rows.length);
    let found = 0;
    for (let i = 0; i < this.rows.length; i++) {
      let isShown = true;
      for (const { passes } of this.results) if (passes[i] === 0) isShown = false;
      if (isShown) positions[found++] = i;
    }
    return positions.subarray(0, found);
  }

  /** Profiles a column over the rows at the given positions. */
  profile(field: string, kind: ColumnKind, match: MatchMode, positions: ArrayLike<number>): ColumnProfile {
    const column = this.column(field);
    return match === 'token' ? profileSetColumn(column, positions) : profileColumn(column, kind, match, positions);
  }

  private test(chip: FilterChip, known: readonly ChipResult[]): ChipResult {
    // Each letter that is added to a search can only take rows away.
    const wider = known.find((result) => isSearchWithin(chip, result.chip))?.passes;
    const rowPasses = rowFilter([chip], this.notSearched);
    const passes = new Uint8Array(this.rows.length);
    for (let i = 0; i < passes.length; i++) if (wider?.[i] !== 0 && rowPasses(this.rows[i]!)) passes[i] = 1;
    return { chip, passes };
  }

  private column(field: string): TextColumn {
    let column = this.columns.get(field);
    if (!column) {
      column = new TextColumn(
        this.rows.map((row) => cellOf(row, field)),
        isBlank,
      );
      this.columns.set(field, column);
    }
    return column;
  }
}

interface ChipResult {
  chip: FilterChip;
  /** 1 for each row that passes, else 0. */
  passes: Uint8Array;
}

function isSameFilter(a: FilterChip, b: FilterChip): boolean {
  return (
    a.field === b.field &&
    a.op === b.op &&
    a.match === b.match &&
    a.values.length === b.values.length &&
    a.values.every((value, i) => value === b.values[i])
  );
}

/** Whether every row that the search `inner` finds is one that `outer` finds. */
function isSearchWithin(inner: FilterChip, outer: FilterChip): boolean {
  const areSearches = [inner, outer].every(({ field, op }) => field === ANY_FIELD && op === '=');
  return areSearches && (inner.values[0] ?? '').includes(outer.values[0] ?? '');
}
