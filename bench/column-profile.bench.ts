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

const search = (text: string): FilterChip => ({ id: '', field: '*', op: '=', values: [text] });

export function* benchmarks(): Iterable<Benchmark> {
  const rows = peopleRows(100_000);
  const index = new TableIndex(rows);
  let keys = 0;
  const typed = () => search('meiers'.slice(0, 1 + (keys++ % 6)));
  yield { name: 'a key typed into the search', limitMs: 60, run: () => index.matching([typed()]) };
  yield { name: 'and with filters on 3 columns', limitMs: 60, run: () => index.matching([...columnFilters, typed()]) };
  // An index of its own for each run: the last one would know the answer.
  yield { name: 'a word pasted into it', limitMs: 60, run: () => new TableIndex(rows).matching([search('meiers')]) };
  yield {
    name: 'a new filter on a column',
    limitMs: 60,
    run: () => new TableIndex(rows).matching([columnFilters[1]!]),
  };

  const columns = PEOPLE_COLUMNS.map((name) => {
    const cells = rows.map((row) => row[name]!);
    const kind = inferKind(cells);
    return { name, cells, kind, match: deriveMatch(kind) };
  });
  const shown = index.matching(columnFilters);
  yield {
    name: 'profile all 12 columns after a key',
    limitMs: 300,
    run: () => columns.map(({ name, kind, match }) => index.profile(name, kind, match, shown)),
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
