import type { BatchSearchRow, BatchSearchRowCounts, SharedEntity } from './batch-search.ts';
import type { BatchSearchIndex } from './batch-search-index.ts';
import { countBatchSearchRows, sharedEntities } from './batch-search-summary.ts';
import { type ColumnKind, deriveMatch, inferKind } from './column-profile/column-kind.ts';
import type { ColumnProfile } from './column-profile/column-profile.ts';
import { ANY_FIELD, cellFilter, type FilterChip, type MatchMode } from './column-profile/filter-chip.ts';
import { type CellReader, type IndexedField, TableIndex } from './column-profile/table-index.ts';
import { cellOf } from './file-profile.ts';
import type { BatchSearchRowsRequest } from './ipc-contracts/screening.ts';

/**
 * A column of a run's table: "status", "entities", "score" or "rules", or "input." and the name of a file column.
 * The first four are named by the page, in its language.
 */
export interface BatchSearchColumn {
  id: string;
  label: string;
  kind: ColumnKind;
  match: MatchMode;
}

/** Keeps a file column that is named "status" apart from the status of the rows. */
export const INPUT_PREFIX = 'input.';

/** What all rows that pass the filter amount to. */
export interface BatchSearchView {
  columns: BatchSearchColumn[];
  /** By column id. */
  profiles: Record<string, ColumnProfile & { kind: ColumnKind; match: MatchMode }>;
  counts: BatchSearchRowCounts;
  shared: SharedEntity[];
  /** The rows with a hit on an entity that another of them hit too. */
  sharedRows: number;
}

/** Some rows of a run; the view comes with them when profiles are asked for. */
export interface BatchSearchPage extends Partial<BatchSearchView> {
  /** The rows that pass the filter. */
  total: number;
  rows: BatchSearchRow[];
}

export type BatchSearchFilter = Pick<BatchSearchRowsRequest, 'status' | 'chips' | 'multiOnly' | 'view' | 'sort'>;

/** A row by its place in the file. */
type Place = number;

interface TableColumn extends BatchSearchColumn, IndexedField<Place> {
  /** Where the cells themselves would be sorted otherwise. */
  sortedBy?: CellReader<Place>;
}

const { compare } = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' });
const NO_CHIPS: readonly FilterChip[] = [];

/** The cells hold codes and plain numbers, so that a filter means the same in every language. */
export class BatchSearchTable {
  readonly #index: BatchSearchIndex;
  readonly #table: TableIndex<Place>;
  readonly #columns: TableColumn[];
  readonly #fields: IndexedField<Place>[];
  readonly #searched: CellReader<Place>[];

  constructor(index: BatchSearchIndex, fileColumns: readonly string[]) {
    this.#index = index;
    this.#table = new TableIndex(Array.from({ length: index.length }, (_, at) => at));
    this.#columns = [
      {
        ...{ id: 'status', label: '', kind: 'enum', match: 'eq' },
        getValue: (at) => index.statusOf(at),
        sortedBy: (at) => String(index.statuses[at]),
      },
      {
        ...{ id: 'entities', label: '', kind: 'int', match: 'num' },
        getValue: (at) => (index.hitCounts[at] === 0 ? '' : String(index.hitCounts[at])),
      },
      {
        ...{ id: 'score', label: '', kind: 'float', match: 'num' },
        getValue: (at) => (Number.isNaN(index.topHitScores[at]) ? '' : index.topHitScores[at]!.toFixed(2)),
      },
      { ...{ id: 'rules', label: '', kind: 'enum', match: 'token' }, getValue: rulesReader(index) },
      ...fileColumns.map((column): TableColumn => {
        const getValue = (at: Place) => cellOf(index.inputs[at]!, column);
        const kind = inferKind(index.inputs.map((input) => cellOf(input, column)));
        return { id: INPUT_PREFIX + column, label: column, kind, match: deriveMatch(kind), getValue };
      }),
    ];
    this.#fields = [...this.#columns, { id: 'change', getValue: (at) => index.changeOf(at) ?? '' }];
    this.#searched = this.#columns.map(({ getValue }) => getValue);
  }

  /** The places of the rows that pass, in file order. */
  filtered({ status, chips = [], multiOnly = false, view = 'all' }: BatchSearchFilter): Uint32Array {
    const index = this.#index;
    const passes = new Uint8Array(index.length).fill(1);
    const keep = (isKept: (at: Place) => boolean) => {
      for (let at = 0; at < passes.length; at++) if (passes[at] === 1 && !isKept(at)) passes[at] = 0;
    };
    if (multiOnly) keep((at) => index.hitCounts[at]! > 1);
    if (status) keep((at) => index.statusOf(at) === status);
    if (view === 'changes') keep((at) => index.changeOf(at) !== 'unchanged');
    for (const chip of chips) keep(this.#chipTest(chip));
    return Uint32Array.from(this.#table.rows.filter((at) => passes[at] === 1));
  }

  #chipTest(chip: FilterChip): (at: Place) => boolean {
    const isWanted = chip.op !== '!=';
    if (chip.field === 'entity') {
      const hasEntity = this.#entityTest(cellFilter({ ...chip, op: isWanted ? chip.op : '=' }));
      return (at) => hasEntity(at) === isWanted;
    }
    const term = (chip.values[0] ?? '').toLowerCase();
    const isAny = chip.field === ANY_FIELD;
    if (isAny && (term === '' || (chip.op !== '=' && chip.op !== '!='))) return () => true;
    const passes = this.#table.passing({
      chips: isAny ? NO_CHIPS : [chip],
      term: isAny ? term : '',
      fields: this.#fields,
      searched: this.#searched,
    })!;
    if (!isAny) return (at) => passes[at] === 1;
    const hasEntity = this.#entityTest((id) => id.toLowerCase().includes(term));
    return (at) => (passes[at] === 1 || hasEntity(at)) === isWanted;
  }

  /** Each entity is looked at once: the ids of all hits as texts would take more memory than the rest. */
  #entityTest(isFound: (entityId: string) => boolean): (at: Place) => boolean {
    const index = this.#index;
    const found = Uint8Array.from(index.entities, ({ entityId }) => Number(isFound(entityId)));
    return (at) => entityNumbers(index, at).some((entity) => found[entity] === 1);
  }

  /** Equal rows stay in file order, in both directions. */
  sorted(places: Uint32Array, sort: BatchSearchFilter['sort']): Uint32Array {
    const column = this.#columns.find(({ id }) => id === sort?.column);
    if (!sort || !column) return places;
    const { getValue, sortedBy = getValue, match } = column;
    const isNumeric = match === 'num' || column.sortedBy !== undefined;
    const order = this.#table.order(sortedBy, isNumeric ? 'float' : 'string', sort.dir, compare);
    if (places.length === order.length) return Uint32Array.from(order);
    const passes = new Uint8Array(order.length);
    for (const at of places) passes[at] = 1;
    return Uint32Array.from(order.filter((at) => passes[at] === 1));
  }

  /** Of the rows at these places, which are in file order. */
  view(places: Uint32Array): BatchSearchView {
    const profiles = this.#columns.map(({ id, kind, match, getValue }) => [
      id,
      { ...this.#table.profile(getValue, kind, match, places), kind, match },
    ]);
    return {
      columns: this.#columns.map(({ id, label, kind, match }) => ({ id, label, kind, match })),
      profiles: Object.fromEntries(profiles),
      counts: countBatchSearchRows(this.#index, places),
      ...sharedEntities(this.#index, undefined, places),
    };
  }
}

function entityNumbers(index: BatchSearchIndex, at: Place): number[] {
  return Array.from({ length: index.hitCounts[at]! }, (_, number) => index.entityOf(at, number));
}

/** The rules behind any hit of a row. The same few sets come again and again. */
function rulesReader(index: BatchSearchIndex): CellReader<Place> {
  const texts = new Map<string, string>();
  return (at) => {
    const sets = new Set<number>();
    for (let number = 0; number < index.hitCounts[at]!; number++) sets.add(index.rulesOf(at, number));
    const key = [...sets].join();
    let text = texts.get(key);
    if (text === undefined) {
      text = [...new Set([...sets].flatMap((set) => index.ruleSets[set]!))].sort().join(' ');
      texts.set(key, text);
    }
    return text;
  };
}
