import { useState } from 'react';
import type { EntityLookup } from '../../connection/use-entity-lookup.ts';

/** A record that the entity had when it was last there: it tells what has become of one that is gone. */
export function useLastRecordId({ entity }: EntityLookup): string | null {
  const [lastId, setLastId] = useState<string | null>(null);
  const shownId = entity?.records[0]?.id;
  if (shownId && shownId !== lastId) setLastId(shownId);
  return lastId;
}
