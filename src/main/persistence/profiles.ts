/*
 * Keeps the lists of profiles, unmanaged profiles and attached instances, the active choice among
 * them, and a few values filed under an account or an instance. Lists are never changed in place:
 * each change builds a new list and stores it whole. Lookups that find nothing answer null, except
 * for golden fields, whose normalizer decides. Some setters skip the write when nothing would
 * change.
 */
import type { Profile } from '../../shared/ipc-contracts/profiles.ts';
import type {
  ExternalFieldRoles,
  GoldenFieldSelection,
  UnmanagedProfile,
} from '../../shared/ipc-contracts/self-run-profiles.ts';
import type { SettingsStore } from '../store.ts';
import { entryOf, upsertById, withEntry, withoutEntry } from './entries.ts';
import { normalizeGoldenSelection } from './older-shapes.ts';

/** Profiles and connections, and what is remembered for each account and external instance. */
export const profileSettings = (store: () => SettingsStore) => ({
  listProfiles: () => store().get('profiles'),
  // Null and undefined are allowed, so the active id can be passed in without a check.
  getProfile: (id: string | null | undefined) =>
    store()
      .get('profiles')
      .find((profile) => profile.id === id) ?? null,
  // Replaces the whole list; a profile missing from the argument is gone.
  saveProfiles: (profiles: Profile[]) => store().set('profiles', profiles),
  getActiveProfileId: () => store().get('activeProfileId'),
  setActiveProfileId(id: string | null): void {
    // At each start it is the one of last time, whose engine has to start on a full disk, too.
    if (id !== store().get('activeProfileId')) store().set('activeProfileId', id);
  },

  updateProfilePort(id: string, port: number): void {
    const profiles = store().get('profiles');
    // An unknown id ends here, before anything is written.
    if (!profiles.some((profile) => profile.id === id)) return;
    // Taking `lastEndpoint` out of the copy drops that field for good. `port` comes last, so it
    // wins over the one in the profile.
    const withPort = ({ lastEndpoint: _, ...profile }: Profile): Profile => ({ ...profile, port });
    store().set(
      'profiles',
      profiles.map((profile) => (profile.id === id ? withPort(profile) : profile)),
    );
  },

  getActiveExternalInstanceId: () => store().get('activeExternalInstanceId'),
  setActiveExternalInstanceId(id: string | null): void {
    // As above: each start of a local engine takes the instance's place.
    if (id !== store().get('activeExternalInstanceId')) store().set('activeExternalInstanceId', id);
  },

  listUnmanagedProfiles: () => store().get('unmanagedProfiles'),
  getUnmanagedProfile: (id: string) =>
    store()
      .get('unmanagedProfiles')
      .find((profile) => profile.id === id) ?? null,
  upsertUnmanagedProfile(profile: UnmanagedProfile): UnmanagedProfile {
    store().set('unmanagedProfiles', upsertById(store().get('unmanagedProfiles'), profile));
    return profile;
  },
  // Does not touch the active choice, which is stored under a key of its own. An unknown id leaves
  // the list as it was.
  removeUnmanagedProfile(id: string): void {
    store().set(
      'unmanagedProfiles',
      store()
        .get('unmanagedProfiles')
        .filter((profile) => profile.id !== id),
    );
  },

  listAttachedInstances: () => store().get('attachedInstances'),
  isAttachedInstance: (id: string) => store().get('attachedInstances').includes(id),
  addAttachedInstance(id: string): void {
    const attached = store().get('attachedInstances');
    // An id is added once at most, and attaching it again writes nothing.
    if (!attached.includes(id)) store().set('attachedInstances', [...attached, id]);
  },
  removeAttachedInstance(id: string): void {
    store().set(
      'attachedInstances',
      store()
        .get('attachedInstances')
        .filter((other) => other !== id),
    );
  },

  // An identity service may report the same account in another case tomorrow.
  getActiveOrganizationId: (email: string) =>
    entryOf(store().get('activeOrganizationIds'), email.toLowerCase()) ?? null,
  setActiveOrganizationId(email: string, organizationId: string | null): void {
    const chosen = store().get('activeOrganizationIds');
    // Has to be the same lower-case form that the getter uses, or the entry would never be found
    // again.
    const key = email.toLowerCase();
    store().set(
      'activeOrganizationIds',
      organizationId ? withEntry(chosen, key, organizationId) : withoutEntry(chosen, key),
    );
  },

  // The key is the instance's id, so roles are found again whichever connection leads to it.
  getExternalFieldRoles: (instanceId: string) => entryOf(store().get('externalFieldRoles'), instanceId) ?? null,
  setExternalFieldRoles(instanceId: string, roles: ExternalFieldRoles): ExternalFieldRoles {
    store().set('externalFieldRoles', withEntry(store().get('externalFieldRoles'), instanceId, roles));
    return roles;
  },

  // The normalizer also gets undefined when nothing is stored for the instance. Reading does not
  // write the normalized shape back.
  getExternalGoldenFields: (instanceId: string) =>
    normalizeGoldenSelection(entryOf(store().get('externalGoldenFields'), instanceId)),
  setExternalGoldenFields(instanceId: string, selection: GoldenFieldSelection): GoldenFieldSelection {
    // Stored as given; normalizing happens only on reading.
    store().set('externalGoldenFields', withEntry(store().get('externalGoldenFields'), instanceId, selection));
    return selection;
  },
});
