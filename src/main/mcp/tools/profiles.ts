/*
 * Offers agents the listing, creation, change and deletion of profiles, whether they run on this
 * machine, are registered deployments or are reached through the signed-in account. An id is
 * looked up among the local profiles first, and what is not found there takes a separate path for
 * external ones. Steps that would end the running engine's work pass refuseToEndWork before
 * anything is changed. Updates and deletions look at the connection afterwards, so a failed start
 * is told beside the finished change and not as an error.
 */
import { z } from 'zod';
import { messageOf } from '../../../shared/error-message.ts';
import { CUSTOM_SCHEMA_ID } from '../../../shared/external-schema/schema-config.ts';
import { filledText, withoutUndefined } from '../../../shared/ipc-contracts/common.ts';
import {
  type DisabledRules,
  type Profile,
  profileDraftSchema,
  reviewJoinStrategySchema,
} from '../../../shared/ipc-contracts/profiles.ts';
import { goldenFieldSelectionSchema, type UnmanagedProfile } from '../../../shared/ipc-contracts/self-run-profiles.ts';
import { externalTags, LOCAL_TAGS, unmanagedTags } from '../../../shared/profile-tags.ts';
import { ROLE_KEYS } from '../../../shared/rules.ts';
import { isAdminAccount, isDeployed, mergeInstances, type SaasInstance } from '../../../shared/saas-account.ts';
import { shownAddress } from '../../../shared/shown-address.ts';
import { getAuthState } from '../../auth/session.ts';
import { log } from '../../logger.ts';
import { persistence } from '../../persistence/index.ts';
import { getInstanceMetrics, listInstances } from '../../saas/instances.ts';
import { WEB_APP } from '../../service-settings.ts';
import { detachInstance, listAttachedInstances } from '../../services/attached.ts';
import { connectionInfo } from '../../services/connection.ts';
import { renameExternalInstance } from '../../services/external.ts';
import {
  getExternalFieldRoles,
  getExternalGoldenFields,
  setExternalFieldRoles,
  setExternalGoldenFields,
} from '../../services/external-mapping.ts';
import { profileStatsOf } from '../../services/profile-stats.ts';
import { applyProfileDraft, removeProfile, restartsEngine } from '../../services/profiles.ts';
import { removeUnmanagedProfile } from '../../services/unmanaged.ts';
import { loadRuleGroups } from '../../vandrel/profile-rules.ts';
import { refuseToEndWork } from '../begun-work.ts';
import { defineTool } from '../framework.ts';
import { getActiveProfile } from '../guards.ts';
import { jsonResult } from '../results.ts';

// Agents know profiles alone: only the tags tell what kind one is.

const { useCaseId, port, disabledRules } = profileDraftSchema.shape;
/**
 * Trimming comes before the length check: a name of three spaces is refused, while a note of three
 * spaces becomes an empty text and passes.
 */
const profileName = z.string().trim().min(1).max(80);
const profileNote = z.string().trim().max(280).optional();
const profileId = filledText.describe('A profile id from vandrel_amblet_list_profiles.');

/**
 * Everything else that a Profile holds is passed on as it is, so a field added to that type shows
 * up in the answers to agents.
 */
const describeLocal = ({ id, name, useCaseId, ...more }: Profile) => {
  return { id, name, ...more, tags: LOCAL_TAGS, schema: useCaseId };
};

/**
 * An instance that the account owns and that is attached too is marked by alsoAttached, so it gets
 * the tags of an owned one.
 */
const tagsOf = (instance: SaasInstance) =>
  externalTags({ ...instance, origin: instance.attached ? 'attached' : 'saas' });
const describeInstance = (instance: SaasInstance) => ({
  id: instance.id,
  name: instance.name,
  tags: tagsOf(instance),
  schema: CUSTOM_SCHEMA_ID,
});

/** Those of the page of profiles. An account that can't be asked reaches none. */
async function reachableInstances(): Promise<SaasInstance[]> {
  // Caught on the promise itself, so a failed listing becomes an empty one and the rest still
  // works. An owned instance is then not found by its id either, and updating it is answered as an
  // unknown profile.
  const owned = listInstances().catch((error) => {
    log.warn(`[mcp] listing instances failed: ${messageOf(error)}`);
    return [];
  });
  // The role is read at each call. For other accounts the attached instances are left out here,
  // which also keeps update and delete from finding them.
  const attached = isAdminAccount(getAuthState().account) ? listAttachedInstances() : [];
  return mergeInstances(await owned, await attached);
}

/**
 * Searches what the account can reach at this moment, so an id beyond its reach looks the same as
 * one that doesn't exist.
 */
const findInstance = async (id: string) => (await reachableInstances()).find((instance) => instance.id === id);

const listProfiles = defineTool({
  name: 'vandrel_amblet_list_profiles',
  title: 'List profiles',
  description:
    'Lists every profile that the program can connect to, by name: id, name, tags, schema, records, entities, endpoint, active. ' +
    '`tags` tell its kind. `local`: runs on this machine. `managed` or `private` with `external`: a cloud profile of the signed-in account. ' +
    "`attached`: somebody else's cloud profile, which only an administrator reaches. `external` alone: a deployment that the user runs, whose counts are unknown; `no-auth`: it takes no credentials. " +
    'While nobody is signed in, cloud profiles are absent. One with a `deploymentState` is not deployed yet and cannot be activated. ' +
    '`activeProfileId` is the one connected; vandrel_amblet_activate_profile takes any other.',
  input: z.object({}),
  async run() {
    // Read once, before anything is awaited, so the active flags and the activeProfileId of the
    // answer agree even if the connection changes meanwhile.
    const activeProfileId = connectionInfo().profileId;
    const isActive = (id: string) => id === activeProfileId;
    // The local rows are already under way while the instances are awaited. The rows of unmanaged
    // profiles are plain objects, which Promise.all passes through.
    const rows = await Promise.all([
      ...persistence.listProfiles().map((profile) => localRow(profile, isActive(profile.id))),
      ...(await reachableInstances()).map((instance) => instanceRow(instance, isActive(instance.id))),
      ...persistence.listUnmanagedProfiles().map((profile) => unmanagedRow(profile, isActive(profile.id))),
    ]);
    return jsonResult({ activeProfileId, profiles: rows.sort((a, b) => a.name.localeCompare(b.name)) });
  },
});

async function localRow(profile: Profile, active: boolean) {
  const { entities } = await profileStatsOf(profile.id);
  const records = persistence.sumRecordsForProfile(profile.id);
  // A local row has no endpoint even while its engine runs. The key is there all the same, so rows
  // of each kind share these columns.
  return { ...describeLocal(profile), records, entities, endpoint: null, active };
}

async function instanceRow(instance: SaasInstance, active: boolean) {
  const isThere = isDeployed(instance);
  // Metrics are asked only of a deployed instance. A count of 0 survives below, since ?? replaces
  // nothing but null and undefined.
  const metrics = isThere ? await getInstanceMetrics(instance.id) : null;
  // For an instance that is not deployed, the false of isThere turns into a null endpoint, and a
  // deploymentState is added, "unknown" if the state is empty. A deployed one has no such key,
  // which is how an agent tells them apart.
  return {
    ...describeInstance(instance),
    records: metrics?.records ?? null,
    entities: metrics?.entities ?? null,
    endpoint: (isThere && shownAddress(instance.apiUrl)) || null,
    active,
    ...(!isThere && { deploymentState: instance.state || 'unknown' }),
  };
}

/**
 * Needs no request to the deployment, so it is synchronous and its counts stay null. An empty note
 * leaves the key out.
 */
function unmanagedRow(profile: UnmanagedProfile, active: boolean) {
  const { id, name, note, apiUrl } = profile;
  return {
    id,
    name,
    ...(note && { note }),
    tags: unmanagedTags(profile),
    schema: CUSTOM_SCHEMA_ID,
    records: null,
    entities: null,
    endpoint: shownAddress(apiUrl),
    active,
  };
}

const createProfile = defineTool({
  name: 'vandrel_amblet_create_profile',
  title: 'Create profile',
  description:
    'Creates a `local` profile and activates it, as the user would: its engine starts on this machine in place of whatever was active. ' +
    'Answers the profile and its status. Cloud profiles are made in the Brannick web app.',
  input: z.object({
    name: profileName,
    schema: useCaseId.describe('The built-in schema to run.'),
    port: port.describe('Pins its engine to a port.'),
    note: profileNote,
  }),
  async run({ schema, ...draft }) {
    // The agent's word "schema" goes back to the name that the draft uses, and arguments left out
    // are dropped instead of being passed on as undefined.
    const given = withoutUndefined({ ...draft, useCaseId: schema });
    // Has to come before the draft is applied: the new profile takes the place of the active one,
    // and a refusal here leaves nothing created.
    await refuseToEndWork();
    const { profile } = await applyProfileDraft(given, { awaitActivation: true });
    // The activation has been awaited, so the status read here belongs to the new profile and not
    // to the one before it.
    return jsonResult({ profile: describeLocal(profile), status: connectionInfo() });
  },
});

const fieldName = filledText.nullable().optional();

/**
 * One input serves all kinds of profile, so a setting that doesn't fit is refused later, by
 * updateLocal or updateInstance, once the id has told the kind. The nested objects are strict
 * because a plain one would silently drop a misspelt role or key. The unwrap takes off the draft's
 * outer wrapper to get at an object that can be made strict.
 */
const updateInput = z.object({
  id: profileId,
  name: profileName.optional(),
  note: profileNote,
  port,
  disabledRules: disabledRules
    .unwrap()
    .strict()
    .optional()
    .describe('Rule ids of vandrel_amblet_get_rules by role; replaces the earlier choice.'),
  joinStrategy: reviewJoinStrategySchema.optional(),
  fieldRoles: z
    .strictObject({ source: fieldName, recordedAt: fieldName })
    .optional()
    .describe('Field by role; null for none, left out to detect it.'),
  goldenFields: goldenFieldSelectionSchema
    .strict()
    .optional()
    .describe('Field ids in display order, those to hide, and how many leading ones label an entity.'),
});
type ProfileChanges = Omit<z.output<typeof updateInput>, 'id'>;

const updateProfile = defineTool({
  name: 'vandrel_amblet_update_profile',
  title: 'Update profile',
  description:
    'Changes settings of a profile; one that it does not have is refused. The schema stays. ' +
    'A `local` profile has name, note, port, disabledRules and joinStrategy; the last three restart it when it is active. ' +
    'joinStrategy is for joins that go to review: "merge" (the default) joins the records at once, "defer" keeps them apart until the decision. Back on "merge", deferred cases stay in the queue. ' +
    'A cloud profile has name, fieldRoles (which fields hold source and recorded-at) and goldenFields, which take effect at once; vandrel_amblet_get_schema tells the current choice. ' +
    'A deployment that the user runs is changed in the window only.',
  input: updateInput,
  async run({ id, ...changes }) {
    const profile = persistence.getProfile(id);
    // An id that is not local goes on as an instance, even an unknown one, and is refused there.
    // Neither path looks among the unmanaged profiles.
    return profile ? updateLocal(profile, changes) : jsonResult(await updateInstance(id, changes));
  },
});

/**
 * The two settings for external profiles are split off here, so they can't slip into the draft
 * that is applied. Even an empty object counts as given and is refused.
 */
async function updateLocal({ id, name, useCaseId }: Profile, { fieldRoles, goldenFields, ...changes }: ProfileChanges) {
  if (fieldRoles || goldenFields) {
    throw new Error(
      `"${name}" (tags: local) runs the curated "${useCaseId}" schema, whose fields and entity label are fixed — fieldRoles and goldenFields configure a profile that runs its own introspected schema.`,
    );
  }
  // Checked before any work is ended or any setting stored, so a wrong rule id leaves the profile
  // as it was.
  await requireRules(useCaseId, changes.disabledRules);
  // Read each time: the user may have changed or deleted it meanwhile.
  const changed = () => {
    const current = persistence.getProfile(id);
    if (!current) throw new Error(noSuchProfile(id));
    // Dropping undefined keeps the stored values: a port of 5000 with the changes { name: 'B',
    // port: undefined } stays 5000, where a plain spread would erase it.
    return { ...current, ...withoutUndefined(changes) };
  };
  // Changes that need no restart, such as a new name, skip this check and go through while work is
  // running. The draft is built again afterwards, because this wait leaves time for the profile to
  // change.
  if (restartsEngine(changed())) await refuseToEndWork();
  const { profile, engineState } = await applyProfileDraft(changed(), { awaitActivation: true });
  // startFailure reports on whatever is connected, so it is asked only when applying the draft
  // gave an engine state.
  return jsonResult({ profile: describeLocal(profile) }, engineState && startFailure());
}

/** The change or the deletion has been made: no refusal, but whoever asked for it must not take all for well. */
function startFailure(): string | undefined {
  // Reads the connection as it is now, so the activation has to be awaited before this is called.
  // Any status but "failed" gives undefined and adds no note.
  const { name, status, error } = connectionInfo();
  return status === 'failed' ? `"${name}" is active, but did not start: ${error?.message}` : undefined;
}

/** An engine passes over rules that it doesn't have: the agent would take them for switched off. */
async function requireRules(useCaseId: string, disabled: DisabledRules = {}): Promise<void> {
  const groups = await loadRuleGroups(useCaseId);
  for (const role of ROLE_KEYS) {
    // A role without a group gives an empty set, so each id named for it counts as unknown.
    const known = new Set(groups.find((group) => group.role === role)?.rules.map(({ id }) => id));
    // A role that the agent didn't mention yields an empty list and passes. With r1 known and r1,
    // r2, r3 asked for, r2 and r3 remain and are named together in the error.
    const unknown = disabled[role]?.filter((id) => !known.has(id)) ?? [];
    if (unknown.length > 0) {
      throw new Error(`No ${role} rule ${unknown.join(', ')}. Use vandrel_amblet_get_rules to see their ids.`);
    }
  }
}

const noSuchProfile = (id: string) => `No profile with id ${id}. Use vandrel_amblet_list_profiles to see them.`;

async function updateInstance(id: string, changes: ProfileChanges) {
  // What is left in ofLocal are the settings of local profiles. A setting added to updateInput
  // lands there too, and is refused for instances until it is picked out by name here.
  const { name, fieldRoles, goldenFields, ...ofLocal } = changes;
  const instance = await findInstance(id);
  if (!instance) throw new Error(noSuchProfile(id));
  // Looks at the values, as a key can be present and undefined. Like the next check, it comes
  // before the first write, so a refused call changes nothing, not even a valid name that came
  // with it.
  if (Object.values(ofLocal).some((value) => value !== undefined)) {
    throw new Error(
      `"${instance.name}" (tags: ${tagsOf(instance).join(', ')}) is not run by this Amblet, so it has no port, no rule customization, no join strategy and no local note — it uses its owner's configuration.`,
    );
  }
  // An empty fieldRoles object is a real change: it clears the earlier choice, and the roles are
  // detected again.
  if (name === undefined && !fieldRoles && !goldenFields) {
    throw new Error('Nothing to update: pass name, fieldRoles or goldenFields.');
  }
  // The rename goes first because it is awaited: if it fails, neither mapping has been stored. The
  // answer then shows the name that came back, not the one that was asked for.
  const renamed = name === undefined ? instance : { ...instance, name: (await renameExternalInstance(id, name)).name };
  // A null stays in and means no field for that role; only undefined is dropped, which leaves the
  // role to detection.
  if (fieldRoles) setExternalFieldRoles(id, withoutUndefined(fieldRoles));
  if (goldenFields) setExternalGoldenFields(id, withoutUndefined(goldenFields));
  // The mappings are read back after being set, so the agent sees what they resolve to and not
  // just its own input.
  return {
    profile: describeInstance(renamed),
    ...(fieldRoles && { fieldRoles: await getExternalFieldRoles(id) }),
    ...(goldenFields && { goldenFields: await getExternalGoldenFields(id) }),
  };
}

const deleteProfile = defineTool({
  name: 'vandrel_amblet_delete_profile',
  title: 'Delete profile',
  description:
    'Deletes a profile for good. A `local` one loses all its data (records, entities, batches); if it was active, the next one is activated. ' +
    'Of a deployment that the user runs, only the registration and its credentials go; of an `attached` profile, only its id. ' +
    'The cloud profiles of the account are deleted in the Brannick web app.',
  input: z.object({ id: profileId }),
  async run({ id }) {
    // Noted before the removal, since afterwards the connection no longer tells which profile was
    // active.
    const wasActive = connectionInfo().profileId === id;
    if (wasActive) await refuseToEndWork();
    const note = persistence.getProfile(id) ? await removeProfile(id) : await removeExternal(id);
    const answer = { ok: true, deletedProfileId: id, ...(note && { note }), activeProfile: getActiveProfile() };
    // If the deleted profile was active, another may have been started in its place, and a failed
    // start concerns that one. Otherwise the connection was not touched, and an old failure would
    // be misleading here.
    return jsonResult(answer, wasActive ? startFailure() : undefined);
  },
});

/** Gives what to tell the agent of it. */
async function removeExternal(id: string): Promise<string> {
  // Comes before the instances are listed, so a registered deployment can be removed without
  // asking the account service.
  if (persistence.getUnmanagedProfile(id)) {
    await removeUnmanagedProfile(id);
    return 'Removed from Vandrel Amblet. The deployment itself and its data were not touched.';
  }
  const instance = await findInstance(id);
  if (!instance) throw new Error(`Profile ${id} not found`);
  // Either flag means that there is an attached id to take away. An instance that is merely owned
  // has nothing here to remove.
  if (!instance.attached && !instance.alsoAttached) {
    throw new Error(
      `"${instance.name}" (tags: ${tagsOf(instance).join(', ')}) is not run by this Amblet, which removes only what it runs. Delete it in the Brannick web app (${WEB_APP}) instead.`,
    );
  }
  // If the account owns the instance as well, it stays in the list after this, and deleting it
  // once more ends in the refusal above.
  await detachInstance(id);
  return 'Detached from Vandrel Amblet. The instance itself and its data were not touched.';
}

export const profileTools = [listProfiles, createProfile, updateProfile, deleteProfile];
