import { useEffect } from 'react';
import { useExplorationWorkspace } from '../workspace/ExplorationWorkspaceProvider.tsx';
import { forgetTabsExcept } from './search-tabs.ts';

/** Ends the searches of tabs that were closed. Their views can't: a tab may be closed while they aren't there. */
export function EndedSearches() {
  const { tabs } = useExplorationWorkspace();
  useEffect(() => forgetTabsExcept(new Set(tabs.map(({ id }) => id))), [tabs]);
  return null;
}
