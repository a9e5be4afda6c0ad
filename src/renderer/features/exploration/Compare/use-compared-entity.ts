import { useDeferredValue, useMemo } from 'react';
import { computeGoldenRecord, type GoldenRecord } from '../../../../shared/golden-record.ts';
import { type Entity, summarize } from '../../../../shared/record-fields.ts';
import { useConnectionSchemaConfig } from '../../../connection/active-connection.ts';
import { type EntityLookup, useEntityLookup } from '../../../connection/use-entity-lookup.ts';
import { useLastRecordId } from '../use-last-record-id.ts';

export interface ComparedEntity {
  name: string;
  entity: Entity;
  golden: GoldenRecord;
}

export interface ComparedLookup {
  id: string;
  /** Until the entity is there, what the tab remembers. */
  name: string;
  lookup: EntityLookup;
  loaded: ComparedEntity | null;
  /** The engine has answered, and there is none. */
  isMissing: boolean;
  /** One that the entity has, or had while it was there. */
  recordId: string | null;
}

/** One side of a comparison. It stays while it is read again. */
export function useComparedEntity(id: string, storedName: string | undefined): ComparedLookup {
  const config = useConnectionSchemaConfig();
  const lookup = useEntityLookup(id);
  const recordId = useLastRecordId(lookup);
  // Deferred, the parts of a large entity are drawn in turns, between which the page answers clicks.
  const entity = useDeferredValue(lookup.entity, null);
  const loaded = useMemo(() => {
    if (!entity || !config) return null;
    const golden = computeGoldenRecord(entity.records, config);
    return { entity, golden, name: summarize(golden, config) || id };
  }, [entity, config, id]);
  const isMissing = lookup.settled && !lookup.entity;
  return { id, name: loaded?.name ?? (storedName || id), lookup, loaded, isMissing, recordId };
}
