import { Database } from 'lucide-react';
import type { UseCaseId } from '../../../../shared/use-cases.ts';
import { activate } from '../workspace-state.ts';
import { shortId, tabKind } from './tab-kind.ts';

export interface OpenedDataset {
  useCaseId?: UseCaseId;
  fileName?: string;
  /** The tab whose work led to the dataset; null when it has gone on to something else. */
  follows?: string | null;
}

/** One dataset. */
export const batchTabs = tabKind('batch')({
  present({ batchId, fileName }, t) {
    const shown = { icon: Database, idChip: shortId(batchId) };
    if (fileName) return { ...shown, name: fileName, title: `${fileName} (${batchId})` };
    return { ...shown, name: t('exploration.tabStrip.batchImport'), title: batchId };
  },
  openers: (opening) => ({
    /** One that follows another tab is shown at once only where that one is: nobody is torn from other work. */
    openBatchTab(batchId: string, { useCaseId, fileName, follows }: OpenedDataset = {}): string {
      const { workspace } = opening;
      const shownId = workspace.state.activeTabId;
      const tabId = opening.open({
        id: `batch:${batchId}`,
        kind: 'batch',
        openedAt: Date.now(),
        batchId,
        useCaseId: useCaseId ?? opening.useCaseId ?? 'person',
        ...(fileName !== undefined && { fileName }),
      });
      if (follows !== undefined && shownId && follows !== shownId) workspace.change(activate(workspace.state, shownId));
      return tabId;
    },
  }),
});
