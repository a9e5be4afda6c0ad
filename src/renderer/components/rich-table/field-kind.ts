import type { ColumnKind } from '../../../shared/column-profile/column-kind.ts';
import type { FieldDef } from '../../../shared/use-cases.ts';

/** The kind of the column that shows a record's field. */
export function fieldKind(fieldId: string, field: FieldDef | undefined): ColumnKind {
  if (fieldId === 'email' || fieldId === 'phone') return fieldId;
  // A text, since birthdays are delivered in any form, but looked for by their year.
  if (fieldId === 'dateOfBirth') return 'date';
  switch (field?.type) {
    case 'date':
    case 'datetime':
      return 'date';
    case 'number':
      return 'float';
    case 'boolean':
      return 'enum';
    default:
      return 'string';
  }
}
