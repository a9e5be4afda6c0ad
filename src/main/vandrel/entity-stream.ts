/** Follows the entity events of the running engine. Nothing is followed yet. */
export const entityStream = {
  /** Null unless this profile is followed and its index complete. */
  entityCount: (_profileId: string): number | null => null,
};
