/*
 * Writes entities, records and counts as documents that go into the answer or to a path the caller
 * names. Most tools here follow one path: get the data through the function that the matching read
 * tool uses, flatten it into rows with fixed columns, serialize them, and deliver the text with a
 * proposed file name and, where something is left out, a note. The export of a whole profile
 * differs: it runs as a job that reports progress, can be canceled and can spread over several
 * files. Notes about running imports are taken before the data is read.
 */
import { basename, dirname } from 'node:path';
import { z } from 'zod';
import type { DataExportResult } from '../../../shared/data-export.ts';
import { deriveEntityRow } from '../../../shared/entity-rows.ts';
import { messageOf } from '../../../shared/error-message.ts';
import {
  batchRecordsExportName,
  datasetsExportName,
  linkedRecordsExportName,
  matchedEntitiesExportName,
  overlapExportName,
  relatedEntitiesExportName,
  searchResultsExportName,
} from '../../../shared/export-filenames.ts';
import { filledText } from '../../../shared/ipc-contracts/common.ts';
import {
  buildRelatedSearchParams,
  comparisonBasis,
  RELATED_SEARCH,
  sharedAttributeIds,
} from '../../../shared/related-entities.ts';
import { getUseCaseConfig } from '../../../shared/use-cases.ts';
import { DataExportError } from '../../data-export-error.ts';
import { failureText } from '../../failure-text.ts';
import { fieldLabel } from '../../i18n.ts';
import { persistence } from '../../persistence/index.ts';
import { finishedBeforeQuit } from '../../quit.ts';
import { activeInstanceId, connectionInfo } from '../../services/connection.ts';
import {
  type ExportRunOptions,
  readDataExport,
  runDataExport,
  subjectForProfileId,
} from '../../services/data-export/run-data-export.ts';
import { loadBatchRecords } from '../../vandrel/datasets/batch-reads.ts';
import { documentArguments, serializeRecords, serializeRows } from '../documents.ts';
import { defineTool, type ToolCall } from '../framework.ts';
import { inspectedProfileArgument, NO_BATCH_HISTORY, NOTHING_TO_READ, refuseWhenExternal } from '../guards.ts';
import { EXTERNAL_MATCHED_CAP, instanceMatches, localMatches, MATCHED_COLUMNS } from '../matched-entities.ts';
import { deliverFiles, deliverText } from '../results.ts';
import { importNote } from '../running-imports.ts';
import { resolveSavePath, savePathArgument } from '../save-path.ts';
import { readEntity } from './entity.ts';
import { comparedProfile, datasetOverlap } from './overlap.ts';
import { searchActiveProfile, searchArguments } from './search.ts';

const exportRecords = defineTool({
  name: 'vandrel_amblet_export_records',
  title: 'Export records',
  description:
    'Exports the records of an entity of the active profile (`entityId`), or those of an import (`profileId` and `batchId`), which only a profile that the program imported into has.',
  input: z.object({
    entityId: filledText.optional(),
    profileId: filledText.optional(),
    batchId: filledText.optional(),
    ...documentArguments,
  }),
  async run({ entityId, profileId, batchId, format, savePath }) {
    // An entity id wins if both kinds of arguments are given; the batch is ignored then.
    if (entityId) {
      const { entity, config } = await readEntity(entityId);
      const fileName = linkedRecordsExportName(entityId, format);
      return deliverText(serializeRecords(entity.records, config, format), { format, savePath, fileName });
    }
    if (!profileId || !batchId) throw new Error('Provide either entityId or both profileId and batchId.');
    // Stands behind the entity branch on purpose: the entities of an external connection can be
    // exported, but it has no batches.
    refuseWhenExternal(NO_BATCH_HISTORY);
    // Asked before the records are read, so that an import which ends during the read is still
    // mentioned.
    const note = importNote(profileId, batchId);
    const { entry, records } = await loadBatchRecords(profileId, batchId);
    const fileName = batchRecordsExportName(batchId, format);
    // The profile may describe something else by now.
    const config = getUseCaseConfig(entry.useCaseId);
    return deliverText(serializeRecords(records, config, format), { format, savePath, fileName, note });
  },
});

const exportDatasets = defineTool({
  name: 'vandrel_amblet_export_datasets',
  title: 'Export all data',
  description:
    "Exports every record of a profile, as the page's own export does. " +
    'CSV begins with `dataset` (the imported file, where the program imported) and `entity`; JSON Lines has a whole record in each line, with `_entityId`, and is the one to import again. ' +
    'What was imported here needs no engine. An instance must be the active profile and have analytics enabled, and takes minutes; a call that times out ends it.',
  input: z.object({
    profileId: filledText.optional().describe('Another profile than the active one.'),
    format: z.enum(['csv', 'jsonl']).default('csv'),
    enrichEntityId: z.boolean().default(true).describe('Tells the entity of each record.'),
    limit: z.int().min(1).optional().describe('Stops after so many records.'),
    recordsPerFile: z.int().min(1).optional().describe('Splits into files of so many records; needs savePath.'),
    savePath: savePathArgument,
  }),
  // Null stands for no limit and for a single file; the service gets both values explicitly.
  async run({ savePath, limit = null, recordsPerFile = null, ...given }, call) {
    const { format, enrichEntityId } = given;
    // Refused before a query is started, as an answer in text has no way to hold several files.
    if (recordsPerFile !== null && savePath === undefined) {
      throw new Error('recordsPerFile splits the export across files — pass savePath too.');
    }
    const profileId = given.profileId ?? connectionInfo().profileId;
    if (profileId === null) throw new Error(NOTHING_TO_READ);
    const request = {
      subject: subjectForProfileId(profileId),
      options: { format, enrichEntityId, limit, recordsPerFile },
    };
    const name = persistence.getProfile(profileId)?.name ?? connectionInfo().name ?? profileId;
    const fileName = datasetsExportName(name, format);
    // Taken before the export starts. That can last minutes, and an import that ends meanwhile may
    // have brought records which the export no longer saw.
    const missing = importNote(profileId);
    try {
      // Without a path the whole text is held in memory and put into the answer; what remains of
      // the result serves for the note.
      if (savePath === undefined) {
        const { text, ...result } = await readDataExport(request, exportRun(call));
        return deliverText(text, { format, savePath, fileName, note: exportNote(result, limit, missing) });
      }
      const path = await resolveSavePath(savePath, fileName);
      // The service takes folder and base name apart, because it derives the names of parts from
      // the latter: datasets-People-2026-12-31 gives datasets-People-2026-12-31-part-001.csv and
      // so on.
      const target = { targetDir: dirname(path), baseName: basename(path) };
      const result = await exportFiles({ ...request, ...target }, exportRun(call));
      return deliverFiles(result.files, result.recordsWritten, exportNote(result, limit, missing));
    } catch (error) {
      // Covers a path that can't be resolved as well as a failed export.
      throw explained(error);
    }
  },
});

/**
 * Makes one readable error out of two kinds. A `DataExportError` brings a code and the files it
 * had finished; anything else is treated as unknown and without files. The original stays attached
 * as the cause.
 */
function explained(error: unknown): Error {
  const { code, files } = error instanceof DataExportError ? error : { code: 'unknown', files: [] };
  // The others may have nothing but a code for a message.
  const message = code === 'unknown' ? failureText(error) : messageOf(error);
  // After a failure in the third part this adds "2 file(s) were finished before, and stay.", so
  // the caller knows what is on disk.
  const left = files.length > 0 ? ` ${files.length} file(s) were finished before, and stay.` : '';
  return new Error(message + left, { cause: error });
}

/** It removes what it hasn't finished. */
const exportFiles = finishedBeforeQuit(runDataExport);

/**
 * Joins the call's cancellation and its notifications to the options of an export run. The counter
 * belongs to one run, so each export needs its own object.
 */
function exportRun({ signal, notifyProgress }: ToolCall): ExportRunOptions {
  // Of a query nobody knows how much is done, but each notification has to tell more than the one before.
  let polls = 0;
  return {
    signal,
    // The third poll reports 0.000003. Steps of a millionth keep growing yet stay far below 1, so
    // the first count of written records is still an advance on them.
    onState: (state) => notifyProgress({ progress: ++polls / 1e6, message: `The query is ${state.toLowerCase()}.` }),
    // The total is left out while it is null, as it would otherwise be sent as if it were known.
    onProgress: ({ recordsWritten, totalRecords }) =>
      notifyProgress({ progress: recordsWritten, ...(totalRecords !== null && { total: totalRecords }) }),
  };
}

/**
 * Puts together what the caller should know about gaps in the export. With a limit of 4 that was
 * hit, it is "Stopped at the 4-record limit."
 */
function exportNote(
  { truncated, skippedRecords }: DataExportResult,
  limit: number | null,
  missing: string | undefined,
): string | undefined {
  // Remarks that don't apply are undefined or false, and the filter on strings drops both.
  const notes = [
    missing,
    truncated && `Stopped at the ${limit}-record limit.`,
    skippedRecords > 0 && `${skippedRecords} row(s) could not be read and were skipped.`,
  ].filter((note) => typeof note === 'string');
  // No remarks give an empty string, which becomes undefined so that no empty note is delivered.
  return notes.join(' ') || undefined;
}

/**
 * These names pick the values out of the rows and set their order, so they have to match the keys
 * built in `run`.
 */
const SEARCH_COLUMNS = ['entityId', 'label', 'score', 'hitScore', 'recordCount'];

const exportSearch = defineTool({
  name: 'vandrel_amblet_export_search',
  title: 'Export search results',
  description:
    'Searches the active profile, which must be ready, and exports the entities found: entityId, label, score, hitScore, recordCount. ' +
    "The scores are empty where the profile's schema has none (`capabilities` of vandrel_amblet_get_schema).",
  input: z.object({
    ...searchArguments,
    params: searchArguments.params.describe('As vandrel_amblet_search takes them.'),
    ...documentArguments,
  }),
  async run({ format, savePath, ...search }) {
    const { entities, totalCount, config } = await searchActiveProfile(search);
    // A score of 0 is kept, as `??` replaces only null and undefined; a missing score becomes an
    // empty cell.
    const rows = entities.map((entity) => ({
      entityId: entity.id,
      label: deriveEntityRow(entity, config).name,
      score: entity.score ?? '',
      hitScore: entity.hitScore ?? '',
      recordCount: entity.records.length,
    }));
    // Says so when the rows are one page of a larger result: 20 rows of 45 on page 2 give "Page 2:
    // 20 of 45 entities." Where the total isn't a number nothing is claimed.
    const isPart = typeof totalCount === 'number' && rows.length < totalCount;
    const note = isPart ? `Page ${search.page}: ${rows.length} of ${totalCount} entities.` : undefined;
    const document = serializeRows(rows, SEARCH_COLUMNS, format);
    return deliverText(document, { format, savePath, fileName: searchResultsExportName(format), note });
  },
});

const OVERLAP_COLUMNS = ['datasets', 'datasetCount', 'entityCount'];

/** An instance that is named by its own id is meant as the active one. */
const unlessActiveInstance = (profileId: string | undefined) =>
  profileId === activeInstanceId() ? undefined : profileId;

const exportOverlap = defineTool({
  name: 'vandrel_amblet_export_overlap',
  title: 'Export data-source overlap',
  description:
    'Exports the intersections of vandrel_amblet_dataset_overlap as rows: the datasets, and how many entities have records in exactly these. ' +
    'vandrel_amblet_export_matched_entities has the entities themselves.',
  input: z.object({ profileId: inspectedProfileArgument, ...documentArguments }),
  async run({ profileId, format, savePath }, call) {
    const missing = importNote(profileId);
    // Undefined stands for the active profile, so an instance named by its own id takes the same
    // way as one that isn't named.
    const { intersections, truncated } = await datasetOverlap(unlessActiveInstance(profileId), call);
    // The names a.csv and b become "a.csv ∩ b" with a count of 2. The count has its own column, so
    // nobody has to split the names to get it.
    const rows = intersections.map(({ datasetNames, entityCount }) => ({
      datasets: datasetNames.join(' ∩ '),
      datasetCount: datasetNames.length,
      entityCount,
    }));
    const note = truncated ? 'Rare intersections are left out.' : missing;
    const document = serializeRows(rows, OVERLAP_COLUMNS, format);
    return deliverText(document, { format, savePath, fileName: overlapExportName(format), note });
  },
});

const RELATED_COLUMNS = ['id', 'entity', 'records', 'sharedCount', 'sharedAttributes'];

const exportRelated = defineTool({
  name: 'vandrel_amblet_export_related',
  title: 'Export related entities',
  description:
    'Exports the entities that nearly match one of the active profile, which must be ready, and did not merge with it; those that share the most come first. ' +
    'Columns: id, entity, records, sharedCount, sharedAttributes (the identity attributes in which both have an equal value). ' +
    'They are searched by the rule set "related", or by the default rules of a profile without it.',
  input: z.object({ entityId: filledText, ...documentArguments }),
  async run({ entityId, format, savePath }, { signal }) {
    const { entity, config, engine } = await readEntity(entityId);
    const seed = buildRelatedSearchParams(entity, config);
    // An error and not an empty document: that would read as if a search had been made and found
    // nothing.
    if (!seed) {
      throw new Error(
        `Entity ${entityId} has no searchable identity field, so it has nothing to relate to. (The Related panel hides itself for this entity too.)`,
      );
    }
    // Uses the engine that the entity came from, so that a switch of profiles in between can't
    // send its values to another one. The signal ends the search with the call.
    const { entities } = await engine.search(seed, { ...RELATED_SEARCH, signal });
    // The values of the seed entity are prepared once, and each entity found is compared with
    // them.
    const { fields, values } = comparisonBasis(entity.records, config);
    const labels = new Map(fields.map((field) => [field.id, fieldLabel(field, config.id)]));
    // The search can find the entity itself, as it matches its own values, so it is filtered out.
    // The rest is ordered by the number of shared attributes, and by name where that is equal:
    // counts of 3, 1 and 3 come out as 3, 3, 1.
    const rows = entities
      .filter((found) => found.id !== entity.id)
      .map((found) => {
        // Compares the records themselves: being found by the search doesn't tell which attributes
        // are equal.
        const shared = sharedAttributeIds(values, found.records, fields);
        return {
          id: found.id,
          entity: deriveEntityRow(found, config).name,
          records: found.records.length,
          sharedCount: shared.length,
          sharedAttributes: shared.map((fieldId) => labels.get(fieldId)).join(' | '),
        };
      })
      .sort((a, b) => b.sharedCount - a.sharedCount || a.entity.localeCompare(b.entity));
    const document = serializeRows(rows, RELATED_COLUMNS, format);
    return deliverText(document, { format, savePath, fileName: relatedEntitiesExportName(format) });
  },
});

const exportMatchedEntities = defineTool({
  name: 'vandrel_amblet_export_matched_entities',
  title: 'Export matched entities',
  description:
    'Exports the entities behind the counts of vandrel_amblet_dataset_overlap, the largest first. ' +
    'Columns: id, entity, coherence (strong, moderate or weak: how well its records agree), records, datasets. ' +
    'Where datasets are `source` values, the first call can take minutes, and each row costs a request: the answer is capped at `limit`, and says so.',
  input: z.object({
    profileId: inspectedProfileArgument,
    datasetIds: z
      .array(filledText)
      .optional()
      .describe('Only entities with records in exactly these datasets, by the ids of vandrel_amblet_dataset_overlap.'),
    limit: z
      .int()
      .min(1)
      .max(EXTERNAL_MATCHED_CAP)
      .optional()
      .describe(`The most rows when capped; default ${EXTERNAL_MATCHED_CAP}.`),
    ...documentArguments,
  }),
  // No dataset ids mean no restriction, not an empty result.
  async run({ profileId, datasetIds = [], limit = EXTERNAL_MATCHED_CAP, format, savePath }, call) {
    // Gives a profile where imported files are to be compared; without one, the active instance is
    // asked.
    const { profile } = comparedProfile(unlessActiveInstance(profileId));
    // `limit` goes only to the instance, where each row costs a request. Local rows come from
    // files and aren't capped by it.
    const { rows, note } = profile
      ? await localMatches(profile, datasetIds)
      : await instanceMatches(datasetIds, limit, call);
    const document = serializeRows(rows, MATCHED_COLUMNS, format);
    return deliverText(document, { format, savePath, fileName: matchedEntitiesExportName(format), note });
  },
});

export const exportTools = [
  exportRecords,
  exportDatasets,
  exportSearch,
  exportOverlap,
  exportRelated,
  exportMatchedEntities,
];
