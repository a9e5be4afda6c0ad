import { z } from 'zod';
import type { InstanceCapabilities } from '../../../shared/external-schema.ts';
import { LOCAL_TAGS } from '../../../shared/profile-tags.ts';
import {
  type FieldDef,
  getGoldenRecordFields,
  getSummaryFields,
  getUseCaseConfig,
  type SchemaConfig,
} from '../../../shared/use-cases.ts';
import { getActiveConnection, requireReadyConnection } from '../../services/connection.ts';
import { defineTool } from '../framework.ts';
import { profileSummary, requireActiveProfile, requireLocalProfile } from '../guards.ts';
import { jsonResult } from '../results.ts';

/** Of the engine that the program runs itself. */
const BUNDLED_CAPABILITIES: Partial<InstanceCapabilities> = {
  paging: true,
  searchRules: true,
  totalCount: true,
  score: true,
  hitScore: true,
  hits: true,
  edges: true,
};

const getSchema = defineTool({
  name: 'vandrel_amblet_get_schema',
  title: 'Get profile schema',
  description:
    'Lists the fields that a profile accepts for import and search: id (dotted for sub-fields), type, group, whether it is searchable and normalized, and the column names that automatic mapping takes for it. ' +
    '`capabilities` names the optional parts of searching that the schema has: paging, total count, score, hit score, hits, edges, named rule sets. ' +
    "`labelFields` are the fields that label entities now, `summaryFields` the schema's own default. " +
    '`goldenRecordFields` are those of the golden record in their order; `goldenHidden` and `goldenRank` tell the choice for each field. ' +
    'No engine needs to run.',
  input: z.object({
    profileId: z
      .string()
      .min(1)
      .optional()
      .describe(
        'Another profile than the active one that the window shows. Only one that the program runs: activate any other first.',
      ),
  }),
  run({ profileId }) {
    if (profileId !== undefined) {
      const { id, name, useCaseId } = requireLocalProfile(profileId);
      const summary = { profileId: id, name, tags: LOCAL_TAGS, schema: useCaseId, ready: false };
      return jsonResult({ ...summary, ...describeUseCase(getUseCaseConfig(useCaseId)) });
    }
    const instance = getActiveConnection().kind === 'external' ? requireReadyConnection() : null;
    if (instance?.kind === 'external') {
      const { capabilities, search } = instance.schema;
      const searchable = new Set(search.fields.map(({ id }) => id));
      const schema = describe(instance.config, ({ id }) => searchable.has(id));
      return jsonResult({ ...profileSummary(), capabilities, ...schema });
    }
    const { useCaseId } = requireActiveProfile();
    return jsonResult({ ...profileSummary(), ...describeUseCase(getUseCaseConfig(useCaseId)) });
  },
});

const describeUseCase = (config: SchemaConfig) => ({
  capabilities: BUNDLED_CAPABILITIES,
  ...describe(config, ({ searchable }) => searchable !== false),
});

function describe(config: SchemaConfig, isSearchable: (field: FieldDef) => boolean) {
  return {
    label: config.label,
    summaryFields: config.summaryFields,
    labelFields: getSummaryFields(config),
    goldenRecordFields: getGoldenRecordFields(config).map(({ id }) => id),
    fields: config.fields.map((field) => {
      const { id, label, type, group, normalized = false, csvAliases = [], goldenHidden, goldenRank } = field;
      return {
        id,
        label,
        type,
        ...(group !== undefined && { group }),
        searchable: isSearchable(field),
        normalized,
        csvAliases,
        ...(goldenHidden && { goldenHidden }),
        ...(goldenRank !== undefined && { goldenRank }),
      };
    }),
  };
}

export const schemaTools = [getSchema];
