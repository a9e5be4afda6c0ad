/*
 * Times how a table of 100,000 rows is searched, filtered, sorted and profiled. The rows are made
 * once, when the first benchmark is asked for. The search benchmarks and the profiles after a key
 * share one TableIndex, while first filters and sorts build a new one in each run. The last part
 * works out the kind and match of each column beforehand, so that a run holds nothing but the
 * profiling.
 */
import type { Benchmark } from '../scripts/bench.ts';
import {
  buildProfileFromValues,
  deriveMatch,
  type FilterChip,
  inferKind,
  TableIndex,
} from '../src/shared/column-profile.ts';
import { PEOPLE_COLUMNS, peopleRows } from './people-rows.ts';

const columnFilters: FilterChip[] = [
  { id: '', field: 'country', op: '!=', values: ['FR'] },
  { id: '', field: 'balance', op: '=', values: ['1000..80000'], match: 'num' },
  { id: '', field: 'recordedAt', op: '=', values: ['202'], match: 'dateprefix' },
];

const fields = PEOPLE_COLUMNS.map((id) => ({ id, getValue: (row: Record<string, string>) => row[id]! }));
const searched = fields.map(({ getValue }) => getValue);
/**
 * With numeric, "r2" sorts before "r10"; with base sensitivity, "a", "A" and "á" count as equal.
 */
const { compare } = new Intl.Collator('en', { numeric: true, sensitivity: 'base' });

export function* benchmarks(): Iterable<Benchmark> {
  const rows = peopleRows(100_000);
  const index = new TableIndex(rows);
  let keys = 0;
  // Gives "m", "me" and so on up to "meiers", then starts again with "m" at the seventh call. The
  // counter is shared by both search benchmarks, so a term differs from the one before it.
  const typed = () => 'meiers'.slice(0, 1 + (keys++ % 6));
  const filter = { chips: [], term: '', fields, searched };
  yield { name: 'a key typed into the search', limitMs: 60, run: () => index.passing({ ...filter, term: typed() }) };
  yield {
    name: 'and with filters on 3 columns',
    limitMs: 60,
    run: () => index.passing({ ...filter, chips: columnFilters, term: typed() }),
  };
  const decade = (field: string): FilterChip => ({ id: '', field, op: '=', values: ['199'], match: 'dateprefix' });
  for (const [name, chip] of [
    ['numbers', columnFilters[1]!],
    ['days', decade('dateOfBirth')],
    ['dates and times', decade('recordedAt')],
  ] as const) {
    // The index is made inside the run, so nothing from an earlier run is at hand, and the time to
    // construct it counts.
    const run = () => new TableIndex(rows).passing({ ...filter, chips: [chip] });
    yield { name: `a first filter on a column of ${name}`, limitMs: 60, run };
  }
  for (const [name, kind] of [
    ['customer', 'id'],
    ['lastName', 'string'],
    ['email', 'email'],
    ['balance', 'float'],
  ] as const) {
    const { getValue } = fields.find(({ id }) => id === name)!;
    const run = () => new TableIndex(rows).order(getValue, kind, 'asc', compare);
    yield { name: `sort by ${name}`, limitMs: 400, run };
  }

  const columns = PEOPLE_COLUMNS.map((name) => {
    const cells = rows.map((row) => row[name]!);
    const kind = inferKind(cells);
    return { name, cells, kind, match: deriveMatch(kind) };
  });
  const passes = index.passing({ ...filter, chips: columnFilters })!;
  // Turns the flags per row into row numbers: flags 1, 0, 1 become 0 and 2.
  const shown = Int32Array.from(rows.keys()).filter((at) => passes[at] === 1);
  yield {
    name: 'profile all 12 columns after a key',
    limitMs: 300,
    // Columns and searched both follow the order of PEOPLE_COLUMNS, which is why one position fits
    // both.
    run: () => columns.map(({ kind, match }, i) => index.profile(searched[i]!, kind, match, shown)),
  };
  yield {
    name: 'profile them for the first time',
    limitMs: 300,
    run: () => columns.map(({ cells, kind, match }) => buildProfileFromValues(cells, kind, match)),
  };
  for (const { name, cells, kind, match } of columns) {
    yield { name: `  ${name} (${kind})`, limitMs: 50, run: () => buildProfileFromValues(cells, kind, match) };
  }
}
