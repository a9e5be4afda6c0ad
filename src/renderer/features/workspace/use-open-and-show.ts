import { useNavigate } from '@tanstack/react-router';
import { useCallback } from 'react';
import { useWorkspaceOperations, type WorkspaceOperations } from './ExplorationWorkspaceProvider.tsx';

/** From any page: `openAndShow(({ openEntity }) => openEntity(id))` opens the tab and goes where it is shown. */
export function useOpenAndShow(): (open: (workspace: WorkspaceOperations) => unknown) => void {
  const navigate = useNavigate();
  const workspace = useWorkspaceOperations();
  return useCallback(
    (open) => {
      open(workspace);
      void navigate({ to: '/exploration', search: {} });
    },
    [navigate, workspace],
  );
}
