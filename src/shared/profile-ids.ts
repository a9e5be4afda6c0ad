// One flat space of ids serves all kinds of profile: an id alone tells whether it names a cloud instance, a deployment
// that the user runs, or (any other id) a local profile.

export const SAAS_INSTANCE_ID = /^[a-z]{8}$/;
export const UNMANAGED_PROFILE_ID = /^u[0-9a-f]{12}$/;

export function isSaasInstanceId(id: string): boolean {
  return SAAS_INSTANCE_ID.test(id);
}

export function isUnmanagedProfileId(id: string): boolean {
  return UNMANAGED_PROFILE_ID.test(id);
}

export function isExternalProfileId(id: string): boolean {
  return isSaasInstanceId(id) || isUnmanagedProfileId(id);
}

export const EXTERNAL_KEY_PREFIX = 'saas:';

/** The key under which all view state of a cloud instance is stored. */
export function externalStorageKey(instanceId: string): string {
  return EXTERNAL_KEY_PREFIX + instanceId;
}

/** The storage key of any external profile: we mint the ids of self-run deployments, so they need no prefix. */
export function externalProfileStorageKey(profileId: string): string {
  return isUnmanagedProfileId(profileId) ? profileId : externalStorageKey(profileId);
}
