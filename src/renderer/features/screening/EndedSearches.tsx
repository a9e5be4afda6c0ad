import { useEffect } from 'react';
import { useExplorationWorkspace } from '../workspace/ExplorationWorkspaceProvider.tsx';
import { forgetClosedTabs } from './search-tabs.ts';

/** Ends the searches of tabs that were closed. Their views can't: a tab may be closed while they aren't there. */
export function EndedSearches() {
  const { tabs, isTabLeft } = useExplorationWorkspace();
  useEffect(() => {
    const open = new Set(tabs.map(({ id }) => id));
    forgetClosedTabs((tabId) => open.has(tabId) || isTabLeft(tabId));
  }, [tabs, isTabLeft]);
  return null;
}
