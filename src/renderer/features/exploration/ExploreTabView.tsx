/*
 * Connects the search page to the tab that keeps its state. A search writes params, query and
 * label in one update and ends the tab's preview state; a change of the tab search writes
 * recentSearch alone.
 */
import type { WorkspaceTab } from '../../../shared/ipc-contracts/workspace.ts';
import { useWorkspaceOperations } from '../workspace/ExplorationWorkspaceProvider.tsx';
import { useOpenAndShow } from '../workspace/use-open-and-show.ts';
import { WorkspaceEmptyState } from './WorkspaceEmptyState.tsx';

/** One search, kept in its tab. */
export function ExploreTabView({ tab }: { tab: Extract<WorkspaceTab, { kind: 'explore' }> }) {
  const { updateTab } = useWorkspaceOperations();
  const openAndShow = useOpenAndShow();
  return (
    <WorkspaceEmptyState
      params={tab.params}
      text={tab.query}
      tabSearch={tab.recentSearch}
      onTabSearchChange={(recentSearch) => updateTab(tab.id, { recentSearch })}
      onSearchChange={({ params, text, label }) => updateTab(tab.id, { params, query: text, label, preview: false })}
      onOpenRecent={(entityId) =>
        openAndShow(({ openEntity, closeTabById }) => {
          // Opens first and closes second, within one callback. Params that are an empty object
          // still count as a search and keep the tab.
          openEntity(entityId, 'recent');
          // The entity takes the place of a tab in which nothing was searched for.
          if (!tab.params && !tab.query) closeTabById(tab.id);
        })
      }
    />
  );
}
