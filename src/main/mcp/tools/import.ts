/*
 * Gives an agent two tools that change what a profile holds: one imports a file, the other deletes
 * an earlier import. Both check the connection and the profile here in the main process, then send
 * a command to the renderer and return its answer as JSON. An import into a local profile also
 * looks through the batch history before the command goes out.
 */
import { stat } from 'node:fs/promises';
import { basename } from 'node:path';
import { z } from 'zod';
import { isCutOffImportOf, liveRecordCount } from '../../../shared/batch-summary.ts';
import { columnMappingSchema, filledText } from '../../../shared/ipc-contracts/common.ts';
import { persistence } from '../../persistence/index.ts';
import { requireReadyConnection } from '../../services/connection.ts';
import { sendRendererCommand } from '../command-bus.ts';
import { defineTool } from '../framework.ts';
import {
  NO_BATCH_HISTORY,
  refuseOtherThan,
  refuseWhenExternal,
  requireActiveProfile,
  requireKnownProfile,
  requireProfileIsActive,
} from '../guards.ts';
import { jsonResult } from '../results.ts';
import { filePathArgument } from '../save-path.ts';

// The page does the work: what an agent imports or removes is what the user would have.

const importFile = defineTool({
  name: 'vandrel_amblet_import_file',
  title: 'Import data file',
  description:
    'Imports a CSV, spreadsheet or JSON file into the active profile, which must be ready. ' +
    'Where the program runs the profile itself, it waits until entities are resolved, counts duplicates and singletons within the file (vandrel_amblet_dataset_overlap tells whom it shares with others), lists `entityIds` unless there are over 1000, and keeps the import as a batch; elsewhere it only counts the records. ' +
    'For `recordsSkipped` the installation has no room; `columnsLeftOut` fed no field; of the columns of `sharedFields`, each row keeps only the last value. ' +
    'An import goes on when your call times out: do not repeat it, vandrel_amblet_list_batches shows how far it is.',
  input: z.object({
    profileId: filledText.optional().describe('The active profile, which is also the default.'),
    filePath: filePathArgument.describe('An absolute path.'),
    columnMapping: columnMappingSchema
      .optional()
      .describe(
        'Column to field id, or to `__fullName` for whole names. It holds alone: other columns are left out. A row replaces the record that has its `id`. By default proposed as in the window.',
      ),
  }),
  // A call without profileId has to pass requireKnownProfile. An id that was given is held against
  // the connected instance or the active profile, depending on the kind of connection.
  async run({ profileId, ...given }, call) {
    const connection = requireReadyConnection();
    if (profileId === undefined) requireKnownProfile(call);
    // The history check compares the bare name: /data/a.csv is looked up as a.csv, whatever folder
    // it lies in.
    const file = { ...given, fileName: basename(given.filePath) };
    if (connection.kind === 'external') {
      const instanceId = connection.instance?.instanceId ?? '';
      refuseOtherThan(instanceId, profileId);
      return jsonResult(await sendRendererCommand('import.file', { kind: 'external', instanceId, ...file }));
    }
    requireProfileIsActive(profileId);
    const { id, useCaseId } = connection.profile;
    // Has to be awaited before the command is sent, since its throw is what keeps a second import
    // from starting.
    await refuseAfterCutOff(id, file);
    return jsonResult(await sendRendererCommand('import.file', { kind: 'local', profileId: id, useCaseId, ...file }));
  },
});

async function refuseAfterCutOff(profileId: string, file: { filePath: string; fileName: string }): Promise<void> {
  // A file that stat can't reach gives null, not an error, so the history is still searched and a
  // missing file isn't reported from here.
  const size = await stat(file.filePath).then(
    (found) => found.size,
    () => null,
  );
  // Takes the first match in the order of listBatches, so the message names one batch even when
  // several imports of the file were cut off.
  const before = persistence.listBatches(profileId).find((batch) => isCutOffImportOf(batch, file.fileName, size));
  if (!before) return;
  throw new Error(
    `An import of ${file.fileName} was cut off: ${liveRecordCount(before)} of ${before.totalRecords} records are there, and would be there twice. Remove batch ${before.id} with vandrel_amblet_remove_batch first, then import the file again.`,
  );
}

const removeBatch = defineTool({
  name: 'vandrel_amblet_remove_batch',
  title: 'Remove batch',
  description:
    'Deletes one import for good, with all its records: this cannot be undone. ' +
    'It goes on when your call times out, and is done once vandrel_amblet_list_batches shows the import no more. ' +
    'The profile must be the active one, ready, and one that the program imported into.',
  input: z.object({ profileId: filledText, batchId: filledText }),
  async run({ profileId, batchId }) {
    // Comes before the other checks, so that with a connected instance the agent hears about the
    // missing history and not about a wrong id.
    refuseWhenExternal(NO_BATCH_HISTORY);
    requireProfileIsActive(profileId);
    requireReadyConnection();
    // The name sent along is read from the active profile; the agent has no argument for it.
    const { name: userName } = requireActiveProfile();
    return jsonResult(await sendRendererCommand('batch.delete', { profileId, batchId, userName }));
  },
});

export const importTools = [importFile, removeBatch];
