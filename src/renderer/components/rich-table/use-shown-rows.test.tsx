// @vitest-environment jsdom
import { renderHook, waitFor } from '@testing-library/react';
import { expect, it } from 'vitest';
import { startTranslations } from '../../lib/i18n.ts';
import { LocaleProvider } from '../../providers/LocaleProvider.tsx';
import { searchNames } from './search-setup.ts';
import { useTableState } from './use-table-state.ts';

await startTranslations('en');

// Profiles are asked for through the whole hook, so the ids pass through the batching and merging
// into state, too.
it('counts the values of columns whatever a file has named them', async () => {
  // A plain assignment under "__proto__" would set an object's prototype and leave no key;
  // "constructor" is found on plain objects even when nothing was stored.
  const ids = ['__proto__', 'constructor', 'city'];
  const rows = [{ city: 'Graz' }, { city: 'Graz' }];
  const columns = ids.map((id) => ({
    id,
    label: id,
    kind: 'string' as const,
    getValue: (row: (typeof rows)[0]) => row.city,
  }));
  // Built once outside the render callback: new rows or columns on each render would restart the
  // counting each time.
  const options = { ...searchNames<(typeof rows)[0]>(columns, {}), rows, columns, profiles: true };
  const { result } = renderHook(() => useTableState(options), {
    wrapper: (props) => <LocaleProvider start={{ preference: 'en', resolved: 'en' }} {...props} />,
  });
  await waitFor(() => expect(Object.keys(result.current.profiles ?? {})).toEqual(ids));
});
