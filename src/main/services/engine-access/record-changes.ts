import { hasField } from '../../../shared/external-schema/introspected-type.ts';
import { isObject } from '../../../shared/is-object.ts';
import { nestFields } from '../../../shared/record-fields.ts';
import { engineRecordId, ensureRecordId, toRecordInput } from '../../../shared/vandrel-adapters.ts';
import { DISASSEMBLE_MUTATION_STRING, submitMutation } from '../../../shared/vandrel-documents.ts';
import { broadcast } from '../../broadcast.ts';
import { externalConnection } from '../../external/external-connection.ts';
import { removeRecords } from '../../external/remove-records.ts';
import { submitRecords } from '../../external/submit-records.ts';
import { httpQueryCore } from '../../vandrel/http-query.ts';
import { requireReadyConnection } from '../connection.ts';

/** An agent waits for the answer. */
const PATIENCE_MS = 4_000;

export interface Submission {
  recordId: string;
  recordsAdded: number;
}

/** Gives one record to whatever is connected: engines join those that come together, whatever their rules say. */
export async function submitOne(
  fields: { readonly [fieldId: string]: unknown },
  source?: string | undefined,
): Promise<Submission> {
  const connection = requireReadyConnection();
  const record = nestFields(fields);
  // It would get a new id: whoever corrects a record so would have it twice.
  if (typeof (record.id ?? '') !== 'string') throw new Error(`id: ${JSON.stringify(record.id)} is no text.`);
  if (connection.kind === 'local') {
    const { address } = record;
    // It would be left out without a word.
    if (address && !isObject(address)) {
      throw new Error(`address: ${JSON.stringify(address)} is no group of fields, such as address.city.`);
    }
    const { config, endpointUrl } = connection;
    const input = toRecordInput(record, config.id, source);
    type Answer = { submit: { recordsAdded: number } };
    const { submit } = await httpQueryCore<Answer>(endpointUrl, submitMutation(config.id), {
      input: { records: [input] },
    });
    return { recordId: input.id, recordsAdded: submit.recordsAdded };
  }

  const { target, schema } = externalConnection.connected(connection.instance?.instanceId);
  const recordId = engineRecordId(ensureRecordId(record).id);
  const { added, failed, firstError } = await submitRecords(
    target,
    schema,
    { records: [{ ...record, id: recordId }], source, importId: `mcp-${recordId}` },
    (progress) => broadcast('external.onImportProgress', progress),
    { patienceMs: PATIENCE_MS },
  );
  if (failed > 0) throw new Error(firstError ?? 'the instance rejected the record');
  return { recordId, recordsAdded: added };
}

/** Removes records of one entity for good. Tells whether the engine has begun to resolve again what is left of it. */
export async function deleteRecords(recordIDs: readonly string[]): Promise<boolean> {
  const connection = requireReadyConnection();
  if (connection.kind === 'external') {
    const { target, instance, introspected } = externalConnection.connected(connection.instance?.instanceId);
    const { mutation } = introspected.types;
    if (mutation && !hasField(mutation, 'disassemble')) {
      throw new Error(`The Vandrel of "${instance.name}" deletes no records for others. Ask whoever runs it.`);
    }
    return removeRecords(target, recordIDs);
  }
  type Answer = { disassemble: { triggered: boolean } };
  const input = { recordIDs };
  return (await httpQueryCore<Answer>(connection.endpointUrl, DISASSEMBLE_MUTATION_STRING, { input })).disassemble
    .triggered;
}
