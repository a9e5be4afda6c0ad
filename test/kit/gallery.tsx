// Every component of the kit in its states, to look at and for the tests to use: `npx vite test/kit`, then
// `gallery.html`, with `?dark` for the dark theme and `?de` for German.
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import {
  createHashHistory,
  createRootRoute,
  createRoute,
  createRouter,
  Outlet,
  RouterProvider,
} from '@tanstack/react-router';
import { createContext, use, useMemo, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { AuthProvider } from '../../src/renderer/account/AuthProvider.tsx';
import { ExternalConnectionProvider } from '../../src/renderer/connection/ExternalConnectionProvider.tsx';
import { VandrelStoreProvider } from '../../src/renderer/connection/VandrelStoreProvider.tsx';
import { startTranslations } from '../../src/renderer/lib/i18n.ts';
import { LocaleProvider } from '../../src/renderer/providers/LocaleProvider.tsx';
import '../../src/renderer/styles/base.css';
import '../../src/renderer/styles/fonts.ts';
import { galleryBridge } from './bridge.ts';
import { CardsPage } from './Cards.tsx';
import { Controls } from './Controls.tsx';
import './gallery.css';
import { ColumnsPage } from './Columns.tsx';
import { DiagramsPage } from './Diagrams.tsx';
import { TablesPage } from './EntityTables.tsx';
import { MappingPage } from './Mapping.tsx';
import { DataPage, FormPage, Tabbed } from './Pages.tsx';
import { RecordsPage } from './Tables.tsx';

/**
 * Read once at load, from the query that stands before the hash. Routes live in the hash, so going
 * from one page to another keeps theme and language.
 */
const options = new URLSearchParams(location.search);
const locale = options.has('de') ? 'de' : 'en';
const queryClient = new QueryClient();
/**
 * The default does nothing, so a component outside `Gallery` may log without failing.
 */
const LogContext = createContext<(event: string) => void>(() => {});
const useLog = () => use(LogContext);

/**
 * Holds the event log for as long as the document lives. The `output` is outside the `Outlet`, so
 * a route change leaves it alone: "save New Name", logged on `/form`, can still be read on `/`. It
 * is outside the other providers as well.
 */
function Gallery() {
  const [events, setEvents] = useState<string[]>([]);
  // One function for good: the updater form appends to the newest list, so it needs no
  // dependencies, and an event gives the context no new value.
  const log = useMemo(() => (event: string) => setEvents((before) => [...before, event]), []);
  return (
    <LogContext value={log}>
      <QueryClientProvider client={queryClient}>
        <LocaleProvider start={{ preference: locale, resolved: locale }}>
          <AuthProvider>
            <VandrelStoreProvider>
              <ExternalConnectionProvider>
                <Outlet />
              </ExternalConnectionProvider>
            </VandrelStoreProvider>
          </AuthProvider>
        </LocaleProvider>
      </QueryClientProvider>
      <output>{events.join(', ')}</output>
    </LogContext>
  );
}

const root = createRootRoute({ component: Gallery });
/**
 * `component` must be rendered as a component and not called as a plain function, because most of
 * the routes below use the `useLog` hook in it.
 */
const page = (path: string, component: () => React.ReactNode) =>
  createRoute({ getParentRoute: () => root, path, component });
const routeTree = root.addChildren([
  page('/', () => (
    <main className="gallery">
      <Controls log={useLog()} />
    </main>
  )),
  page('/data', () => <DataPage log={useLog()} />),
  page('/cards', () => <CardsPage log={useLog()} />),
  page('/form', () => <FormPage log={useLog()} />),
  page('/columns', () => <ColumnsPage />),
  page('/mapping', () => <MappingPage log={useLog()} />),
  page('/records', () => <RecordsPage log={useLog()} />),
  page('/diagrams', () => <DiagramsPage />),
  page('/tables', () => <TablesPage log={useLog()} />),
  page('/tab', () => {
    // Shared, so that what the tab reports and what its form reports stand in one log in the order
    // they happened.
    const log = useLog();
    return (
      <Tabbed log={log}>
        <FormPage log={log} />
      </Tabbed>
    );
  }),
]);

// Set before anything renders, so that components find it from their first render. The imported
// modules have run by now and can't rely on it while they load.
Object.assign(window, { vandrel: galleryBridge() });
document.documentElement.classList.toggle('dark', options.has('dark'));
// Rendering waits for this, so no component renders before the translations have started. The
// `output` that `GalleryServer.open` waits for appears only afterwards.
await startTranslations(locale);
createRoot(document.getElementById('root')!).render(
  <RouterProvider router={createRouter({ routeTree, history: createHashHistory() })} />,
);
