import type { BatchSearchHit } from '../../../../shared/batch-search.ts';
import { getFieldValue } from '../../../../shared/record-fields.ts';
import type { ScreenLine } from '../../../../shared/screen-compare.ts';
import type { ComparisonLine } from '../../../components/comparison-table/ComparisonTable.tsx';
import type { FieldLabels } from '../use-field-labels.ts';

/** The records of an entity that a row hit, those that most rules found first. */
export function matchedRecordIds({ hitsByRecord = {} }: BatchSearchHit): string[] {
  return Object.entries(hitsByRecord)
    .sort(([a, rulesOfA], [b, rulesOfB]) => rulesOfB.length - rulesOfA.length || (a < b ? -1 : 1))
    .map(([id]) => id);
}

/** "CRM Nord · Ilona Marchessi"; the id for a record that is gone or has neither. */
export function recordLabel(record: object | undefined, id: string): string {
  if (!record) return id;
  const joined = (texts: string[], separator: string) => texts.filter(Boolean).join(separator);
  const text = (fieldId: string) => getFieldValue(record, fieldId).trim();
  return joined([text('source'), joined(['firstName', 'lastName', 'companyName'].map(text), ' ')], ' · ') || id;
}

/** Column and cell of the row beside field and value of the record. */
export function comparisonLines(lines: readonly ScreenLine[], labels: FieldLabels): ComparisonLine[] {
  return lines.map(({ kind, column, fieldId, query, record }) => ({
    key: JSON.stringify([kind, column, fieldId]),
    cells: [
      column === undefined ? undefined : { text: labels.ofColumn(column), title: column },
      query,
      { text: labels.ofField(fieldId) },
      record,
    ],
  }));
}
