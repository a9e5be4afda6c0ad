/*
 * Submits one record to the active profile, or deletes records of one entity, on behalf of an
 * agent. Both handlers call requireKnownProfile before they touch the engine, and both turn a call
 * without effect into an error, so that an agent doesn't take it for a success. Deleting first
 * looks up which ids belong to an entity, then deletes, then adds a note on the ids without one.
 * Nothing is kept between calls.
 */
import { z } from 'zod';
import { filledText } from '../../../shared/ipc-contracts/common.ts';
import { mapWithPool } from '../../../shared/pool.ts';
import { requireReadyConnection } from '../../services/connection.ts';
import { connectedEntityEngine } from '../../services/engine-access/entity-engine.ts';
import { deleteRecords, submitOne } from '../../services/engine-access/record-changes.ts';
import { defineTool } from '../framework.ts';
import { requireKnownProfile } from '../guards.ts';
import { namedFields } from '../named-fields.ts';
import { jsonResult } from '../results.ts';

/** Of whom a record describes. */
const TELL_NOTHING: ReadonlySet<string> = new Set(['id', 'source', 'sourceID', 'recordedAt']);

const submitRecord = defineTool({
  name: 'vandrel_amblet_submit_record',
  title: 'Submit record',
  description:
    'Submits one record to the active profile, which must be ready; entities are resolved afterwards, in the background. ' +
    'With the `id` of a record that is there, it replaces that one whole, so give all its fields; `recordsAdded` is 0 then. ' +
    'vandrel_amblet_get_schema lists the fields.',
  input: z.object({
    record: z.record(z.string(), z.unknown()).describe('Field to value, flat or nested.'),
    source: z.string().optional(),
  }),
  // A record whose named fields are all in TELL_NOTHING is refused, as it would replace a fuller
  // record of the same id. With id and source alone it stops here; one more field, such as an
  // email, lets it through. If namedFields finds none at all, every is true as well, and the
  // record is refused too.
  async run({ record, source }, call) {
    requireKnownProfile(call);
    if (namedFields(record).every((id) => TELL_NOTHING.has(id))) {
      throw new Error(
        'Nothing was submitted: the record has no values, and a record with its id would lose those that it has. vandrel_amblet_delete_records deletes records.',
      );
    }
    return jsonResult(await submitOne(record, source));
  },
});

const removeRecords = defineTool({
  name: 'vandrel_amblet_delete_records',
  title: 'Delete records',
  description:
    'Deletes records of the active profile, which must be ready, for good: this cannot be undone. ' +
    'What remains of their entity is resolved again: it may stay, shrink, split into several, or be gone with its last record. ' +
    'Call this once for each entity.',
  input: z.object({
    recordIds: z.array(filledText).min(1).describe('The records to delete, all of one entity.'),
  }),
  async run({ recordIds }, call) {
    requireKnownProfile(call);
    // The look-up has to come before the deletion: afterwards a deleted record would lead to no
    // entity either, and all ids would look mistaken.
    const unplaced = await recordsOfNoEntity(recordIds);
    const triggered = await deleteRecords(recordIds);
    if (!triggered) {
      throw new Error(
        'Nothing was deleted: the active profile has none of these records. vandrel_amblet_search and vandrel_amblet_get_entity show the ids of its records.',
      );
    }
    // The text is built in any case but handed on only if an id was without an entity.
    // deletedRecordIds repeats the ids as requested.
    const note = `No entity had ${unplaced.join(', ')}: did you mean another record?`;
    return jsonResult({ triggered, deletedRecordIds: recordIds }, unplaced.length > 0 ? note : undefined);
  },
});

const LOOK_UPS = 8;

/** The engine passes over ids that it doesn't know: one that an agent has garbled would pass for deleted. */
async function recordsOfNoEntity(recordIds: readonly string[]): Promise<string[]> {
  const engine = connectedEntityEngine(requireReadyConnection());
  // Finding one entity marks all its records, so ids of it that come later in the pool are
  // skipped. Look-ups already under way aren't spared by that.
  const placed = new Set<string>();
  const unplaced: string[] = [];
  await mapWithPool(recordIds, LOOK_UPS, async (id) => {
    if (placed.has(id)) return;
    // Where it can't be asked, nothing is known of the record.
    const entity = await engine.entityByRecord(id).catch(() => undefined);
    // Null is the engine's answer that there is no entity, undefined a look-up that failed. Only
    // null counts, hence the strict comparison.
    if (entity === null) unplaced.push(id);
    for (const record of entity?.records ?? []) placed.add(record.id);
  });
  // In the order in which the answers came, which may differ from that of the request.
  return unplaced;
}

export const recordTools = [submitRecord, removeRecords];
