/*
 * Describes the fields that a profile takes, in one form for both kinds of profile. A profile of
 * the program is read from its use case, which needs no connection; otherwise the schema comes
 * from the connected external instance. Both ways end in describe, which is given a test for
 * searchable fields, as the two sources tell that differently.
 */
import { z } from 'zod';
import type { InstanceCapabilities } from '../../../shared/external-schema.ts';
import {
  type FieldDef,
  getGoldenRecordFields,
  getSummaryFields,
  getUseCaseConfig,
  type SchemaConfig,
  type UseCaseId,
} from '../../../shared/use-cases.ts';
import { externalConnection } from '../../external/external-connection.ts';
import { requireReadyConnection } from '../../services/connection.ts';
import { defineTool } from '../framework.ts';
import { inspectedProfile, inspectedProfileArgument } from '../guards.ts';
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
  input: z.object({ profileId: inspectedProfileArgument }),
  run({ profileId }) {
    const { profile, summary } = inspectedProfile(profileId);
    return jsonResult({ ...summary, ...(profile ? describeUseCase(profile.useCaseId) : describeInstance()) });
  },
});

/**
 * A field counts as searchable unless its definition says false, so one that doesn't mention it is
 * searchable.
 */
function describeUseCase(id: UseCaseId) {
  const fields = describe(getUseCaseConfig(id), ({ searchable }) => searchable !== false);
  return { capabilities: BUNDLED_CAPABILITIES, ...fields };
}

function describeInstance() {
  requireReadyConnection(); // else agents are told what to do
  // Record and search are separate parts of an external schema: the first gives the fields, the
  // second only decides which of them can be searched.
  const { capabilities, record, search } = externalConnection.connected().schema;
  // Matched by id: a field of the record that the search part lacks is still listed, with
  // searchable false.
  const searchable = new Set(search.fields.map(({ id }) => id));
  return { capabilities, ...describe(record, ({ id }) => searchable.has(id)) };
}

/**
 * summaryFields is passed on as the schema has it, while labelFields comes from getSummaryFields,
 * so the two may differ. The golden record is given by ids alone, since the details are under
 * fields.
 */
function describe(config: SchemaConfig, isSearchable: (field: FieldDef) => boolean) {
  return {
    label: config.label,
    summaryFields: config.summaryFields,
    labelFields: getSummaryFields(config),
    goldenRecordFields: getGoldenRecordFields(config).map(({ id }) => id),
    fields: config.fields.map((field) => {
      // normalized and csvAliases get defaults and are in every answer, while group and the golden
      // settings appear only if set. goldenHidden is left out when false, but goldenRank is
      // compared with undefined, so that a rank of 0 isn't lost.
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
