/*
 * Lets an MCP client read the import history of a profile, as a list of batches or as one batch
 * with its records and the entities they resolved to. Both tools refuse for an external connection
 * before they read anything. The detail tool also compares the listed record count with a limit
 * before it loads the records, so an oversized batch is turned away at little cost.
 */
import { z } from 'zod';
import { liveRecordCount } from '../../../shared/batch-summary.ts';
import { filledText } from '../../../shared/ipc-contracts/common.ts';
import { persistence } from '../../persistence/index.ts';
import { listDatasets } from '../../services/batches.ts';
import { loadBatchDetail } from '../../vandrel/datasets/batch-reads.ts';
import { defineTool } from '../framework.ts';
import { NO_BATCH_HISTORY, refuseWhenExternal } from '../guards.ts';
import { jsonResult } from '../results.ts';
import { importNote } from '../running-imports.ts';

/** 20 MB of text. More would hold up everybody else in this process, and no agent reads it. */
const MAX_RECORDS = 10_000;

const listBatches = defineTool({
  name: 'vandrel_amblet_list_batches',
  title: 'List batches',
  description:
    "Lists a profile's imports, newest first: file, times, counts of records, and of duplicates and singletons within the file. " +
    'Of one whose `importState` is "running" or "cut-off", only `currentRecords` of `totalRecords` have arrived. ' +
    'Remove a cut-off one before you import its file again, or its records will be there twice. ' +
    'Only a profile that the program imported into has any.',
  input: z.object({ profileId: filledText }),
  async run(args) {
    refuseWhenExternal(NO_BATCH_HISTORY);
    return jsonResult(await listDatasets(args.profileId));
  },
});

const batchDetail = defineTool({
  name: 'vandrel_amblet_batch_detail',
  title: 'Batch detail',
  description:
    'Reads one import: what it was, its records, and which of them resolved to the same entity. ' +
    'Each record takes 2 KB: as CSV, vandrel_amblet_export_records needs a fifteenth of that. ' +
    'Only a profile that the program imported into has any.',
  input: z.object({ profileId: filledText, batchId: filledText }),
  async run({ profileId, batchId }) {
    refuseWhenExternal(NO_BATCH_HISTORY);
    // A batch that isn't listed passes the size check and is left to `loadBatchDetail`.
    const listed = persistence.listBatches(profileId).find(({ id }) => id === batchId);
    // Exactly 10,000 records still pass, and 10,001 are refused. The message names the tool that
    // writes them to a file, so that an agent knows how to go on.
    if (listed && liveRecordCount(listed) > MAX_RECORDS) {
      throw new Error(
        `Batch ${batchId} has ${liveRecordCount(listed)} records, and an answer holds ${MAX_RECORDS} at most. Write them to a file with vandrel_amblet_export_records and its savePath.`,
      );
    }
    // Asked before the records are loaded: an import that ends during the load may still be
    // missing from what was read, and a later question would no longer mention it.
    const note = importNote(profileId, batchId);
    const { entry, records, entities, recordToEntity, entitySizes } = await loadBatchDetail(profileId, batchId);
    // Those of the profile's other entities would outweigh all the rest.
    const sizes = Object.fromEntries(entities.map(({ id }) => [id, entitySizes[id]]));
    return jsonResult({ entry, records, entities, recordToEntity, entitySizes: sizes }, note);
  },
});

export const batchTools = [listBatches, batchDetail];
