import type { Entity } from '../../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { RecordsTable } from '../RecordsTable/RecordsTable.tsx';
import { RelatedEntities } from '../RelatedEntities/RelatedEntities.tsx';
import type { RelatedEntitiesState } from '../RelatedEntities/use-related-entities.ts';

/** What the program shows of one entity. */
export function EntityView({
  entity,
  config,
  related,
}: {
  entity: Entity;
  config: SchemaConfig;
  related: RelatedEntitiesState;
}) {
  return (
    <>
      <RecordsTable entity={entity} config={config} />
      <RelatedEntities entity={entity} config={config} related={related} />
    </>
  );
}
