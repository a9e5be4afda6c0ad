import { z } from 'zod';
import type { InstanceCapabilities } from '../../../shared/external-schema.ts';
import {
  type FieldDef,
  getGoldenRecordFields,
  getSummaryFields,
  getUseCaseConfig,
  type SchemaConfig,
} from '../../../shared/use-cases.ts';
import { getActiveConnection, requireReadyConnection } from '../../services/connection.ts';
import { defineTool } from '../framework.ts';
import { localProfileArgument, profileSummary, requireLocalProfile } from '../guards.ts';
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
  input: z.object({ profileId: localProfileArgument }),
  run({ profileId }) {
    const isInstance = profileId === undefined && getActiveConnection().kind === 'external';
    const connection = isInstance ? requireReadyConnection() : null;
    if (connection?.kind === 'external') {
      const { capabilities, search } = connection.schema;
      const searchable = new Set(search.fields.map(({ id }) => id));
      const schema = describe(connection.config, ({ id }) => searchable.has(id));
      return jsonResult({ ...profileSummary(), capabilities, ...schema });
    }
    const { profile, summary } = requireLocalProfile(profileId);
    const schema = describe(getUseCaseConfig(profile.useCaseId), ({ searchable }) => searchable !== false);
    return jsonResult({ ...summary, capabilities: BUNDLED_CAPABILITIES, ...schema });
  },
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
