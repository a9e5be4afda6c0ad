// @vitest-environment jsdom
import { render } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { Connections, connected, connectInstance } from '../../connection/test-connection.tsx';
import { startTranslations } from '../../lib/i18n.ts';
import { LocaleProvider } from '../../providers/LocaleProvider.tsx';
import { RichTable } from './RichTable.tsx';

// Has to finish before anything renders, since the test compares English text.
await startTranslations('en');

const columns = [{ id: 'name', label: 'Name', kind: 'string' as const, getValue: (name: string) => name }];
/**
 * One array for both renders, so that only `loading` changes between them.
 */
const NOBODY: string[] = [];

it('counts its rows once they are there, and never none before', () => {
  connectInstance(connected('north'), {});
  vi.stubGlobal(
    'ResizeObserver',
    class {
      /**
       * jsdom has no ResizeObserver. Empty methods will do, as the test doesn't depend on any
       * size.
       */
      observe() {}
      disconnect() {}
    },
  );
  const table = (loading: boolean) => (
    <LocaleProvider start={{ preference: 'en', resolved: 'en' }}>
      <Connections>
        <RichTable
          tableType="search-results"
          rows={NOBODY}
          rowKey={(name) => name}
          columns={columns}
          search={{ placeholder: '', title: '' }}
          loading={loading}
        />
      </Connections>
    </LocaleProvider>
  );
  const { container, rerender, unmount } = render(table(true));
  const footer = () => container.querySelector('footer')?.textContent;
  // An empty string, not undefined: the footer must be there already and say nothing yet.
  expect(footer()).toBe('');
  // Updates the mounted table instead of making a new one, as when loading ends in use.
  rerender(table(false));
  expect(footer()).toBe('Showing 0 of 0');
  unmount();
});
