/*
 * Carries out a confirmed import on the current connection and reports it to the tab that began
 * it. An external instance gets the job through runExternalImport, and the run then shows it as
 * submitted. A profile's import goes through bulkWork and runBatchImport and ends in a batch tab.
 * The run receives progress, failure and end, and is asked whether the tab still shows it before
 * that tab is followed or closed.
 */
import { useTranslation } from 'react-i18next';
import { baseName } from '../../../../shared/file-names.ts';
import type { FileProfile } from '../../../../shared/file-profile.ts';
import type { ColumnMapping } from '../../../../shared/ipc-contracts/common.ts';
import type { Profile } from '../../../../shared/ipc-contracts/profiles.ts';
import { useActiveConnection } from '../../../connection/active-connection.ts';
import { useBulkWork } from '../../../connection/use-bulk-work.ts';
import { type FileImport, runBatchImport, settledInTheEnd } from '../../../datasets/run-batch-import.ts';
import { runExternalImport } from '../../../datasets/run-external-import.ts';
import { vandrelBridge } from '../../../lib/bridge.ts';
import { track } from '../../../lib/track.ts';
import { useWorkspaceOperations } from '../../workspace/ExplorationWorkspaceProvider.tsx';
import { startRun } from './import-run.ts';
import { mappedFields } from './mapping-confirm/column-mapping.ts';

/** Imports a file into what is connected, and shows it in the tab as long as the tab shows this run. */
export function useImportRunner(tabId: string) {
  const { t } = useTranslation();
  const connection = useActiveConnection();
  const bulkWork = useBulkWork();
  const { openBatchTab, closeTabById } = useWorkspaceOperations();

  return async (file: FileProfile, columnMapping: ColumnMapping) => {
    // Leaves before startRun, so without a connection the tab gets no run and nothing is tracked.
    if (connection.kind === 'none') return;
    track('Import Mapping Confirmed', {
      connection: connection.kind,
      columns: file.columns.length,
      mapped: mappedFields(columnMapping).length,
    });
    const instance = connection.kind === 'external' ? connection.instance : null;
    const run = startRun(tabId, instance?.name ?? null);
    const fileName = baseName(file.filePath);
    const job: FileImport = {
      sourceFilePath: file.filePath,
      columnMapping,
      fileName,
      onProgress: (progress) => run.show({ progress }),
    };
    try {
      if (connection.kind === 'external') {
        if (instance) run.showSubmitted(await runExternalImport(job, instance.instanceId));
        return;
      }
      const { id: profileId, useCaseId } = connection.profile;
      // A rejection isn't final yet: settledInTheEnd gets the error and a way to show it, and what
      // it resolves to stands in for the result.
      const ended = await bulkWork((engine) => runBatchImport({ ...job, engine, profileId, useCaseId })).catch(
        (error) => settledInTheEnd(profileId, error, run.showFailure),
      );
      // No result means no batch to open, so the run is dropped.
      if (!ended) return run.forget();
      const { batchId } = ended;
      if (!(await isShown(connection.profile))) return run.showEnd();
      // The tab may show the mapping of the next file by now.
      openBatchTab(batchId, { fileName, useCaseId, follows: run.isShown() ? tabId : null });
      // Asked for this run, not just for the tab: one that has moved on to another file stays open
      // beside the new batch tab.
      if (run.isShown()) closeTabById(tabId);
    } catch (error) {
      run.showFailure(error, t('exploration.batchImport.unknownError'));
    }
  };
}

/** The workspace may be another connection's by now. */
async function isShown({ id }: Profile): Promise<boolean> {
  // Asks the bridge afresh, since the connection in the closure is still the one the import began
  // with. If profile A started it and B is active now, the ids differ and no batch tab is opened
  // in B's workspace.
  const { external, profiles } = vandrelBridge();
  const [{ status }, activeId] = await Promise.all([external.getState(), profiles.activeId()]);
  return status === 'idle' && activeId === id;
}
