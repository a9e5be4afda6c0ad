import type { TFunction } from 'i18next';
import { fieldById } from '../../../../shared/record-fields.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import type { SearchField } from '../../../components/rich-table/props.ts';

/** What every table of entities can be filtered by without a column of its own. */
export function entitySearchFields<Row>(
  config: SchemaConfig,
  read: (row: Row) => { id: string; email: string },
  t: TFunction,
): readonly SearchField<Row>[] {
  const id = { id: 'id', label: t('lookup.results.filterFieldId'), getValue: (row: Row) => read(row).id };
  if (!fieldById(config, 'email')) return [id];
  const label = t('lookup.results.filterFieldEmail');
  return [id, { id: 'email', label, getValue: (row) => read(row).email, match: 'domain' }];
}

/** Names that people type for the columns of such tables. */
export const ENTITY_ALIASES: Readonly<Record<string, string>> = {
  name: 'entity',
  records: 'size',
  equal: 'shared',
  attributes: 'shared',
  entityid: 'id',
  mail: 'email',
};

/** What agents call the first column. */
export const ENTITY_SORT_KEYS: Readonly<Record<string, string>> = { name: 'entity' };
