// @vitest-environment jsdom
import {
  createMemoryHistory,
  createRootRoute,
  createRoute,
  createRouter,
  RouterProvider,
} from '@tanstack/react-router';
import { act, cleanup, render } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { Connections, connectInstance } from '../../connection/test-connection.tsx';
import { ExplorationWorkspaceProvider, useExplorationWorkspace } from '../workspace/ExplorationWorkspaceProvider.tsx';
import { type RouteEntity, useRouteEntity } from './use-route-entity.ts';

afterEach(cleanup);

/**
 * What the workspace hook returned in the latest render of `Page`. Read it anew after each `act`,
 * since a copy taken earlier would be out of date.
 */
let workspace: ReturnType<typeof useExplorationWorkspace>;
const rootRoute = createRootRoute();
const route = createRoute({
  getParentRoute: () => rootRoute,
  path: '/exploration',
  component: Page,
  // Passes the search on unchecked, so `?id=anna` reaches the hook as `{ id: 'anna' }`.
  validateSearch: (search): RouteEntity => search,
});
function Page() {
  workspace = useExplorationWorkspace();
  useRouteEntity(route.useSearch());
  return null;
}

it('opens what an address names, but not what was removed on the way to its address', async () => {
  connectInstance({ status: 'idle' }, {}, { analytics: { track: async () => {} } });
  // jsdom has no working `scrollTo`, which the router may call when it navigates.
  vi.stubGlobal('scrollTo', () => {});
  const router = createRouter({
    routeTree: rootRoute.addChildren([route]),
    history: createMemoryHistory({ initialEntries: ['/exploration?id=anna'] }),
  });
  await act(async () => {
    render(
      <Connections>
        <ExplorationWorkspaceProvider>
          <RouterProvider router={router as never} />
        </ExplorationWorkspaceProvider>
      </Connections>,
    );
  });
  // Polls because the router loads its first route asynchronously.
  await expect.poll(() => workspace.openIds).toEqual(['anna']);

  // Another tab comes to the front and the address no longer names anna, whose tab is still in the
  // workspace.
  await act(async () => {
    workspace.openBatchSearchTab();
    await router.navigate({ to: '/exploration', search: {} });
  });
  expect(workspace.activeId).toBeNull();
  // Closing the front tab and removing anna follow each other without a wait, so an address change
  // started by the first has no time to finish before the second. `to: null` means that no entity
  // takes her place.
  act(() => void workspace.closeTabById(workspace.activeTabId!));
  act(() => void workspace.applyEntityRewrites([{ from: ['anna'], to: null }]));
  await act(async () => {});
  // Both must end empty: an address that still named anna could open her tab again.
  await expect.poll(() => [workspace.openIds, router.state.location.search]).toEqual([[], {}]);
});
