import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { autoMap } from '../../../shared/auto-map.ts';
import { FULL_NAME_FIELD } from '../../../shared/full-name.ts';
import type { ColumnMapping } from '../../../shared/ipc-contracts/common.ts';
import type { SchemaConfig } from '../../../shared/use-cases.ts';
import { useUsecaseText } from '../../lib/usecase-text.ts';
import { fieldOf } from '../datasets/import/mapping-confirm/column-mapping.ts';

export interface FieldLabels {
  ofField: (fieldId: string) => string;
  /** A column is called like the field that it feeds, or would feed; one that fits none by its own name. */
  ofColumn: (column: string) => string;
}

/** What fields and file columns are called in a screening. */
export function useFieldLabels(config: SchemaConfig, mapping: ColumnMapping): FieldLabels {
  const { t } = useTranslation();
  const { fieldLabel } = useUsecaseText(config.id);
  return useMemo(() => {
    const ofField = (fieldId: string) => {
      if (fieldId === FULL_NAME_FIELD) return t('batchSearch.mapping.fullName');
      const field = config.fields.find(({ id }) => id === fieldId);
      return field ? fieldLabel(field) : fieldId;
    };
    const ofColumn = (column: string) => {
      const fieldId = fieldOf(mapping, column) || fieldOf(autoMap([column], config), column);
      return fieldId ? ofField(fieldId) : column;
    };
    return { ofField, ofColumn };
  }, [t, fieldLabel, config, mapping]);
}
