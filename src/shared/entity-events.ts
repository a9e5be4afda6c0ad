import type { EntityEvent, EntityRewrite } from './ipc-contracts/entity-events.ts';

/** What the main process tells pages of the engine's changes; each message has one of the members. */
export interface EntityStreamPayload {
  /** The stream to the engine opened or closed. */
  connected?: boolean;
  events?: EntityEvent[];
  /** The list of datasets changed without an event of an entity. */
  batchesChanged?: true;
  /** Events may have been missed. */
  stale?: true;
}

/** Which entity ids end with this event, and where they lead: merged ones to the survivor, all others nowhere. */
export function eventToRewrites({ type, data }: EntityEvent): EntityRewrite[] {
  if (type === 'CREATE' || type === 'UPDATE') return [];
  const to = type === 'MERGE' ? data.entities[0]?.id : null;
  if (to === undefined) return [];
  const from = data.obsoleteEntities.map(({ id }) => id).filter((id) => id !== '' && id !== to);
  return from.length > 0 ? [{ from, to }] : [];
}
