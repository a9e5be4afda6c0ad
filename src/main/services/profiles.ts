import { once } from 'node:events';
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import { z } from 'zod';
import { portFromEndpoint } from '../../shared/endpoint.ts';
import { messageOf } from '../../shared/error-message.ts';
import type { DisabledRules, Profile, ProfileDraft, RuntimeState } from '../../shared/ipc-contracts/profiles.ts';
import { ROLE_KEYS } from '../../shared/rules.ts';
import { track } from '../analytics.ts';
import { broadcast } from '../broadcast.ts';
import { externalConnection } from '../external/external-connection.ts';
import { log } from '../logger.ts';
import { persistence } from '../persistence/index.ts';
import { finishedBeforeQuit } from '../quit.ts';
import { absoluteFolder, removeProfileFolders } from '../vandrel/data-folder.ts';
import { serialize } from '../vandrel/datasets/batch-lock.ts';
import { entityStream } from '../vandrel/entity-stream.ts';
import { defaultDataDir } from '../vandrel/profile-dirs.ts';
import { hasAnyDisabledRules } from '../vandrel/profile-rules.ts';
import { vandrelRuntime } from '../vandrel/runtime.ts';
import { wipeBatchesForProfile } from './batches.ts';
import { getActiveConnection } from './connection.ts';
import { notifyProfilesChanged } from './profiles-changed.ts';

/** The stored form of a draft: what it leaves out is gone, and so is what says no more than the default. */
function toProfile({ note, dataDir, disabledRules, joinStrategy, ...draft }: ProfileDraft, id: string): Profile {
  const filled = Object.entries(disabledRules ?? {}).filter(([, ruleIds]) => ruleIds.length > 0);
  return {
    ...draft,
    id,
    ...(note && { note }),
    ...(dataDir && { dataDir: absoluteFolder(dataDir) }),
    ...(filled.length > 0 && { disabledRules: Object.fromEntries(filled) }),
    ...(joinStrategy === 'defer' && { joinStrategy }),
  };
}

/** Creates or replaces a profile, and starts nothing. */
export function upsertProfile(draft: ProfileDraft): Profile {
  const profiles = persistence.listProfiles();
  const existing = persistence.getProfile(draft.id);
  // A new id becomes a folder, and may not claim one that belongs to something else.
  if (!existing && draft.id !== undefined && !z.uuid().safeParse(draft.id).success) {
    throw new Error(`The id of a new profile must be a UUID, not ${JSON.stringify(draft.id)}`);
  }
  const profile = toProfile(draft, draft.id ?? crypto.randomUUID());
  if (existing) {
    persistence.saveProfiles(profiles.map((other) => (other.id === profile.id ? profile : other)));
  } else {
    persistence.saveProfiles([...profiles, profile]);
    track('Profile Created', { useCase: profile.useCaseId });
    showInDemoMode(profile.id);
  }
  notifyProfilesChanged();
  return profile;
}

/** The demo mode hides all profiles that it doesn't list; one made meanwhile has to stay in sight. */
export function showInDemoMode(profileId: string): void {
  const { active, allowList } = persistence.getDemoModeState();
  if (active && !allowList.includes(profileId)) {
    persistence.setDemoModeState({ active, allowList: [...allowList, profileId] });
  }
}

/** Equal for the same rules in any order. */
export function serializeDisabled(disabled: DisabledRules = {}): string {
  if (!hasAnyDisabledRules(disabled)) return '';
  return ROLE_KEYS.map((role) => `${role}:${(disabled[role] ?? []).toSorted().join(',')}`).join('|');
}

/** What an engine is started with. */
const spawnConfig = ({ port, dataDir, useCaseId, disabledRules, joinStrategy }: Profile) => [
  port,
  dataDir,
  useCaseId,
  serializeDisabled(disabledRules),
  joinStrategy,
];

/** Whether a profile, once it is saved so, starts its running engine anew. */
export function restartsEngine(draft: ProfileDraft & { id: string }): boolean {
  const existing = persistence.getProfile(draft.id);
  if (!existing || persistence.getActiveProfileId() !== draft.id) return false;
  return !isDeepStrictEqual(spawnConfig(existing), spawnConfig(toProfile(draft, draft.id)));
}

/** Saves a profile, and starts its engine when it is new or when the running one has to change. */
export async function applyProfileDraft(
  draft: ProfileDraft,
  { awaitActivation }: { awaitActivation: boolean },
): Promise<{ profile: Profile; engineState?: RuntimeState }> {
  const isNew = !persistence.getProfile(draft.id);
  const needsStart = isNew || (draft.id !== undefined && restartsEngine({ ...draft, id: draft.id }));
  const profile = upsertProfile(draft);
  if (!needsStart) return { profile };
  const activation = activateProfile(profile.id);
  if (awaitActivation) return { profile, engineState: await activation };
  activation.catch((error) => log.warn(`[profiles] auto-activation failed for ${profile.id}: ${messageOf(error)}`));
  return { profile };
}

/** Makes a profile the one thing connected. When a newer request came meanwhile, the answer is what that one led to. */
export async function activateProfile(id: string, { freshPort = false } = {}): Promise<RuntimeState> {
  const profile = persistence.getProfile(id);
  if (!profile || beingRemoved.has(id)) throw new Error(`Profile ${id} not found`);
  externalConnection.disconnect();
  persistence.setActiveProfileId(id);
  notifyProfilesChanged();
  const state = await vandrelRuntime.activate(profile, persistence.sumRecordsExcept(id), { freshPort });
  if (state.status === 'ready') rememberPort(state);
  return state;
}

function rememberPort({ profileId, endpointUrl }: Extract<RuntimeState, { status: 'ready' }>): void {
  const port = portFromEndpoint(endpointUrl);
  const profile = persistence.getProfile(profileId);
  if (port === undefined || !profile || profile.port === port) return;
  persistence.updateProfilePort(profileId, port);
  notifyProfilesChanged();
}

export async function deactivateEngine(): Promise<RuntimeState> {
  persistence.setActiveProfileId(null);
  notifyProfilesChanged();
  await vandrelRuntime.deactivate();
  return vandrelRuntime.getState();
}

const beingRemoved = new Set<string>();

/** Removes a profile with all that belongs to it. When it was the active one, the first of the others takes over. */
export const removeProfile = finishedBeforeQuit(async (id: string): Promise<void> => {
  // Refuses ids that are no folder's name before anything is deleted.
  defaultDataDir(id);
  const profile = persistence.getProfile(id);
  if (profile) track('Profile Deleted', { useCase: profile.useCaseId });
  const wasActive = persistence.getActiveProfileId() === id;
  beingRemoved.add(id);
  try {
    if (wasActive) await vandrelRuntime.deactivate();
    // An engine that another one replaces takes a moment to let go of its data.
    const runtime = vandrelRuntime.getState();
    if (runtime.status === 'stopping' && runtime.profileId === id) await once(vandrelRuntime, 'change');
    // What its engine's events have led to is written in the same turns as the rest.
    await entityStream.written();
    await serialize(id, async () => {
      const folders = await removeFiles(profile ?? { id });
      // The entry goes last: a program that is killed before it shows what is left to remove.
      persistence.clearBatches(id);
      persistence.clearProfileData(id);
      if (persistence.getActiveProfileId() === id) persistence.setActiveProfileId(null);
      persistence.saveProfiles(persistence.listProfiles().filter((other) => other.id !== id));
      if (folders.length > 0) broadcast('profiles.onRecordsKept', { profileName: profile?.name ?? id, folders });
    });
  } finally {
    beingRemoved.delete(id);
  }

  const [next] = persistence.listProfiles();
  // Somebody may have connected to something else while the folders went.
  if (wasActive && next && getActiveConnection().kind === 'none') await activateProfile(next.id);
  notifyProfilesChanged();
});

/** Gives the folders whose records were kept. */
async function removeFiles(profile: Pick<Profile, 'id' | 'dataDir'>): Promise<string[]> {
  const { id } = profile;
  const warn = (what: string) => (error: unknown) =>
    log.warn(`[profiles] failed to remove ${what} for ${id}: ${messageOf(error)}`);
  await wipeBatchesForProfile(id).catch(warn('datasets'));
  await rm(join(defaultDataDir(id), 'screening'), { recursive: true, force: true }).catch(warn('screening lists'));
  const others = persistence.listProfiles().filter((other) => other.id !== id);
  const kept = await removeProfileFolders(profile, others);
  for (const { folder, reason } of kept) warn(`data dir ${folder}`)(reason);
  return kept.map(({ folder }) => folder);
}
