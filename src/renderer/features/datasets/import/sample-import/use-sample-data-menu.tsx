/*
 * Builds the header's dropdown for sample data: one entry opens the sample import tab, the other
 * two download files through the bridge. One busy state covers both downloads, so while either
 * runs both entries are disabled and the running one is marked busy. Importing first checks
 * whether the active profile's earlier run is outdated, and only then touches the tabs.
 */
import { Download, FileDown, FileSpreadsheet, Upload } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { UseCaseId } from '../../../../../shared/use-cases.ts';
import { Menu } from '../../../../components/menu/Menu.tsx';
import type { HeaderAction } from '../../../../components/page/header-action.ts';
import { useVandrel } from '../../../../connection/VandrelStoreProvider.tsx';
import { vandrelBridge } from '../../../../lib/bridge.ts';
import { useOpenAndShow } from '../../../workspace/use-open-and-show.ts';
import { forgetOutdatedRun } from './sample-runs.ts';

type DownloadKind = 'zip' | 'header';

/** What the program's sample data is good for; undefined without a use case. */
export function useSampleDataMenu(useCaseId: UseCaseId | undefined): HeaderAction | undefined {
  const { t } = useTranslation();
  const openAndShow = useOpenAndShow();
  const { activeProfile } = useVandrel();
  const [busy, setBusy] = useState<DownloadKind | null>(null);
  // Has to stay below the hooks: React needs the same hooks in the same order when the use case
  // comes or goes.
  if (!useCaseId) return undefined;

  const importSamples = async () => {
    // A check that fails counts as not outdated, so the tab opens all the same.
    const isOutdated = activeProfile !== null && (await forgetOutdatedRun(activeProfile.id).catch(() => false));
    openAndShow(({ openSampleImportTab, closeTabById }) => {
      // Opening returns the id that closing needs, so the outdated tab is reached by opening it
      // first.
      if (isOutdated) closeTabById(openSampleImportTab()); // a new tab begins a new run
      openSampleImportTab();
    });
  };
  const download = async (kind: DownloadKind) => {
    const { downloadZip, downloadHeader } = vandrelBridge().sampleData;
    setBusy(kind);
    try {
      await (kind === 'zip' ? downloadZip : downloadHeader)(useCaseId);
    } catch (error) {
      console.error(`[SampleDataMenu] ${kind}`, error);
    } finally {
      // Also after a failure, or both downloads would stay disabled.
      setBusy(null);
    }
  };
  const text = (entry: string) => ({
    label: t(`batch.sampleMenu.${entry}.label`),
    hint: t(`batch.sampleMenu.${entry}.hint`),
  });
  const downloads = (kind: DownloadKind) => ({
    disabled: busy !== null,
    busy: busy === kind,
    onSelect: () => void download(kind),
  });
  return {
    kind: 'dropdown',
    label: t('batch.sampleMenu.trigger'),
    icon: FileSpreadsheet,
    menu: (
      <Menu
        items={[
          {
            ...text('import'),
            icon: Upload,
            onSelect: () => void importSamples(),
          },
          { ...text('downloadZip'), icon: Download, ...downloads('zip') },
          { ...text('downloadHeader'), icon: FileDown, ...downloads('header') },
        ]}
      />
    ),
  };
}
