import type { Entity } from '../../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { RecordsTable } from '../RecordsTable/RecordsTable.tsx';

/** What the program shows of one entity. */
export function EntityView({ entity, config }: { entity: Entity; config: SchemaConfig }) {
  return <RecordsTable entity={entity} config={config} />;
}
