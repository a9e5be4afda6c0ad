/*
 * Searches the active profile and answers a page of entities with label, scores and records.
 * searchActiveProfile does the search and returns the schema configuration along with the page, as
 * describeHit needs it to label each entity. It is exported with searchArguments, so that other
 * code can offer the same search with the same limits.
 */
import { z } from 'zod';
import type { FoundEntity, SearchPage } from '../../../shared/entity-engine.ts';
import { nestFields } from '../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../shared/use-cases.ts';
import { requireReadyConnection } from '../../services/connection.ts';
import { connectedEntityEngine } from '../../services/engine-access/entity-engine.ts';
import { defineTool } from '../framework.ts';
import { requireSearchFields } from '../named-fields.ts';
import { jsonResult } from '../results.ts';
import { describeEntity } from './entity.ts';

/**
 * A plain shape and not a z.object, so it can be spread into the input of another tool. The
 * defaults make page 1 and pageSize 20 when they are left out.
 */
export const searchArguments = {
  params: z
    .record(z.string(), z.unknown())
    .describe(
      'Field to value, flat or nested: {"firstName": "Ada", "lastName": "Moss", "email": "ada@example.com", "address.city": "Bonn"}.',
    ),
  page: z.int().min(1).default(1),
  pageSize: z.int().min(1).max(100).default(20),
};

/** A page of what the active profile finds, and the fields by which its records are read. */
export async function searchActiveProfile({
  params,
  page,
  pageSize,
}: z.output<z.ZodObject<typeof searchArguments>>): Promise<SearchPage & { config: SchemaConfig }> {
  const connection = requireReadyConnection();
  // Field names are checked here only for a local engine. The check sees params as the agent gave
  // them, before nestFields brings them into the form that the search takes.
  if (connection.kind === 'local') requireSearchFields(params, connection.config);
  const found = await connectedEntityEngine(connection).search(nestFields(params), { page, pageSize });
  return { ...found, config: connection.config };
}

const search = defineTool({
  name: 'vandrel_amblet_search',
  title: 'Search entities',
  description:
    'Searches the active profile, which must be ready, and answers scored entities, each with a one-line label and its records, which take 1 KB each: vandrel_amblet_export_search leaves them out. ' +
    'Placeholders such as noreply@example.org or 1900-01-01 find nobody, though records hold them. ' +
    'vandrel_amblet_get_schema lists the fields. ' +
    "`score`, `hitScore` and `hits` are left out where the profile's schema has none.",
  input: z.object(searchArguments),
  async run(given) {
    const { entities, totalCount, config } = await searchActiveProfile(given);
    // The type test keeps a count of 0 in the answer; testing for truth would drop it, and no hits
    // would look like a count that the schema lacks.
    return jsonResult({
      ...(typeof totalCount === 'number' && { totalCount }),
      entities: entities.map((entity) => describeHit(entity, config)),
    });
  },
});

function describeHit(entity: FoundEntity, config: SchemaConfig) {
  const { score, hitScore, hits, records } = entity;
  // The scores are tested by type for the same reason: a score of 0 is kept, null and undefined
  // are left out. The keys after the spread win over any of the same name from describeEntity.
  return {
    ...describeEntity(entity, config),
    ...(typeof score === 'number' && { score }),
    ...(typeof hitScore === 'number' && { hitScore }),
    // Null tells that the engine knows rules, and none of them for this entity.
    ...(hits !== undefined && { hits }),
    records,
  };
}

export const searchTools = [search];
