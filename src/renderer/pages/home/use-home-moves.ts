import { useNavigate } from '@tanstack/react-router';
import { useExplorationWorkspace } from '../../features/exploration/workspace/ExplorationWorkspaceProvider.tsx';
import { useIsExternal } from '../../lib/active-connection.ts';

/** Where the page leads: each opens its tab as a preview and shows it. */
export function useHomeMoves() {
  const navigate = useNavigate();
  const workspace = useExplorationWorkspace();
  const isExternal = useIsExternal();
  const showTab = () => void navigate({ to: '/exploration', search: {} });
  return {
    lookUp() {
      workspace.openExploreTab({ preview: true });
      showTab();
    },
    exploreDatasets() {
      if (isExternal) workspace.openExternalDatasetsTab(true);
      else workspace.openDataTab(true);
      showTab();
    },
    upload() {
      workspace.openBatchImportTab(true);
      showTab();
    },
    openConsole: () => void navigate({ to: '/graphql-console' }),
  };
}

export type HomeMoves = ReturnType<typeof useHomeMoves>;
