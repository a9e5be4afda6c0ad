/*
 * Nests the app-wide providers around the shell and a row of companions that work beside it.
 * RootLayout gets the start preferences and passes them to Providers, which hands single fields to
 * the providers that begin with them. The companions are siblings of AppShell below the innermost
 * provider, so each of them can use the context of every provider here. None of them is chosen by
 * a route, so they stay mounted while pages change.
 */
import type { ReactNode } from 'react';
import { AuthProvider } from '../account/AuthProvider.tsx';
import { SaasCacheReset } from '../account/organization-queries.ts';
import { EntityEventBusProvider } from '../connection/EntityEventBus.tsx';
import { ExternalConnectionProvider } from '../connection/ExternalConnectionProvider.tsx';
import { VandrelStoreProvider } from '../connection/VandrelStoreProvider.tsx';
import {
  PendingSampleImportProvider,
  PendingSampleImportTrigger,
} from '../features/datasets/import/sample-import/PendingSampleImport.tsx';
import { FisheryHost } from '../features/easter-egg/FisheryHost.tsx';
import { McpCommandHost } from '../features/mcp/McpCommandHost.tsx';
import { AttachedCacheSync } from '../features/profiles/queries.ts';
import { ReviewLockRecovery } from '../features/review/ReviewLockRecovery.tsx';
import { EndedSearches } from '../features/screening/EndedSearches.tsx';
import { ExplorationWorkspaceProvider } from '../features/workspace/ExplorationWorkspaceProvider.tsx';
import { AutoHideUIProvider } from '../providers/AutoHideUIProvider.tsx';
import { LocaleProvider } from '../providers/LocaleProvider.tsx';
import { SimpleUiProvider } from '../providers/simple-ui/SimpleUiProvider.tsx';
import { ThemeProvider } from '../providers/ThemeProvider.tsx';
import { UpdatesProvider } from '../providers/UpdatesProvider.tsx';
import { AmbletLocationTracker } from './AmbletLocationTracker.tsx';
import { AnalyticsHost } from './AnalyticsHost.tsx';
import { AppShell } from './AppShell.tsx';
import { EntityIdRewriter } from './EntityIdRewriter.tsx';
import { Heartbeat } from './Heartbeat.tsx';
import { KeptRecordsNotice } from './KeptRecordsNotice.tsx';
import { LateFailureNotice } from './LateFailureNotice.tsx';
import { ReleaseNotesOnUpgrade } from './ReleaseNotesOnUpgrade.tsx';
import { SimpleUiConnection } from './SimpleUiConnection.tsx';
import { SimpleUiLanding } from './SimpleUiLanding.tsx';
import type { StartPreferences } from './start-preferences.ts';

/** Everything that lives as long as the page; only the routed view inside the shell changes. */
export function RootLayout({ start }: { start: StartPreferences }) {
  // Moving one of these into a routed page would mount it again with each visit.
  // SimpleUiConnection remembers in a ref that it has asked to connect, and would ask anew;
  // ReleaseNotesOnUpgrade would query the upgrade notice again. SimpleUiConnection and
  // SimpleUiLanding render nothing and act through effects alone.
  return (
    <Providers start={start}>
      <SimpleUiConnection />
      <SimpleUiLanding />
      <AmbletLocationTracker />
      <EntityIdRewriter />
      <PendingSampleImportTrigger />
      <EndedSearches />
      <SaasCacheReset />
      <AttachedCacheSync />
      <ReviewLockRecovery />
      <AnalyticsHost />
      <ReleaseNotesOnUpgrade />
      <KeptRecordsNotice />
      <LateFailureNotice />
      <Heartbeat />
      <AppShell />
      <FisheryHost />
      <McpCommandHost />
    </Providers>
  );
}

/**
 * The nesting is an order of dependence: a hook finds only the providers above its caller. A
 * provider can therefore use the contexts of those outside it, and loses them when it is moved
 * outward past them.
 */
function Providers({ start, children }: { start: StartPreferences; children: ReactNode }) {
  // Five providers take a field of `start`: locale, theme, autoHide, external and store. The
  // others begin without one.
  return (
    <LocaleProvider start={start.locale}>
      <ThemeProvider start={start.theme}>
        <AuthProvider>
          <AutoHideUIProvider start={start.autoHide}>
            <ExternalConnectionProvider start={start.external}>
              <VandrelStoreProvider start={start.store}>
                <EntityEventBusProvider>
                  <ExplorationWorkspaceProvider>
                    <PendingSampleImportProvider>
                      <UpdatesProvider>
                        <SimpleUiProvider>{children}</SimpleUiProvider>
                      </UpdatesProvider>
                    </PendingSampleImportProvider>
                  </ExplorationWorkspaceProvider>
                </EntityEventBusProvider>
              </VandrelStoreProvider>
            </ExternalConnectionProvider>
          </AutoHideUIProvider>
        </AuthProvider>
      </ThemeProvider>
    </LocaleProvider>
  );
}
