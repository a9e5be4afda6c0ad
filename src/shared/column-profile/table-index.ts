import { Turns } from '../turns.ts';
import { comparable, isBlank, numeric } from './cell-values.ts';
import { COLUMN_TYPES, type ColumnKind } from './column-kind.ts';
import { type ColumnProfile, groupingOf, profileColumn, profileSetColumn } from './column-profile.ts';
import { ANY_FIELD, cellFilter, type FilterChip, type MatchMode, numberFilter } from './filter-chip.ts';
import { TextColumn, TextColumnReader } from './text-column.ts';

/** Reads a field of a row. The index knows what it has read by this function: keep it. */
export type CellReader<Row> = (row: Row) => string;

export interface IndexedField<Row> {
  id: string;
  getValue: CellReader<Row>;
}

export interface TableFilter<Row> {
  chips: readonly FilterChip[];
  /** Some searched field contains it. */
  term: string;
  fields: readonly IndexedField<Row>[];
  /** The fields that a search of all fields looks at. */
  searched: readonly CellReader<Row>[];
}

interface ReadColumn {
  /** Without the blank ones. */
  texts: TextColumn;
  /** For each text its place among all, and last that of a blank cell. Equal ones share a place. */
  ranks?: Int32Array;
  orders: { asc?: Int32Array; desc?: Int32Array };
}

/** Between the cells of a row, where no search can reach across. */
const CELL_END = '\0';

/**
 * The rows of a table, made ready to be filtered, sorted and charted again with each key that is typed. Make one when
 * the rows change and keep it beside them: each column is read when it is first asked for, and never again.
 */
export class TableIndex<Row> {
  readonly rows: readonly Row[];
  private readonly columns = new WeakMap<CellReader<Row>, ReadColumn>();
  /** All searched cells of each row, comparable: one long text is searched ten times as fast as its cells. */
  private rowTexts: { readers: readonly CellReader<Row>[]; texts: readonly string[] } | undefined;

  private lastFilter: (Omit<TableFilter<Row>, 'term'> & { passes: Uint8Array }) | undefined;

  constructor(rows: readonly Row[]) {
    this.rows = rows;
  }

  /** 1 for each row that passes, else 0; nothing when all pass. */
  passing(filter: TableFilter<Row>): Uint8Array | undefined {
    const { chips, term, fields, searched } = filter;
    if (chips.length === 0 && term === '') return undefined;
    // Most keys leave the chips as they were.
    const last = this.lastFilter;
    const isSame = last?.chips === chips && last.fields === fields && last.searched === searched;
    const passesChips = isSame ? last.passes : this.passingChips(filter);
    this.lastFilter = { chips, fields, searched, passes: passesChips };
    if (term === '') return passesChips;
    const passes = passesChips.slice();
    this.search(term, searched, true, passes);
    return passes;
  }

  private passingChips({ chips, fields, searched }: TableFilter<Row>): Uint8Array {
    const passes = new Uint8Array(this.rows.length).fill(1);
    for (const chip of chips) {
      if (chip.field === ANY_FIELD) {
        if (chip.op === '=' || chip.op === '!=') {
          this.search(chip.values[0] ?? '', searched, chip.op === '=', passes);
        }
      } else {
        const field = fields.find(({ id }) => id === chip.field);
        this.filterColumn(chip, field?.getValue, passes);
      }
    }
    return passes;
  }

  private filterColumn(chip: FilterChip, getValue: CellReader<Row> | undefined, passes: Uint8Array): void {
    const matches = cellFilter(chip);
    if (!getValue) {
      if (!matches('')) passes.fill(0);
      return;
    }
    const { texts } = this.column(getValue);
    const known = new Uint8Array(texts.size);
    const byNumber = numberFilter(chip);
    const numbers = byNumber && texts.read(byNumber.read);
    for (let code = 0; code < known.length; code++) {
      known[code] = Number(numbers ? byNumber.matches(numbers[code]!) : matches(texts.textOf(code)));
    }
    for (let i = 0; i < passes.length; i++) {
      const code = texts.codes[i]!;
      if (code === -1 ? !matches(texts.cells[i]!) : known[code] === 0) passes[i] = 0;
    }
  }

  private search(text: string, searched: readonly CellReader<Row>[], shouldHit: boolean, passes: Uint8Array): void {
    const term = comparable(text);
    if (term === '') return;
    const texts = this.searchTexts(searched);
    for (let i = 0; i < passes.length; i++) {
      if (passes[i] === 1 && texts[i]!.includes(term) !== shouldHit) passes[i] = 0;
    }
  }

  /** Whether the next search won't have to read all rows first. */
  isSearchable(searched: readonly CellReader<Row>[]): boolean {
    const readers = this.rowTexts?.readers;
    return readers?.length === searched.length && searched.every((reader, i) => reader === readers[i]);
  }

  async makeSearchable(searched: readonly CellReader<Row>[], signal: AbortSignal): Promise<void> {
    const texts: string[] = [];
    const turns = new Turns();
    for (const row of this.rows) {
      if (turns.isOver) {
        await turns.next();
        if (signal.aborted) return;
      }
      texts.push(searchText(row, searched));
    }
    this.rowTexts = { readers: searched, texts };
  }

  private searchTexts(searched: readonly CellReader<Row>[]): readonly string[] {
    if (!this.rowTexts || !this.isSearchable(searched)) {
      this.rowTexts = { readers: searched, texts: this.rows.map((row) => searchText(row, searched)) };
    }
    return this.rowTexts.texts;
  }

  /** Reads a column without holding up the page: some format each cell. */
  async read(getValue: CellReader<Row>, signal: AbortSignal): Promise<void> {
    if (this.columns.has(getValue)) return;
    const reader = new TextColumnReader(this.rows.length, isBlank);
    const turns = new Turns();
    for (const row of this.rows) {
      if (turns.isOver) {
        await turns.next();
        if (signal.aborted) return;
      }
      reader.add(getValue(row));
    }
    this.columns.set(getValue, { texts: reader.column(), orders: {} });
  }

  /** Like `read`, with all that a profile takes long for. */
  async readForProfile(
    getValue: CellReader<Row>,
    kind: ColumnKind,
    match: MatchMode,
    signal: AbortSignal,
  ): Promise<void> {
    await this.read(getValue, signal);
    if (signal.aborted || match === 'token' || COLUMN_TYPES[kind].chart !== 'top values') return;
    const { texts } = this.column(getValue);
    const areAllUnique = texts.size === this.rows.length; // such a column gets no bars
    if (!areAllUnique) await texts.group(groupingOf(match), signal);
  }

  /** Whether the next order by this column won't take long. */
  isSorted(getValue: CellReader<Row>): boolean {
    return this.columns.get(getValue)?.ranks !== undefined;
  }

  /** The positions of all rows, sorted. Equal ones keep their order in both directions. */
  order(getValue: CellReader<Row>, kind: ColumnKind, dir: 'asc' | 'desc', compareTexts: TextComparison): Int32Array {
    const column = this.column(getValue);
    const known = column.orders[dir];
    if (known) return known;
    column.ranks ??= ranksOf(column.texts, kind, compareTexts);
    const { ranks, texts } = column;
    const last = ranks.length;
    const placeOf = (i: number) => {
      const code = texts.codes[i]!;
      const rank = ranks[code === -1 ? last - 1 : code]!;
      return dir === 'asc' ? rank : last - rank;
    };
    // Each place knows how many rows come before it, so that no row is compared again.
    const starts = new Int32Array(last + 2);
    for (let i = 0; i < this.rows.length; i++) starts[placeOf(i) + 1]!++;
    for (let place = 1; place < starts.length; place++) starts[place]! += starts[place - 1]!;
    const order = new Int32Array(this.rows.length);
    for (let i = 0; i < order.length; i++) order[starts[placeOf(i)]!++] = i;
    column.orders[dir] = order;
    return order;
  }

  /** Profiles a column over the rows at the given positions, or all. */
  profile(getValue: CellReader<Row>, kind: ColumnKind, match: MatchMode, positions?: ArrayLike<number>): ColumnProfile {
    const { texts } = this.column(getValue);
    return match === 'token' ? profileSetColumn(texts, positions) : profileColumn(texts, kind, match, positions);
  }

  private column(getValue: CellReader<Row>): ReadColumn {
    let column = this.columns.get(getValue);
    if (!column) {
      column = { texts: TextColumn.of(this.rows.map(getValue), isBlank), orders: {} };
      this.columns.set(getValue, column);
    }
    return column;
  }
}

function searchText<Row>(row: Row, searched: readonly CellReader<Row>[]): string {
  let text = '';
  for (const getValue of searched) text += getValue(row) + CELL_END;
  return comparable(text);
}

export type TextComparison = (a: string, b: string) => number;

/** Sorts each different text once. What is no number counts as -1, below every real count. */
function ranksOf(column: TextColumn, kind: ColumnKind, compareTexts: TextComparison): Int32Array {
  const blank = column.size;
  const codes = Array.from({ length: blank + 1 }, (_, code) => code);
  let compare: (a: number, b: number) => number;
  if (COLUMN_TYPES[kind].sortedBy === 'number') {
    const numbers = new Float64Array(blank + 1).fill(-1);
    column.read(numeric).forEach((number, code) => {
      if (!Number.isNaN(number)) numbers[code] = number;
    });
    compare = (a, b) => numbers[a]! - numbers[b]!;
  } else {
    const texts = codes.map((code) => (code === blank ? '' : column.textOf(code)));
    compare = (a, b) => compareTexts(texts[a]!, texts[b]!);
    // The true comparison is slow, and asked only about once a text when they are nearly sorted already.
    const rough = texts.map((text) => text.toLowerCase());
    codes.sort((a, b) => (rough[a]! < rough[b]! ? -1 : Number(rough[a]! > rough[b]!)));
  }
  // Whoever sorts has to compare each two that end up side by side: none needs to be compared again to tell them apart.
  const equals = new Set<number>();
  const pairOf = (a: number, b: number) => Math.min(a, b) * codes.length + Math.max(a, b);
  codes.sort((a, b) => {
    const order = compare(a, b);
    if (order === 0) equals.add(pairOf(a, b));
    return order;
  });
  const ranks = new Int32Array(codes.length);
  let rank = 0;
  for (let i = 1; i < codes.length; i++) {
    if (!equals.has(pairOf(codes[i - 1]!, codes[i]!))) rank++;
    ranks[codes[i]!] = rank;
  }
  return ranks;
}
