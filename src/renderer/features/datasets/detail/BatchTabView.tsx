/*
 * Connects a workspace tab to the detail view of its dataset: it supplies the active profile and
 * the schema of the tab's use case, and closes the tab by its id once the deletion is reported.
 */
import type { WorkspaceTab } from '../../../../shared/ipc-contracts/workspace.ts';
import { getUseCaseConfig } from '../../../../shared/use-cases.ts';
import { useVandrel } from '../../../connection/VandrelStoreProvider.tsx';
import { useWorkspaceOperations } from '../../workspace/ExplorationWorkspaceProvider.tsx';
import { BatchHistoryDetailView } from './BatchHistoryDetailView.tsx';

/** The tab of one dataset; it closes when the dataset is deleted. */
export function BatchTabView({ tab }: { tab: Extract<WorkspaceTab, { kind: 'batch' }> }) {
  const { activeProfile } = useVandrel();
  const { closeTabById } = useWorkspaceOperations();
  // Without an active profile there is no id to read the dataset by, so nothing is drawn.
  if (!activeProfile) return null;
  return (
    <BatchHistoryDetailView
      profileId={activeProfile.id}
      batchId={tab.batchId}
      config={getUseCaseConfig(tab.useCaseId)}
      onDeleted={() => closeTabById(tab.id)}
    />
  );
}
