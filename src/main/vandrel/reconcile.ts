import type { Record } from '../../shared/record-fields.ts';
import { stripTypename } from '../../shared/vandrel-adapters.ts';
import { ENTITY_BY_RECORD_MINIMAL, entityByRecordFullQuery } from '../../shared/vandrel-documents.ts';
import { httpQueryCore } from './http-query.ts';

interface EntityOfRecord<Found> {
  entityByRecord: { entity: { id: string; records: Found[] } | null };
}

/** The entity that the engine keeps a record in; null for a record that it doesn't hold, or hasn't linked yet. */
export async function entityByRecordId(
  endpointUrl: string,
  recordId: string,
): Promise<{ id: string; recordIds: string[] } | null> {
  const answer = await httpQueryCore<EntityOfRecord<{ id: string }>>(endpointUrl, ENTITY_BY_RECORD_MINIMAL, {
    id: recordId,
  });
  const { entity } = answer.entityByRecord;
  return entity && { id: entity.id, recordIds: entity.records.map(({ id }) => id) };
}

export async function recordByRecordId(
  endpointUrl: string,
  recordId: string,
  useCaseId: string,
): Promise<Record | null> {
  const answer = await httpQueryCore<EntityOfRecord<Record>>(endpointUrl, entityByRecordFullQuery(useCaseId), {
    id: recordId,
  });
  const record = answer.entityByRecord.entity?.records.find(({ id }) => id === recordId);
  return record ? stripTypename(record) : null;
}
