import './styles/base.css';
import './styles/fonts.ts';
import { notifyManager, QueryCache, QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { RouterProvider } from '@tanstack/react-router';
import { createRoot } from 'react-dom/client';
import type { Locale } from '../shared/i18n/index.ts';
import { buildRouter } from './app/router.tsx';
import { readStartPreferences } from './app/start-preferences.ts';
import { startTranslations, switchTranslations } from './lib/i18n.ts';

const root = document.getElementById('root');
if (!root) throw new Error('#root element not found');

// A button that rests while its change runs does so before the second click of a double click.
notifyManager.setScheduler(queueMicrotask);
const queryClient = new QueryClient({
  queryCache: new QueryCache({
    onError: (error, { queryKey, meta }) => console.error(meta?.failure ?? `Failed to read ${queryKey[0]}:`, error),
  }),
  defaultOptions: {
    // All reads go to the main process, which answers without the internet too.
    queries: { staleTime: 30_000, retry: 1, networkMode: 'always' },
    mutations: { networkMode: 'always' },
  },
});
// The document names the user's language, so its texts load while the settings are read.
const [start] = await Promise.all([readStartPreferences(), startTranslations(document.documentElement.lang as Locale)]);
if (start.locale) await switchTranslations(start.locale.resolved);

createRoot(root).render(
  <QueryClientProvider client={queryClient}>
    <RouterProvider router={buildRouter({ queryClient, start })} />
  </QueryClientProvider>,
);
