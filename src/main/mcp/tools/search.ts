import { z } from 'zod';
import type { FoundEntity } from '../../../shared/entity-engine.ts';
import { computeGoldenRecord } from '../../../shared/golden-record.ts';
import { nestFields, summarize } from '../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../shared/use-cases.ts';
import { requireReadyConnection } from '../../services/connection.ts';
import { connectedEntityEngine } from '../../services/engine-access/entity-engine.ts';
import { defineTool } from '../framework.ts';
import { jsonResult } from '../results.ts';

const search = defineTool({
  name: 'vandrel_amblet_search',
  title: 'Search entities',
  description:
    'Searches the active profile, which must be ready, and answers scored entities, each with a one-line label. ' +
    'vandrel_amblet_get_schema lists the fields. ' +
    "`score`, `hitScore` and `hits` are left out where the profile's schema has none.",
  input: z.object({
    params: z
      .record(z.string(), z.unknown())
      .describe(
        'Field to value, flat or nested: {"firstName": "Ada", "lastName": "Moss", "email": "ada@example.com", "address.city": "Bonn"}.',
      ),
    page: z.int().min(1).optional(),
    pageSize: z.int().min(1).max(100).optional(),
  }),
  async run({ params, page = 1, pageSize = 20 }) {
    const connection = requireReadyConnection();
    const { entities, totalCount } = await connectedEntityEngine(connection).search(nestFields(params), {
      page,
      pageSize,
    });
    return jsonResult({
      ...(typeof totalCount === 'number' && { totalCount }),
      entities: entities.map((entity) => describeHit(entity, connection.config)),
    });
  },
});

function describeHit({ id, score, hitScore, hits, records }: FoundEntity, config: SchemaConfig) {
  return {
    id,
    ...(typeof score === 'number' && { score }),
    ...(typeof hitScore === 'number' && { hitScore }),
    recordCount: records.length,
    label: summarize(computeGoldenRecord(records, config), config),
    // Null tells that the engine knows rules, and none of them for this entity.
    ...(hits !== undefined && { hits }),
    records,
  };
}

export const searchTools = [search];
