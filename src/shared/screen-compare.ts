import { FULL_NAME_FIELD, FULL_NAME_PARTS } from './full-name.ts';
import type { ColumnMapping } from './ipc-contracts/common.ts';
import { getFieldValue, getPreferredFieldValue } from './record-fields.ts';
import type { SchemaConfig } from './use-cases.ts';
import {
  type ComparedValue,
  compareValues,
  phoneNumbersLike,
  sharedTokens,
  splitValues,
  tokenSet,
} from './value-compare.ts';

/** A screened row of a file: column name to cell. */
export type ScreenedRow = { readonly [column: string]: string };

export interface ScreenLine {
  /** "rule": a fired rule compared the field; "equal": the column has something in common with it. */
  kind: 'rule' | 'equal';
  /** Absent when no column feeds the field. */
  column?: string;
  fieldId: string;
  ruleId?: string;
  query: ComparedValue[];
  record: ComparedValue[];
  hit: boolean;
}

export interface ScreenComparison {
  /** The fired rules that have a line, in firing order. */
  rules: string[];
  lines: ScreenLine[];
}

/** The column of the row that feeds a record's field: by the mapping, else the one that shares most of its words. */
export function columnFor(
  fieldId: string,
  input: ScreenedRow,
  columnMapping: ColumnMapping,
  recordValues: readonly string[],
): string | undefined {
  const isNamePart = FULL_NAME_PARTS.some((part) => part === fieldId);
  const mapped = Object.entries(columnMapping).find(
    ([, target]) => target === fieldId || (isNamePart && target === FULL_NAME_FIELD),
  );
  if (mapped) return mapped[0];

  let best: string | undefined;
  let mostShared = 0;
  for (const column of Object.keys(input)) {
    const shared = sharedTokens(cellValues(input, column), recordValues).size;
    if (shared > mostShared) [best, mostShared] = [column, shared];
  }
  return best;
}

/** Lines up a screened row with one record of an entity that it hit: why it did, then what else they share. */
export function buildScreenComparison({
  input,
  columnMapping,
  record,
  config,
  rulesFired,
  ruleFields,
}: {
  input: ScreenedRow;
  columnMapping: ColumnMapping;
  record: object;
  config: SchemaConfig;
  rulesFired: readonly string[];
  /** The fields that each rule reads. */
  ruleFields: { readonly [ruleId: string]: readonly string[] };
}): ScreenComparison {
  const recordValues = (fieldId: string) => splitValues(getFieldValue(record, fieldId));
  const lineOf = (column: string | undefined, fieldId: string, query: string[]) => {
    const values = recordValues(fieldId);
    const sameNumbers = phoneNumbersLike(getPreferredFieldValue(record, config, fieldId), query);
    const { a, b, hit } = compareValues(query, values, sameNumbers.length > 0 ? [...sameNumbers, ...values] : []);
    return { ...(column !== undefined && { column }), fieldId, query: a, record: b, hit };
  };
  const lines: ScreenLine[] = [];
  const usedFields = new Set<string>();
  const usedColumns = new Set<string>();

  for (const ruleId of rulesFired) {
    for (const fieldId of Object.hasOwn(ruleFields, ruleId) ? ruleFields[ruleId]! : []) {
      if (usedFields.has(fieldId)) continue;
      const values = recordValues(fieldId);
      const column = columnFor(fieldId, input, columnMapping, values);
      const query = column === undefined ? [] : cellValues(input, column);
      if (query.length + values.length === 0) continue;
      usedFields.add(fieldId);
      if (column !== undefined) usedColumns.add(column);
      lines.push({ kind: 'rule', ruleId, ...lineOf(column, fieldId, query) });
    }
  }
  const rules = [...new Set(lines.map((line) => line.ruleId!))];

  for (const column of Object.keys(input)) {
    const query = cellValues(input, column);
    if (usedColumns.has(column) || query.length === 0) continue;
    const mappedField = Object.hasOwn(columnMapping, column) ? columnMapping[column] : undefined;
    if (mappedField && !usedFields.has(mappedField)) {
      lines.push({ kind: 'equal', ...lineOf(column, mappedField, query) });
    }
    for (const { id } of config.fields) {
      if (id === mappedField) continue;
      const line = lineOf(column, id, query);
      if (line.hit && isSubstantial(line)) lines.push({ kind: 'equal', ...line });
    }
  }
  return { rules, lines };
}

function cellValues(input: ScreenedRow, column: string): string[] {
  return Object.hasOwn(input, column) ? splitValues(input[column]!) : [];
}

/** Two letters count only as whole values: "se" is the country "SE", and not the end of an e-mail address. */
function isSubstantial({ query, record }: Pick<ScreenLine, 'query' | 'record'>): boolean {
  const isWholeValue = (side: ComparedValue[], token: string) =>
    side.some(({ text, matched }) => matched.includes(token) && tokenSet([text]).size === 1);
  return query
    .flatMap((value) => value.matched)
    .some((token) => token.length > 2 || (isWholeValue(query, token) && isWholeValue(record, token)));
}
