import type { BatchHistoryEntry } from '../../../../shared/ipc-contracts/batches.ts';
import type { ColumnMapping } from '../../../../shared/ipc-contracts/common.ts';
import { isObject } from '../../../../shared/is-object.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import type { ActiveConnection } from '../../../connection/active-connection.ts';
import { deleteBatchRecords, loadBatchRecordIDs } from '../../../datasets/delete-batch-records.ts';
import { type FileImport, runBatchImport } from '../../../datasets/run-batch-import.ts';
import { runExternalImport } from '../../../datasets/run-external-import.ts';
import { seedFromOtherDatasets } from '../../../datasets/seed-recent-entities.ts';
import { vandrelBridge } from '../../../lib/bridge.ts';
import { track } from '../../../lib/track.ts';
import { proposedMapping } from '../../batch-dedup/mapping-confirm/column-mapping.ts';
import { type CommandHostContext, type CommandParams, textOf } from '../command-context.ts';

/** They run as when the user starts them, but show nothing. */
export const datasetCommands = { 'import.file': importFile, 'batch.delete': deleteDataset };

async function importFile(params: CommandParams, { connection, bulkWork }: CommandHostContext): Promise<unknown> {
  const sourceFilePath = textOf(params.filePath);
  const fileOf = async (config: SchemaConfig | null): Promise<FileImport> => ({
    sourceFilePath,
    fileName: textOf(params.fileName),
    columnMapping: isObject(params.columnMapping)
      ? (params.columnMapping as ColumnMapping)
      : await mappingFor(sourceFilePath, config),
  });
  if (params.kind === 'external') {
    const instanceId = connection.kind === 'external' ? connection.instance?.instanceId : undefined;
    if (connection.kind !== 'external' || !instanceId) throw new Error('No instance is connected any more.');
    const result = await runExternalImport(await fileOf(connection.config), instanceId);
    const { total: totalRecords, added: recordsAdded, failed: recordsFailed, ...rest } = result;
    return { totalRecords, recordsAdded, recordsFailed, ...rest };
  }
  const { profile, config } = localConnection(connection, textOf(params.profileId));
  const file = await fileOf(config);
  const { id: profileId, useCaseId } = profile;
  return bulkWork((engine) => runBatchImport({ ...file, engine, profileId, useCaseId }));
}

async function mappingFor(filePath: string, config: SchemaConfig | null): Promise<ColumnMapping> {
  if (!config) throw new Error("The connected instance's schema is not available yet.");
  return proposedMapping(await vandrelBridge().fs.readFileHeader(filePath), config, 'import');
}

async function deleteDataset(params: CommandParams, { connection, bulkWork }: CommandHostContext): Promise<unknown> {
  const [profileId, batchId] = [textOf(params.profileId), textOf(params.batchId)];
  const entry = await requireDataset(profileId, batchId);
  localConnection(connection, profileId);
  track('Dataset Deleted', { scope: 'records' });
  const records = await loadBatchRecordIDs(profileId, entry, textOf(params.userName));
  await bulkWork((engine) => deleteBatchRecords({ engine, profileId, batchId, ...records }));
  seedFromOtherDatasets(profileId).catch((error) => {
    console.error('[batches] could not suggest other entities', error);
  });
  return { removedBatchId: batchId, removedRecords: records.recordIds.length };
}

export async function requireDataset(profileId: string, batchId: string): Promise<BatchHistoryEntry> {
  const entry = (await vandrelBridge().batches.list(profileId)).find(({ id }) => id === batchId);
  if (!entry) throw new Error(`Batch ${batchId} not found`);
  return entry;
}

/** The user may have changed profiles since the command was sent: another profile's engine must not get the job. */
function localConnection(connection: ActiveConnection, profileId: string) {
  if (connection.kind === 'local' && connection.ready && connection.profile.id === profileId) return connection;
  throw new Error(`Profile ${profileId} is not the active one any more, or its engine is not ready.`);
}
