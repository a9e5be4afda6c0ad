/*
 * Tells an agent which column keys, sort keys, field ids and dataset ids the presets of a page may
 * name, and refuses navigation presets that name others. PAGE_OPTIONS has a builder for each
 * described page. The tool and refuseUnknownKeys both run these builders on a DescribedProfile, so
 * what is listed and what is accepted come from one source. KEY_LISTS links each preset to the
 * lists in a builder's result.
 */
import { z } from 'zod';
import { ENTITY_DIAGRAM_ATTRIBUTES, OVERLAP_MODES } from '../../../shared/diagram-modes.ts';
import {
  DATASETS_MATCHED_COLUMNS,
  DATASETS_MATCHED_SORT_KEYS,
  type EntityTableColumn,
  EXTERNAL_DATASETS_COLUMNS,
  EXTERNAL_DATASETS_SORT_KEYS,
  goldenColumnKey,
  goldenColumnKeys,
  RELATED_ENTITIES_COLUMNS,
  RELATED_ENTITIES_SORT_KEYS,
  SEARCH_RESULTS_COLUMNS,
  SEARCH_RESULTS_SORT_KEYS,
} from '../../../shared/entity-table-columns.ts';
import type { NavigationParams } from '../../../shared/page-commands.ts';
import { BATCH_SYNTHETIC_COLUMN_IDS, buildRecordColumns } from '../../../shared/record-columns.ts';
import {
  getGoldenRecordFields,
  getGroupingFields,
  getUseCaseConfig,
  type SchemaConfig,
} from '../../../shared/use-cases.ts';
import { externalConnection } from '../../external/external-connection.ts';
import { persistence } from '../../persistence/index.ts';
import { getActiveConnection, requireConnectionSchemaConfig } from '../../services/connection.ts';
import { defineTool } from '../framework.ts';
import { inspectedProfile, inspectedProfileArgument, refuseWhenExternal, refuseWithoutReviewQueue } from '../guards.ts';
import { jsonResult } from '../results.ts';
import { sourceDatasets } from './overlap.ts';

interface DescribedProfile {
  /** What the answer begins with. */
  summary: object;
  config: SchemaConfig;
  /** Of a profile that the program runs; all others are connected instances. */
  localId?: string;
}

/**
 * When inspectedProfile finds a local profile, the schema comes from its use case. Otherwise it is
 * the schema of the open connection and localId stays unset, which is how the datasets builder
 * tells the two kinds apart.
 */
function describedProfile(profileId: string | undefined): DescribedProfile {
  const { profile, summary } = inspectedProfile(profileId);
  if (!profile) return { config: requireConnectionSchemaConfig(), summary };
  // No engine is needed, so nobody has to know whether one is ready.
  const { ready: _, ...known } = summary;
  return { summary: known, config: getUseCaseConfig(profile.useCaseId), localId: profile.id };
}

/**
 * The keys serve as the tool's enum and as the test in isDescribed, so a page added here is
 * offered and checked at once. The property names in the results must match the names in
 * KEY_LISTS: a list that isn't found counts as empty, and an empty list refuses nothing.
 */
const PAGE_OPTIONS = {
  // A field that says nothing about being searchable is listed; only an explicit false leaves it
  // out.
  search: ({ config }: DescribedProfile) => ({
    resultColumns: withDataColumns(SEARCH_RESULTS_COLUMNS, config),
    resultSortKeys: [...SEARCH_RESULTS_SORT_KEYS, ...goldenColumnKeys(config)],
    searchFields: config.fields
      .filter(({ searchable }) => searchable !== false)
      .map(({ id, label, type }) => ({ id, label, type })),
    dataColumns: dataColumns(config),
  }),

  // Both branches use the same property names, so one entry in KEY_LISTS serves local and
  // connected profiles. For a local profile the dataset ids are batch ids, for an instance they
  // are the sources of its records.
  datasets: async ({ config, localId }: DescribedProfile) => ({
    overlapModes: OVERLAP_MODES,
    ...(localId === undefined
      ? {
          entitiesColumns: withDataColumns(EXTERNAL_DATASETS_COLUMNS, config),
          entitiesSortKeys: EXTERNAL_DATASETS_SORT_KEYS,
          datasets: await knownSources(),
        }
      : {
          entitiesColumns: withDataColumns(DATASETS_MATCHED_COLUMNS, config),
          entitiesSortKeys: [...DATASETS_MATCHED_SORT_KEYS, ...goldenColumnKeys(config)],
          datasets: persistence.listBatches(localId).map(({ id, fileName }) => ({ id, name: fileName })),
        }),
    dataColumns: dataColumns(config),
  }),

  entity({ config }: DescribedProfile) {
    // Includes the normalized columns, such as normalized.companyName, which the batch page
    // doesn't get. Each of these columns can also be sorted by.
    const recordColumns = buildRecordColumns(config, undefined, { includeNormalized: true }).map(({ id }) => id);
    return {
      recordColumns,
      recordSortKeys: recordColumns,
      relatedColumns: withDataColumns(RELATED_ENTITIES_COLUMNS, config),
      relatedSortKeys: [...RELATED_ENTITIES_SORT_KEYS, ...goldenColumnKeys(config)],
      dataColumns: dataColumns(config),
      attributeIds: getGroupingFields(config).map(({ id }) => id),
      diagrams: Object.entries(ENTITY_DIAGRAM_ATTRIBUTES).map(([mode, attributes]) => ({ mode, attributes })),
    };
  },

  batch({ config }: DescribedProfile) {
    // The synthetic columns come first, then those of the record: _entity, _count, _id, _source
    // and so on.
    const recordColumns = [...BATCH_SYNTHETIC_COLUMN_IDS, ...buildRecordColumns(config).map(({ id }) => id)];
    return { recordColumns, recordSortKeys: recordColumns };
  },

  // Needs nothing from the profile. It describes the form of the arguments, and no preset in
  // KEY_LISTS draws on it.
  review: () => ({
    caseId: 'any id from vandrel_amblet_list_review_cases; omit to open the queue',
    verdictShape: { a: 'record id', b: 'record id', verdict: ['keep', 'reject', 'undecided'] },
    note: 'free text, pre-filled into the audit note of the prepared decision',
  }),
};

/**
 * The table's own keys come first, then the golden record's, so a columns preset may mix
 * composition with golden.email.
 */
function withDataColumns(columns: readonly EntityTableColumn[], config: SchemaConfig): string[] {
  return [...columns.map(({ key }) => key), ...goldenColumnKeys(config)];
}

/**
 * Pairs the key that a preset takes with the field behind it: the field email gives the key
 * golden.email, the fieldId email and the label Email.
 */
function dataColumns(config: SchemaConfig) {
  return getGoldenRecordFields(config).map(({ id, label }) => ({ key: goldenColumnKey(id), fieldId: id, label }));
}

/** Those of the connected instance, once its entities were listed. Nobody waits for that here. */
async function knownSources() {
  // In any phase but ready the answer is an empty list, and the overlap isn't asked for at all.
  if (externalConnection.datasetsStatus().phase !== 'ready') return [];
  // A failure ends in an empty list as well, so the other options of the page still reach the
  // agent.
  const overlap = await externalConnection.datasetsOverlap().catch(() => null);
  return overlap?.aggregate ? sourceDatasets(overlap.aggregate).map(({ id, name }) => ({ id, name })) : [];
}

/** Which list of options holds what a preset of `navigate` may name. */
const KEY_LISTS = {
  resultColumns: ['resultColumns'],
  resultSort: ['resultSortKeys', 'resultColumns'],
  entitiesColumns: ['entitiesColumns'],
  entitiesSort: ['entitiesSortKeys', 'entitiesColumns'],
  recordColumns: ['recordColumns'],
  recordSort: ['recordSortKeys'],
  relatedColumns: ['relatedColumns'],
  relatedSort: ['relatedSortKeys', 'relatedColumns'],
  groupBy: ['attributeIds'],
  colorBy: ['attributeIds'],
  fingerprintAxes: ['attributeIds'],
  vennDatasets: ['datasets'],
} as const satisfies { [Name in keyof NavigationParams]?: readonly string[] };

/** The page would pass over them, and the agent believe that it shows what was asked for. */
export async function refuseUnknownKeys(params: NavigationParams): Promise<void> {
  // Presets that aren't set, or are empty strings, are left out here and never checked.
  const presets = (Object.keys(KEY_LISTS) as (keyof typeof KEY_LISTS)[]).filter((name) => params[name]);
  const page = params.page === 'compare' ? 'entity' : params.page; // its table has the same columns
  if (presets.length === 0 || !isDescribed(page)) return;
  const connection = getActiveConnection();
  if (connection.kind === 'external' && !connection.ready) return; // its fields aren't known yet
  // Without an id this describes the active profile. The options are built once and serve all
  // presets of the call.
  const options: { [list: string]: unknown } = await PAGE_OPTIONS[page](describedProfile(undefined));
  for (const name of presets) {
    // A preset with two lists may name a key from either: resultSort takes a sort key or a column.
    // Most lists hold plain strings, but datasets holds objects, of which { id: 'a', name: 'a.csv'
    // } counts as a.
    const listed = KEY_LISTS[name].flatMap((list) => (options[list] ?? []) as readonly (string | { id: string })[]);
    const known = listed.map((option) => (typeof option === 'string' ? option : option.id));
    if (name === 'groupBy') known.push('source'); // also where no field tells it
    const unknown = keysOf(params[name]).filter((key) => !known.includes(key));
    // An empty list means that the values can't be told, as with the sources of an instance before
    // its overlap was computed. The preset is then let through, since refusing would turn down
    // valid ids too.
    if (known.length === 0 || unknown.length === 0) continue;
    // Catches a bare field id given in place of its column key: if email is unknown but
    // golden.email is listed, the message suggests golden.email.
    const meant = unknown.map(goldenColumnKey).filter((key) => known.includes(key));
    // Ends the loop at the first preset with unknown keys, naming all of that preset's unknown
    // keys but none of a later preset's.
    throw new Error(
      `${name} doesn't know ${unknown.join(', ')}.${meant.length > 0 ? ` Do you mean ${meant.join(', ')}?` : ''} vandrel_amblet_get_page_options, page ${page}, lists what it takes.`,
    );
  }
}

/**
 * hasOwn and not `in`, because inherited names such as toString would otherwise pass for pages.
 */
const isDescribed = (page: string): page is keyof typeof PAGE_OPTIONS => Object.hasOwn(PAGE_OPTIONS, page);

function keysOf(preset: NavigationParams[keyof typeof KEY_LISTS]): readonly string[] {
  // Presets come in three forms: a single key such as 'source' becomes ['source'], a sort preset
  // with the key 'size' becomes ['size'], and an array of keys is returned as it is.
  if (typeof preset === 'string') return [preset];
  if (!preset) return [];
  return 'key' in preset ? [preset.key] : preset;
}

const pageOptions = defineTool({
  name: 'vandrel_amblet_get_page_options',
  title: 'Get page options',
  description:
    'Lists the values that the presets of vandrel_amblet_navigate take for a page of the active profile, without asking its engine. ' +
    'search: resultColumns, resultSortKeys, searchFields, dataColumns. ' +
    'datasets: entitiesColumns, entitiesSortKeys, overlapModes, datasets (ids for vennDatasets), dataColumns. ' +
    'entity: recordColumns, recordSortKeys, relatedColumns, relatedSortKeys, dataColumns, attributeIds (for groupBy, colorBy and fingerprintAxes), diagrams (each with the attributes that it takes). ' +
    'batch: recordColumns, recordSortKeys. review: caseId, verdictShape. ' +
    'Sort keys are the `key` of a sort preset. `dataColumns` show a field of the golden record; a columns preset that names one adds it. ' +
    'A profile that the program did not import into has no batch page, and no `datasets` before vandrel_amblet_dataset_overlap has run.',
  input: z.object({
    page: z.enum(Object.keys(PAGE_OPTIONS) as (keyof typeof PAGE_OPTIONS)[]),
    profileId: inspectedProfileArgument,
  }),
  async run({ page, profileId }) {
    if (page === 'review') refuseWithoutReviewQueue();
    if (page === 'batch') {
      // The guard takes no profile id: while an instance is connected, the batch page is refused
      // even if profileId names a local profile.
      refuseWhenExternal('the batch page shows one imported dataset, and this profile has no import history.');
    }
    const profile = describedProfile(profileId);
    // The await is there for datasets, the one builder that returns a promise; the plain objects
    // of the others pass through it unchanged.
    return jsonResult({ ...profile.summary, page, ...(await PAGE_OPTIONS[page](profile)) });
  },
});

export const optionsTools = [pageOptions];
