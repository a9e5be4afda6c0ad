// @vitest-environment jsdom
import { act, cleanup, render } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { startTranslations } from '../../lib/i18n.ts';
import { tableFilterController, tableSortController } from '../../lib/steering/table-controllers.ts';
import { LocaleProvider } from '../../providers/LocaleProvider.tsx';
import type { TableSteering } from './props.ts';
import { SteeringBridge } from './SteeringBridge.tsx';
import { searchNames } from './search-setup.ts';
import { type TableState, useTableState } from './use-table-state.ts';

// A `track` that does nothing, set before the first table is drawn, so that counting a filter has
// something to call.
vi.stubGlobal('vandrel', { analytics: { track: async () => {} } });
afterEach(cleanup);
await startTranslations('en');
// A filter is counted a moment later: another file would have begun by then.
vi.useFakeTimers();

const columns = ['name', 'fingerprint'].map((id) => ({
  id,
  label: id,
  kind: 'string' as const,
  // A row is its own value in both columns, so sorting by either one gives the same order of
  // names.
  getValue: (row: string) => row,
}));
const rows = ['Anna', 'Ben', 'Clara'];

/**
 * The state of the latest render, for the tests to read, as the bridge itself draws nothing.
 */
let shown: TableState<string>;

function Table({ steering }: { steering: TableSteering }) {
  shown = useTableState({ ...searchNames(columns, {}), rows, columns, defaultSortKey: 'name' });
  return <SteeringBridge steering={steering} {...shown} />;
}

function show(steering: TableSteering) {
  render(
    <LocaleProvider start={{ preference: 'en', resolved: 'en' }}>
      <Table steering={steering} />
    </LocaleProvider>,
  );
}

// `risk` stands for the column `fingerprint` in both directions, while `name` has no other name
// and passes through unchanged.
it('sorts by the names that agents know, and tells them the same names', () => {
  show({ key: 'search-results', sortKeys: { risk: 'fingerprint' } });
  expect(tableSortController.getActive('search-results')).toEqual({ key: 'name', dir: 'asc' });
  act(() => tableSortController.request('search-results', { key: 'risk', dir: 'desc' }));
  expect(shown).toMatchObject({ sortKey: 'fingerprint', sortDir: 'desc', visible: ['Clara', 'Ben', 'Anna'] });
  expect(tableSortController.getActive('search-results')).toEqual({ key: 'risk', dir: 'desc' });
});

// Without a filter kind, the agent's text goes into the search box, and "ann" finds Anna whatever
// the case. As expressions, `name!=Anna` leaves Ben and Clara, and `a` then keeps only Clara.
it.each([
  [undefined, 'ann', ['Anna']],
  ['expressions' as const, ['name!=Anna', 'a'], ['Clara']],
])('filters by what an agent asks for (%s)', (filter, asked, left) => {
  show({ key: 'records', filter });
  act(() => tableFilterController.request('records', asked));
  expect(shown.visible).toEqual(left);
  expect(tableFilterController.getActive('records')).toEqual(asked);
});
