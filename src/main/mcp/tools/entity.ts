/*
 * Reads single entities of the active profile and answers with their records, their edges or the
 * golden record computed from them. `readEntity` takes the connection once and gets the engine,
 * the entity and the schema from it, so these belong together even if the active profile changes
 * during the request. The lookup by record id does the same for itself, since it starts from
 * another key. The label and the golden record are computed here from the records that the engine
 * returned.
 */
import { z } from 'zod';
import type { EntityEngine } from '../../../shared/entity-engine.ts';
import { computeGoldenRecord, entitySources, goldenRecordJson } from '../../../shared/golden-record.ts';
import { filledText } from '../../../shared/ipc-contracts/common.ts';
import { type Entity, summarize } from '../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../shared/use-cases.ts';
import { requireReadyConnection } from '../../services/connection.ts';
import { connectedEntityEngine } from '../../services/engine-access/entity-engine.ts';
import { defineTool } from '../framework.ts';
import { jsonResult } from '../results.ts';

interface ReadEntity {
  entity: Entity;
  /**
   * The schema of the connection that the entity was read from; labels and golden records must be
   * computed with this one.
   */
  config: SchemaConfig;
  /** Where it was read: what is asked next must not reach another profile. */
  engine: EntityEngine;
}

/**
 * Throws where no connection is ready and where the engine knows no such id, so callers needn't
 * check for a missing entity.
 */
export async function readEntity(id: string): Promise<ReadEntity> {
  const connection = requireReadyConnection();
  const engine = connectedEntityEngine(connection);
  const entity = await engine.entity(id);
  if (!entity) throw new Error(`Entity ${id} not found`);
  // The schema comes from the connection held above and isn't asked for again after the await,
  // when another profile could be active.
  return { entity, config: connection.config, engine };
}

/** What each answer tells of an entity; its label is empty where its records have nothing to label it by. */
export function describeEntity({ id, records }: Pick<Entity, 'id' | 'records'>, config: SchemaConfig) {
  // The label is made from the golden record, which draws on all the records, so it doesn't hang
  // on which of them comes first.
  const label = summarize(computeGoldenRecord(records, config), config);
  return { id, label, recordCount: records.length };
}

const getEntity = defineTool({
  name: 'vandrel_amblet_get_entity',
  title: 'Get entity',
  description:
    'Reads one entity of the active profile, which must be ready: its records, its edges and a one-line label. ' +
    'An edge is record:record:RULE, by which the two match; vandrel_amblet_get_rules says what a rule means, and `duplicate` that both say the same. ' +
    "There are none where the profile's schema has none.",
  input: z.object({ entityId: filledText }),
  async run(args) {
    const { entity, config } = await readEntity(args.entityId);
    const { records, edges } = entity;
    // The short parts come first and the records last, so that a reader of a long answer meets the
    // label and the count at once.
    return jsonResult({ ...describeEntity(entity, config), edges, records });
  },
});

const getEntityByRecord = defineTool({
  name: 'vandrel_amblet_get_entity_by_record',
  title: 'Get entity by record id',
  description:
    'Finds the entity of the active profile, which must be ready, that holds a record now, with its records.',
  input: z.object({ recordId: filledText }),
  async run({ recordId }) {
    // Held in a variable for the same reason as in `readEntity`: the engine asked and the schema
    // used for the label must be of one connection.
    const connection = requireReadyConnection();
    const entity = await connectedEntityEngine(connection).entityByRecord(recordId);
    if (!entity) throw new Error(`Record ${recordId} does not resolve to an entity`);
    // The `id` in this answer is that of the entity, not the record id that was asked for.
    return jsonResult({ ...describeEntity(entity, connection.config), records: entity.records });
  },
});

const goldenRecord = defineTool({
  name: 'vandrel_amblet_golden_record',
  title: 'Golden record',
  description:
    'Computes the one record that stands for an entity: the most frequent identity values and one whole address. ' +
    '`goldenRecord` is what "Copy golden JSON" copies in the entity view: the fields shown there, in their order, with `sources` in place of the single `source`. ' +
    '`rawGoldenRecord` has every field. The active profile must be ready.',
  input: z.object({ entityId: filledText }),
  async run(args) {
    const { entity, config } = await readEntity(args.entityId);
    const { id, records } = entity;
    // Computed once for the label and both forms of the record. `describeEntity` would give the
    // same label, but compute the golden record a second time.
    const raw = computeGoldenRecord(records, config);
    // Gathered from the records themselves, because the golden record has room for a single
    // source.
    const sources = entitySources(records);
    return jsonResult({
      id,
      label: summarize(raw, config),
      goldenRecord: goldenRecordJson(raw, config, sources),
      rawGoldenRecord: raw,
      sources,
      recordCount: records.length,
    });
  },
});

export const entityTools = [getEntity, getEntityByRecord, goldenRecord];
