import type { Benchmark } from '../scripts/bench.ts';
import { deriveMatch, inferKind } from '../src/shared/column-profile/column-kind.ts';
import { buildProfileFromValues } from '../src/shared/column-profile/column-profile.ts';
import { type FilterChip, rowMatchesChips } from '../src/shared/column-profile/filter-chip.ts';
import { PEOPLE_COLUMNS, peopleRows } from './people-rows.ts';

const search: FilterChip = { id: '', field: '*', op: '=', values: ['meiers'] };
const columnFilters: FilterChip[] = [
  { id: '', field: 'country', op: '!=', values: ['FR'] },
  { id: '', field: 'balance', op: '=', values: ['1000..80000'], match: 'num' },
  { id: '', field: 'recordedAt', op: '=', values: ['202'], match: 'dateprefix' },
];

export function* benchmarks(): Iterable<Benchmark> {
  const rows = peopleRows(100_000);
  for (const [name, chips] of [
    ['search all columns of 100,000 rows', [search]],
    ['filter them by three columns', columnFilters],
    ['do both', [...columnFilters, search]],
  ] as const) {
    yield { name, limitMs: 60, run: () => rows.filter(rowMatchesChips(chips)) };
  }

  const columns = PEOPLE_COLUMNS.map((name) => {
    const cells = rows.map((row) => row[name]!);
    const kind = inferKind(cells);
    return { name, kind, profile: () => buildProfileFromValues(cells, kind, deriveMatch(kind)) };
  });
  yield { name: 'profile all 12 columns', limitMs: 300, run: () => columns.map(({ profile }) => profile()) };
  for (const { name, kind, profile } of columns) yield { name: `profile ${name} (${kind})`, limitMs: 50, run: profile };
}
