import type { ActiveConnection } from '../../shared/active-connection.ts';
import { filledText } from '../../shared/ipc-contracts/common.ts';
import type { Profile } from '../../shared/ipc-contracts/profiles.ts';
import { LOCAL_TAGS } from '../../shared/profile-tags.ts';
import { persistence } from '../persistence/index.ts';
import { type ConnectionInfo, connectionInfo, getActiveConnection } from '../services/connection.ts';
import type { ToolCall } from './framework.ts';

// What a tool asks before it does anything. Each refusal tells an agent what to do next. Agents know profiles and their
// tags alone: an instance is never named as something else.

export const NO_BATCH_HISTORY =
  "the Amblet records import batches only for profiles whose data it ingested itself — a cloud instance's records were not necessarily put there by this app, so there is no per-import history to read.";

const NO_REVIEW_QUEUE =
  'its Vandrel does not answer the review operations. A deployment offers them once its schema carries them; a profile the Amblet runs itself always does.';

export const NOTHING_TO_READ = 'No profile is active. Pass profileId, or activate one first.';

/** What many answers begin with. */
export type ProfileSummary = Pick<ConnectionInfo, 'profileId' | 'name' | 'tags' | 'schema' | 'ready'>;

export function profileSummary(): ProfileSummary {
  const { profileId, name, tags, schema, ready } = connectionInfo();
  return { profileId, name, tags, schema, ready };
}

/** Also one that still starts: the window can be steered to its pages, which tell how far it is. */
export function requireActiveConnection(): Exclude<ActiveConnection, { kind: 'none' }> {
  const connection = getActiveConnection();
  if (connection.kind !== 'none') return connection;
  throw new Error(
    'No profile is active, so there is no workspace to steer. Activate one with vandrel_amblet_activate_profile.',
  );
}

/** The reason ends in a full stop. */
export function refuseWhenExternal(reason: string): void {
  if (getActiveConnection().kind !== 'external') return;
  throw new Error(
    `${notAvailable(reason)} Activate a profile tagged \`local\` with vandrel_amblet_activate_profile to use this tool.`,
  );
}

export function refuseWithoutReviewQueue(): void {
  const connection = getActiveConnection();
  if (connection.kind !== 'external') return;
  // What an instance offers isn't known before it is connected: then it isn't ready, which is another refusal.
  if (connection.schema && !connection.schema.capabilities.review) throw new Error(notAvailable(NO_REVIEW_QUEUE));
}

function notAvailable(reason: string): string {
  const { name, tags } = connectionInfo();
  return `Not available for "${name ?? 'this profile'}" (tags: ${tags.join(', ')}): ${reason}`;
}

/** The local profile that is active, whether or not its engine runs. */
export const getActiveProfile = (): Profile | null => persistence.getProfile(persistence.getActiveProfileId());

export function requireActiveProfile(): Profile {
  const profile = getActiveProfile();
  if (profile) return profile;
  throw new Error(
    'No active profile. Create one with vandrel_amblet_create_profile and activate it with vandrel_amblet_activate_profile.',
  );
}

/** Gives the id of the active profile. Nobody is switched to another one unasked: that would end the user's engine. */
export function requireProfileIsActive(profileId?: string): string {
  const { id } = requireActiveProfile();
  refuseOtherThan(id, profileId);
  return id;
}

/** Of whatever is connected, an engine elsewhere too. */
export function refuseOtherThan(activeId: string, profileId: string | undefined): void {
  if (profileId === undefined || profileId === activeId) return;
  throw new Error(
    `Profile ${profileId} is not the active profile (${activeId}). Activate it first with vandrel_amblet_activate_profile.`,
  );
}

/**
 * For what changes data of the active profile: the user may have activated another one since the agent looked, where the
 * same ids name other records. The agent learns of it, and may go on.
 */
export function requireKnownProfile({ knownProfileId }: Pick<ToolCall, 'knownProfileId'>): void {
  const { profileId, name } = connectionInfo();
  if (!knownProfileId || profileId === null || profileId === knownProfileId) return;
  throw new Error(
    `Nothing was changed: "${name}" (${profileId}) has become the active profile meanwhile. Call this tool again if you mean that one.`,
  );
}

/** What takes several steps must not begin with one profile and end with another: gives the check for between them. */
export function whileProfileIsActive(): () => void {
  const { profileId } = connectionInfo();
  return () => {
    if (connectionInfo().profileId === profileId) return;
    throw new Error(
      'Another profile was activated meanwhile, so nothing was done. Activate the one that you mean with vandrel_amblet_activate_profile and call this tool again.',
    );
  };
}

export const inspectedProfileArgument = filledText
  .optional()
  .describe('Another profile than the active one. Only one that the program runs itself.');

/**
 * What a tool tells of: the active profile, or another one that the program runs itself, whose engine isn't needed for
 * that. For the connected instance, `profile` is null.
 */
export function inspectedProfile(profileId?: string): { profile: Profile | null; summary: ProfileSummary } {
  if (profileId === undefined) {
    const profile = getActiveConnection().kind === 'external' ? null : requireActiveProfile();
    return { profile, summary: profileSummary() };
  }
  const profile = persistence.getProfile(profileId);
  if (!profile) {
    throw new Error(
      `Profile ${profileId} is not one this Amblet runs. Activate it with vandrel_amblet_activate_profile and call this again without profileId.`,
    );
  }
  const { name, useCaseId } = profile;
  return { profile, summary: { profileId, name, tags: LOCAL_TAGS, schema: useCaseId, ready: false } };
}
