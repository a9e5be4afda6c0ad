/*
 * Imports files and deletes datasets for agents, and answers with counts instead of showing
 * progress. An import first settles which column feeds which field, then goes either to the
 * connected instance or, as a bulk job, to the local engine. A deletion loads the dataset's record
 * ids and then deletes those records, both as bulk jobs. Local work starts only after the
 * connection was checked against the profile that the command names. The set of paths being
 * imported is shared by the import commands and outlives each of them.
 */
import type { BatchHistoryEntry } from '../../../../shared/ipc-contracts/batches.ts';
import type { ColumnMapping } from '../../../../shared/ipc-contracts/common.ts';
import type { ParamsOf } from '../../../../shared/page-commands.ts';
import { proposedMapping } from '../../../../shared/proposed-mapping.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import type { ActiveConnection } from '../../../connection/active-connection.ts';
import { BatchDeleteError, deleteBatchRecords, loadBatchRecordIDs } from '../../../datasets/delete-batch-records.ts';
import { type FileImport, isFileImporting, isImporting, runBatchImport } from '../../../datasets/run-batch-import.ts';
import { runExternalImport } from '../../../datasets/run-external-import.ts';
import { seedFromOtherDatasets } from '../../../datasets/seed-recent-entities.ts';
import { vandrelBridge } from '../../../lib/bridge.ts';
import { track } from '../../../lib/track.ts';
import {
  fieldOf,
  mappedFields,
  offeredFields,
  sharedFields,
} from '../../datasets/import/mapping-confirm/column-mapping.ts';
import type { CommandHostContext } from '../command-context.ts';

/** They run as when the user starts them, but show nothing. */
export const datasetCommands = { 'import.file': importFile, 'batch.delete': deleteDataset };

/** Agents refuse or cut longer answers, and would take the import for failed. */
const MAX_ENTITY_IDS = 1000;

/** An agent can start the engine itself, once it's told. */
const ENGINE_AWAY_MS = 30_000;

/** For agents. Whoever gets no answer in time asks again, and each record without an id would be there twice. */
const importing = new Set<string>();

/**
 * The check and the add below run without an await between them, so of two commands for one path
 * the second finds the path taken.
 */
async function importFile(params: ParamsOf<'import.file'>, { connection, bulkWork }: CommandHostContext) {
  const { filePath } = params;
  if (importing.has(filePath) || isFileImporting(filePath)) {
    throw new Error(`${filePath} is being imported already. vandrel_amblet_list_batches shows how far it is.`);
  }
  importing.add(filePath);
  try {
    if (params.kind === 'external') {
      // The id is read once and tested together with the kind, so that the import below has a
      // definite instance even if the connection changed to a local one or has none.
      const instanceId = connection.kind === 'external' ? connection.instance?.instanceId : undefined;
      if (connection.kind !== 'external' || !instanceId) throw new Error('No instance is connected any more.');
      // The instance's input schema comes first, and the connection's config stands in while there
      // is none. Both may be missing if the agent gave its own mapping.
      const { file, told } = await fileToImport(params, connection.schema?.input ?? connection.config);
      const result = await runExternalImport(file, instanceId);
      // The three counts are renamed for the answer and the rest of the result is passed on. What
      // was told of the columns is spread last, so it would win over a result key of the same
      // name.
      const { total: totalRecords, added: recordsAdded, failed: recordsFailed, ...rest } = result;
      return { totalRecords, recordsAdded, recordsFailed, ...rest, ...told };
    }
    const { profile, config } = localConnection(connection, params.profileId);
    const { file, told } = await fileToImport(params, config);
    // This has to come before the bulk job, which is what creates records. The external branch
    // makes no such check here.
    refuseUnknownFields(file.columnMapping, config);
    const { id: profileId, useCaseId } = profile;
    const { entityIds, ...counts } = await bulkWork((engine) =>
      runBatchImport({ ...file, engine, profileId, useCaseId, engineAwayMs: ENGINE_AWAY_MS }),
    );
    // With 1000 ids the list is still in the answer; with 1001 the key is absent, and the counts
    // alone tell how it went.
    return { ...counts, ...told, ...(entityIds.length <= MAX_ENTITY_IDS && { entityIds }) };
  } finally {
    // Runs after a refusal or a failure too. A path left in the set would be refused for as long
    // as the page lives.
    importing.delete(filePath);
  }
}

interface FileToImport {
  file: FileImport;
  /** What the agent has to know of it: nobody else sees that a column was left out, or hidden by another one. */
  told: { columnMapping: ColumnMapping; columnsLeftOut: string[]; sharedFields?: { [field: string]: string[] } };
}

/**
 * Reads the file's columns, settles the mapping and splits the result in two: what the import
 * needs and what the agent is told. It throws before anything is imported.
 */
async function fileToImport(params: ParamsOf<'import.file'>, config: SchemaConfig | null): Promise<FileToImport> {
  const { filePath: sourceFilePath, fileName, columnMapping: given } = params;
  // A schema is needed only to propose a mapping. With a given one the config may be null, which
  // is why the assertion below holds.
  if (!given && !config) throw new Error("The connected instance's schema is not available yet.");
  const profile = await vandrelBridge().fs.profileFile(sourceFilePath);
  const { columns } = profile;
  if (columns.length === 0) throw new Error(`${fileName} has no rows to import.`);
  const columnMapping = given ?? proposedMapping(profile, config!, 'import');
  const mapped = columns.filter((column) => fieldOf(columnMapping, column) !== '');
  // Columns mapped to an empty field are no mistake. With columns a and b, the mapping {a: 'X', c:
  // 'Y', d: ''} is refused for c only. This test comes before the one for an empty result, so a
  // misspelt column is named.
  const missing = Object.keys(columnMapping).filter((column) => columnMapping[column] && !columns.includes(column));
  if (missing.length > 0) {
    throw new Error(`${fileName} has no column ${missing.join(', ')}. Its columns are: ${columns.join(', ')}.`);
  }
  if (mapped.length === 0) {
    throw new Error(
      `No column of the file feeds a field. Its columns are: ${columns.join(', ')}. Map them with columnMapping.`,
    );
  }
  // The agent is shown only the pairs that take effect, while the import gets the mapping whole.
  // If a and b of the columns a, b and c are mapped, c is listed as left out.
  const used = Object.fromEntries(mapped.map((column) => [column, columnMapping[column]!]));
  const shared = sharedFields(used);
  return {
    file: { sourceFilePath, fileName, columnMapping },
    told: {
      columnMapping: used,
      columnsLeftOut: columns.filter((column) => !mapped.includes(column)),
      ...(shared.length > 0 && { sharedFields: Object.fromEntries(shared) }),
    },
  };
}

/** Each record would fail, and an empty dataset stay behind. */
function refuseUnknownFields(mapping: ColumnMapping, config: SchemaConfig): void {
  // The id is accepted beside the fields that the schema offers.
  const known = ['id', ...offeredFields(config)];
  const unknown = mappedFields(mapping).filter((field) => !known.includes(field));
  if (unknown.length === 0) return;
  throw new Error(
    `The profile has no such fields: ${unknown.join(', ')}. vandrel_amblet_get_schema lists those that columnMapping can name.`,
  );
}

/**
 * The order matters: the dataset must exist, its profile be the active one and its import be over
 * before ids are loaded. They are loaded once, so records that came later would be missed.
 */
async function deleteDataset(params: ParamsOf<'batch.delete'>, { connection, bulkWork }: CommandHostContext) {
  const { profileId, batchId, userName } = params;
  const entry = await requireDataset(profileId, batchId);
  // Called for its refusal only; the connection that it returns isn't needed.
  localConnection(connection, profileId);
  if (isImporting(batchId)) throw new Error(`${entry.fileName} is still being imported.`);
  track('Dataset Deleted', { scope: 'records' });
  const records = await bulkWork((engine) => loadBatchRecordIDs(engine, profileId, entry, userName));
  try {
    await bulkWork((engine) => deleteBatchRecords({ engine, profileId, batchId, ...records }));
  } catch (error) {
    // If the first record failed, nothing is gone yet and the error passes unchanged. A
    // failedIndex of 3 with 10 records is told as 3 of 10 deleted, with the first error kept as
    // the cause.
    if (!(error instanceof BatchDeleteError) || error.failedIndex === 0) throw error;
    throw new Error(
      `${error.message}. ${error.failedIndex} of ${records.recordIds.length} records were deleted before that. Call this tool again to delete the rest.`,
      { cause: error },
    );
  }
  // Not awaited: the records are gone by now, so a failure here is logged and doesn't turn the
  // answer into an error.
  seedFromOtherDatasets(profileId).catch((error) => {
    console.error('[batches] could not suggest other entities', error);
  });
  return { removedBatchId: batchId, removedRecords: records.recordIds.length };
}

/**
 * Page 'batch' in navigate.ts relies on this as well, for the entry's use case and file name. It
 * asks for the profile's list on each call.
 */
export async function requireDataset(profileId: string, batchId: string): Promise<BatchHistoryEntry> {
  const entry = (await vandrelBridge().batches.list(profileId)).find(({ id }) => id === batchId);
  if (!entry) throw new Error(`Batch ${batchId} not found`);
  return entry;
}

/** The user may have changed profiles since the command was sent: another profile's engine must not get the job. */
function localConnection(connection: ActiveConnection, profileId: string) {
  // All three conditions must hold. The returned connection is narrowed to a local one, so callers
  // can read its profile and config.
  if (connection.kind === 'local' && connection.ready && connection.profile.id === profileId) return connection;
  throw new Error(`Profile ${profileId} is not the active one any more, or its engine is not ready.`);
}
