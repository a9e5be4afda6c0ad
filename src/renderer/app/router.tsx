import type { QueryClient } from '@tanstack/react-query';
import { createHashHistory, createRootRouteWithContext, createRoute, createRouter } from '@tanstack/react-router';
import { RootLayout } from './RootLayout.tsx';
import type { StartPreferences } from './start-preferences.ts';

interface RouterContext {
  queryClient: QueryClient;
  start: StartPreferences;
}

const rootRoute = createRootRouteWithContext<RouterContext>()({
  component: () => <RootLayout start={rootRoute.useRouteContext().start} />,
});

const routeTree = rootRoute.addChildren([
  createRoute({ getParentRoute: () => rootRoute, path: '/', component: () => null }),
]);

export function buildRouter(context: RouterContext) {
  return createRouter({ routeTree, history: createHashHistory(), defaultPreload: 'intent', context });
}

declare module '@tanstack/react-router' {
  interface Register {
    router: ReturnType<typeof buildRouter>;
  }
}
