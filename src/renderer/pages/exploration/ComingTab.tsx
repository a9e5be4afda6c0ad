import { useTranslation } from 'react-i18next';
import type { WorkspaceTab } from '../../../shared/ipc-contracts/workspace.ts';
import { ComingPage } from '../../components/ComingPage.tsx';
import { presentTab } from '../../features/workspace/tab-kinds.ts';

/** Holds the place of a tab's view that isn't built yet. */
export function ComingTab({ tab }: { tab: WorkspaceTab }) {
  const { t } = useTranslation();
  return <ComingPage title={presentTab(tab, t).name} />;
}
