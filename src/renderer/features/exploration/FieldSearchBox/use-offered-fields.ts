/*
 * Lists the searchable fields of a schema with their labels and groups as useUsecaseText words
 * them. A field is left out only if searchable is false, so an unset flag keeps it.
 */
import { useMemo } from 'react';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { useUsecaseText } from '../../../lib/usecase-text.ts';
import type { OfferedField } from './search-options.ts';

/**
 * Shared by all renders without a schema, so that its empty list doesn't make the memo run again.
 */
const NO_CONFIG: Pick<SchemaConfig, 'id' | 'fields'> = { id: 'custom', fields: [] };

/** What can be searched by, in the page's language. */
export function useOfferedFields(config: SchemaConfig | null): OfferedField[] {
  const { id: configId, fields } = config ?? NO_CONFIG;
  const { fieldLabel, groupLabel } = useUsecaseText(configId);
  return useMemo(
    () =>
      fields
        .filter(({ searchable }) => searchable !== false)
        .map((field) => ({
          id: field.id,
          label: fieldLabel(field),
          type: field.type,
          group: field.group && groupLabel(field.group),
          list: field.list,
        })),
    [fields, fieldLabel, groupLabel],
  );
}
