import type { ReactNode } from 'react';
import {
  PendingSampleImportProvider,
  PendingSampleImportTrigger,
} from '../features/batch-dedup/sample-import/PendingSampleImport.tsx';
import { EndedSearches } from '../features/batch-search/EndedSearches.tsx';
import { FisheryHost } from '../features/easter-egg/FisheryHost.tsx';
import { ReviewLockRecovery } from '../features/exploration/ReviewLockRecovery.tsx';
import { ExplorationWorkspaceProvider } from '../features/exploration/workspace/ExplorationWorkspaceProvider.tsx';
import { AttachedCacheSync } from '../features/profiles/queries.ts';
import { SaasCacheReset } from '../lib/organization-queries.ts';
import { AnalyticsHost } from './AnalyticsHost.tsx';
import { AppShell } from './AppShell.tsx';
import { AuthProvider } from './AuthProvider.tsx';
import { AutoHideUIProvider } from './AutoHideUIProvider.tsx';
import { EntityEventBusProvider } from './EntityEventBus.tsx';
import { EntityIdRewriter } from './EntityIdRewriter.tsx';
import { ExternalConnectionProvider } from './ExternalConnectionProvider.tsx';
import { GraphQLProvider } from './GraphQLProvider.tsx';
import { Heartbeat } from './Heartbeat.tsx';
import { LocaleProvider } from './LocaleProvider.tsx';
import { ReleaseNotesOnUpgrade } from './ReleaseNotesOnUpgrade.tsx';
import { SimpleUiProvider } from './simple-ui/SimpleUiProvider.tsx';
import type { StartPreferences } from './start-preferences.ts';
import { ThemeProvider } from './ThemeProvider.tsx';
import { UpdatesProvider } from './UpdatesProvider.tsx';
import { VandrelStoreProvider } from './VandrelStoreProvider.tsx';

/** Everything that lives as long as the page; only the routed view inside the shell changes. */
export function RootLayout({ start }: { start: StartPreferences }) {
  return (
    <Providers start={start}>
      <EntityIdRewriter />
      <PendingSampleImportTrigger />
      <EndedSearches />
      <SaasCacheReset />
      <AttachedCacheSync />
      <ReviewLockRecovery />
      <AnalyticsHost />
      <ReleaseNotesOnUpgrade />
      <Heartbeat />
      <AppShell />
      <FisheryHost />
    </Providers>
  );
}

function Providers({ start, children }: { start: StartPreferences; children: ReactNode }) {
  return (
    <LocaleProvider start={start.locale}>
      <ThemeProvider start={start.theme}>
        <AuthProvider>
          <AutoHideUIProvider start={start.autoHide}>
            <ExternalConnectionProvider start={start.external}>
              <VandrelStoreProvider start={start.store}>
                <GraphQLProvider>
                  <EntityEventBusProvider>
                    <ExplorationWorkspaceProvider>
                      <PendingSampleImportProvider>
                        <UpdatesProvider>
                          <SimpleUiProvider>{children}</SimpleUiProvider>
                        </UpdatesProvider>
                      </PendingSampleImportProvider>
                    </ExplorationWorkspaceProvider>
                  </EntityEventBusProvider>
                </GraphQLProvider>
              </VandrelStoreProvider>
            </ExternalConnectionProvider>
          </AutoHideUIProvider>
        </AuthProvider>
      </ThemeProvider>
    </LocaleProvider>
  );
}
