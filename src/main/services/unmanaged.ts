import { randomBytes } from 'node:crypto';
import { rm } from 'node:fs/promises';
import { candidateRecordFields, fieldRolesInfoFrom } from '../../shared/external-schema/field-roles.ts';
import { goldenFieldsInfoFrom } from '../../shared/external-schema/golden.ts';
import type { UnmanagedTestResult } from '../../shared/external-state.ts';
import type {
  UnmanagedCreateInput,
  UnmanagedProbe,
  UnmanagedProfile,
  UnmanagedProfileDraft,
  UnmanagedUpdateInput,
} from '../../shared/ipc-contracts/self-run-profiles.ts';
import { isUnmanagedProfileId } from '../../shared/profile-ids.ts';
import { hasClientCredentials } from '../../shared/profile-tags.ts';
import { shownAddress } from '../../shared/shown-address.ts';
import { track } from '../analytics.ts';
import { classifyExternalError } from '../external/classify-error.ts';
import { externalConnection } from '../external/external-connection.ts';
import { introspectInstance, schemaOf } from '../external/introspection.ts';
import { endImportsInto } from '../external/running-imports.ts';
import { draftTarget, keepsSecret } from '../external/target.ts';
import { log } from '../logger.ts';
import { persistence } from '../persistence/index.ts';
import { finishedBeforeQuit } from '../quit.ts';
import { clientSecretKey, deleteSecret, writeSecret } from '../secrets/secret-store.ts';
import { externalInstanceDir } from '../vandrel/profile-dirs.ts';
import { connectExternalInstance } from './external.ts';
import { showInDemoMode } from './profiles.ts';
import { notifyProfilesChanged } from './profiles-changed.ts';

// Deployments that the user runs. Only what is registered here changes, never a deployment itself.

/** Tries what is in a form. Never fails, and leaves nothing behind: no token, and no secret. */
export async function testUnmanagedConnection(draft: UnmanagedProbe): Promise<UnmanagedTestResult> {
  const { apiUrl, name, profileId = '' } = draft;
  try {
    const introspected = await introspectInstance(draftTarget(draft));
    const roles = persistence.getExternalFieldRoles(profileId);
    const { search, record } = schemaOf(introspected, name || shownAddress(apiUrl), roles);
    return {
      ok: true,
      fieldRoles: fieldRolesInfoFrom(candidateRecordFields(introspected.types.record), roles),
      goldenFields: goldenFieldsInfoFrom(record, persistence.getExternalGoldenFields(profileId), 'introspection'),
      searchFieldCount: search.fields.length,
      recordFieldCount: record.fields.length,
    };
  } catch (error) {
    const failure = classifyExternalError(error);
    log.warn(`[external] testing ${shownAddress(apiUrl)} (${failure.code}): ${failure.detail}`);
    return { ok: false, ...failure };
  }
}

function toProfile({ note, ...draft }: UnmanagedProfileDraft, kept: Pick<UnmanagedProfile, 'id' | 'createdAt'>) {
  return { ...draft, ...(note && { note }), ...kept };
}

/** Answers when the first attempt to connect has ended. One that failed doesn't undo the profile. */
export async function createUnmanagedProfile(input: UnmanagedCreateInput): Promise<UnmanagedProfile> {
  const id = `u${randomBytes(6).toString('hex')}`;
  // First: without its secret the profile would be of no use.
  if (input.clientSecret) await writeSecret(clientSecretKey(id), input.clientSecret);
  const profile = toProfile(input.draft, { id, createdAt: Date.now() });
  persistence.upsertUnmanagedProfile(profile);
  storeMapping(id, input);
  showInDemoMode(id);
  track('Profile Created', { useCase: 'external-unmanaged' });
  notifyProfilesChanged();
  await connectExternalInstance(id);
  return profile;
}

function storeMapping(id: string, { fieldRoles, goldenFields }: Omit<UnmanagedCreateInput, 'draft'>): void {
  if (fieldRoles) persistence.setExternalFieldRoles(id, fieldRoles);
  if (goldenFields) persistence.setExternalGoldenFields(id, goldenFields);
}

export async function updateUnmanagedProfile(input: UnmanagedUpdateInput): Promise<UnmanagedProfile> {
  const { id, draft, clientSecret } = input;
  const before = persistence.getUnmanagedProfile(id);
  if (!before) throw new Error(`no unmanaged profile ${id}`);
  if (clientSecret) await writeSecret(clientSecretKey(id), clientSecret);
  else if (draft.tokenUrl && !keepsSecret(before, draft.tokenUrl)) {
    throw new Error('the client secret has to be entered again for another token endpoint');
  }
  const profile = toProfile(draft, { id, createdAt: before.createdAt });
  persistence.upsertUnmanagedProfile(profile);
  storeMapping(id, input);
  if (!hasClientCredentials(profile)) await deleteSecret(clientSecretKey(id));
  notifyProfilesChanged();

  if (externalConnection.getState().instance?.instanceId !== id) return profile;
  const isReachedAnew =
    clientSecret !== undefined ||
    profile.apiUrl !== before.apiUrl ||
    profile.tokenUrl !== before.tokenUrl ||
    profile.clientId !== before.clientId;
  if (isReachedAnew) {
    await connectExternalInstance(id);
  } else {
    externalConnection.rename(id, profile.name);
    externalConnection.refreshSchema(id);
  }
  return profile;
}

export const removeUnmanagedProfile = finishedBeforeQuit(async (id: string): Promise<void> => {
  if (!isUnmanagedProfileId(id)) throw new Error(`not an unmanaged profile id: ${JSON.stringify(id)}`);
  endImportsInto(id);
  await deleteSecret(clientSecretKey(id));
  // The screening lists. The entry goes after them: a program that is killed before it shows what is left to remove.
  await rm(externalInstanceDir(id), { recursive: true, force: true }).catch((error) =>
    log.warn(`[external] could not remove the files of ${id}:`, error),
  );
  persistence.removeUnmanagedProfile(id);
  // Not before: an attempt to connect may just have ended. One that goes on finds no profile any more.
  const { status, instance } = externalConnection.getState();
  if (status === 'ready' && instance?.instanceId === id) externalConnection.disconnect();
  // One that failed stays in sight, but the next start doesn't look for it.
  if (persistence.getActiveExternalInstanceId() === id) persistence.setActiveExternalInstanceId(null);
  persistence.clearProfileData(id);
  notifyProfilesChanged();
});
