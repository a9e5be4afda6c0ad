import type { Record as EntityRecord } from '../../../../shared/record-fields.ts';

/** All that a record says, its id and nested values included, one value a line. */
function searchText(value: unknown): string {
  if (value === null || value === undefined) return '';
  if (typeof value !== 'object') return String(value).toLowerCase();
  return Object.values(value)
    .map(searchText)
    .filter((text) => text !== '')
    .join('\n');
}

/** Finds records by any of their values, in their order. Each is read once. */
export function recordSearch(records: readonly EntityRecord[]): (text: string) => readonly EntityRecord[] {
  let texts: readonly string[] | undefined;
  return (text) => {
    const wanted = text.trim().toLowerCase();
    if (wanted === '') return records;
    texts ??= records.map(searchText);
    return records.filter((_record, at) => texts![at]!.includes(wanted));
  };
}
