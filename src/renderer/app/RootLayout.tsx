import type { ReactNode } from 'react';
import { AppShell } from './AppShell.tsx';
import { AuthProvider } from './AuthProvider.tsx';
import { ExternalConnectionProvider } from './ExternalConnectionProvider.tsx';
import { GraphQLProvider } from './GraphQLProvider.tsx';
import { LocaleProvider } from './LocaleProvider.tsx';
import type { StartPreferences } from './start-preferences.ts';
import { ThemeProvider } from './ThemeProvider.tsx';
import { VandrelStoreProvider } from './VandrelStoreProvider.tsx';

/** Everything that lives as long as the page; only the routed view inside the shell changes. */
export function RootLayout({ start }: { start: StartPreferences }) {
  return (
    <Providers start={start}>
      <AppShell />
    </Providers>
  );
}

function Providers({ start, children }: { start: StartPreferences; children: ReactNode }) {
  return (
    <LocaleProvider start={start.locale}>
      <ThemeProvider start={start.theme}>
        <AuthProvider>
          <ExternalConnectionProvider>
            <VandrelStoreProvider>
              <GraphQLProvider>{children}</GraphQLProvider>
            </VandrelStoreProvider>
          </ExternalConnectionProvider>
        </AuthProvider>
      </ThemeProvider>
    </LocaleProvider>
  );
}
