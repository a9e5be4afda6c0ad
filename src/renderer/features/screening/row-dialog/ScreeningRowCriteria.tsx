/*
 * Lists the values of a row that took part in the search, in the order of the file's columns.
 * Columns that the mapping gives no field are left out, so the list can be shorter than the file
 * is wide.
 */
import { useTranslation } from 'react-i18next';
import type { ColumnMapping } from '../../../../shared/ipc-contracts/common.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { fieldOf } from '../../datasets/import/mapping-confirm/column-mapping.ts';
import { useFieldLabels } from '../use-field-labels.ts';
import './ScreeningRowCriteria.css';

export interface ScreeningRowCriteriaProps {
  input: Readonly<Record<string, string>>;
  /** In the file's order. */
  fileColumns: readonly string[];
  columnMapping: ColumnMapping;
  config: SchemaConfig;
}

/** What a row was searched by. */
export function ScreeningRowCriteria({ input, fileColumns, columnMapping, config }: ScreeningRowCriteriaProps) {
  const { t } = useTranslation();
  const labels = useFieldLabels(config, columnMapping);
  return (
    <section className="vr-row-criteria">
      <h3 className="vr-overline">{t('batchSearch.rowDialog.criteria')}</h3>
      <dl>
        {fileColumns
          .filter((column) => fieldOf(columnMapping, column))
          .map((column) => {
            // A column that the row lacks and one with only spaces both end up as an empty text.
            // They are shown as the word "null" and marked data-blank, which keeps them apart from
            // a cell that really contains "null".
            const value = Object.hasOwn(input, column) ? input[column]!.trim() : '';
            return (
              <div key={column}>
                <dt className="vr-cut" title={column}>
                  {labels.ofColumn(column)}
                </dt>
                <dd className="vr-cut" title={value} data-blank={value === '' || undefined}>
                  {value || 'null'}
                </dd>
              </div>
            );
          })}
      </dl>
    </section>
  );
}
