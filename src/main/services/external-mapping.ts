/*
 * Reads and stores what the record fields of one external instance mean and which golden fields
 * are chosen. Both getters first obtain the instance's introspected types, then combine them with
 * what persistence holds under the same id. Both setters check the id, store the choice and have
 * the connection refresh its schema.
 */
import { messageOf } from '../../shared/error-message.ts';
import {
  candidateRecordFields,
  type FieldRolesInfo,
  fieldRolesInfoFrom,
  type RecordCandidateField,
} from '../../shared/external-schema/field-roles.ts';
import { type GoldenFieldsInfo, goldenFieldsInfoFrom } from '../../shared/external-schema/golden.ts';
import type { ExternalInstanceRef } from '../../shared/external-state.ts';
import type { ExternalFieldRoles, GoldenFieldSelection } from '../../shared/ipc-contracts/self-run-profiles.ts';
import { isExternalProfileId, isSaasInstanceId } from '../../shared/profile-ids.ts';
import { fetchInstanceConfig, readCachedSchema } from '../external/config-sync.ts';
import { externalConnection } from '../external/external-connection.ts';
import { findCloudInstance, findUnmanaged } from '../external/instance-ref.ts';
import { type IntrospectedInstance, introspectInstance, schemaOf } from '../external/introspection.ts';
import { parseRecordCandidateFields } from '../external/schema-text.ts';
import { targetFor } from '../external/target.ts';
import { log } from '../logger.ts';
import { persistence } from '../persistence/index.ts';

// Which fields of an instance mean what, and which of them its golden records show.

interface ReadInstance {
  instance: ExternalInstanceRef;
  introspected: IntrospectedInstance;
  origin: 'connection' | 'introspection';
}

/** The connected one is known already; another one is asked, and null when it can't be. */
async function readInstance(id: string): Promise<ReadInstance | null> {
  const { status, instance: connected } = externalConnection.getState();
  if (status === 'ready' && connected?.instanceId === id) {
    return { ...externalConnection.connected(id), origin: 'connection' };
  }
  try {
    // The cloud is asked only where no unmanaged instance has this id. An instance that comes with
    // an error ends as null without a log line, while a thrown error is logged below.
    const { instance, error } = findUnmanaged(id) ?? (await findCloudInstance(id));
    if (!instance || error) return null;
    return { instance, introspected: await introspectInstance(targetFor(instance)), origin: 'introspection' };
  } catch (error) {
    log.warn(`[external] reading the fields of ${id} failed: ${messageOf(error)}`);
    return null;
  }
}

export async function getExternalFieldRoles(id: string): Promise<FieldRolesInfo> {
  const read = await readInstance(id);
  const roles = persistence.getExternalFieldRoles(id);
  const candidates = candidateRecordFields(read?.introspected.types.record ?? null);
  // Fields that the instance itself reports win over the schema file. Only SaaS ids go on to that
  // file; others get a result without candidates.
  if (candidates.length > 0 || !isSaasInstanceId(id)) return fieldRolesInfoFrom(candidates, roles);
  return fieldRolesInfoFrom(await readSchemaCandidateFields(id), roles, 'schema-file');
}

/** For an instance that doesn't answer, such as one that isn't deployed. */
async function readSchemaCandidateFields(id: string): Promise<RecordCandidateField[]> {
  // The config is fetched only when the cached schema yields no candidates. A failed fetch is
  // logged and not thrown, so the second read may still give an empty list.
  const stored = parseRecordCandidateFields(await readCachedSchema(id));
  if (stored.length > 0) return stored;
  await fetchInstanceConfig(id).catch((error) =>
    log.warn(`[external] syncing schema for field roles (${id}) failed: ${messageOf(error)}`),
  );
  return parseRecordCandidateFields(await readCachedSchema(id));
}

export async function getExternalGoldenFields(id: string): Promise<GoldenFieldsInfo> {
  const read = await readInstance(id);
  // No schema file steps in here, unlike for the roles; the origin 'none' tells an unreadable
  // instance from one without golden fields.
  if (!read) return { fields: [], order: [], hidden: [], labelCount: 0, origin: 'none' };
  // The stored roles shape the schema, so other roles can lead to other golden fields.
  const { record } = schemaOf(read.introspected, read.instance.name, persistence.getExternalFieldRoles(id));
  return goldenFieldsInfoFrom(record, persistence.getExternalGoldenFields(id), read.origin);
}

export function setExternalFieldRoles(id: string, roles: ExternalFieldRoles): void {
  checkExternal(id);
  persistence.setExternalFieldRoles(id, roles);
  // Comes after the store, so that a schema built from the stored roles has the new ones.
  externalConnection.refreshSchema(id);
}

export function setExternalGoldenFields(id: string, selection: GoldenFieldSelection): void {
  checkExternal(id);
  persistence.setExternalGoldenFields(id, selection);
  externalConnection.refreshSchema(id);
}

/**
 * Runs before anything is stored, so an id of another kind leaves no entry behind.
 */
function checkExternal(id: string): void {
  if (!isExternalProfileId(id)) throw new Error(`not an external profile id: ${JSON.stringify(id)}`);
}
