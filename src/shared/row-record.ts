import { FULL_NAME_FIELD, FULL_NAME_PARTS, type FullNameMode, splitFullName } from './full-name.ts';
import type { ColumnMapping } from './ipc-contracts/common.ts';
import { setNestedPath } from './record-fields.ts';

/** Makes a record, or the parameters of a search, of one row of a file. Blank cells leave no trace in it. */
export function mapRowToRecord(
  row: { readonly [column: string]: unknown },
  columnMapping: ColumnMapping,
  mode: FullNameMode = 'split',
): { [member: string]: unknown } {
  const record = {};
  for (const [column, target] of Object.entries(columnMapping)) {
    const cell = target && Object.hasOwn(row, column) ? String(row[column] ?? '').trim() : '';
    if (cell === '') continue;
    if (target !== FULL_NAME_FIELD) {
      setNestedPath(record, target, cell);
    } else if (mode === 'engine') {
      setNestedPath(record, 'lastName', cell);
    } else {
      const name = splitFullName(cell);
      for (const part of FULL_NAME_PARTS) if (name[part]) setNestedPath(record, part, name[part]);
    }
  }
  return record;
}
