import { coerceBlock, coerceValue, DROP, setPathCopying, valueAt } from './external-query.ts';
import type { ExternalSchema } from './external-schema.ts';
import { givenText } from './given-text.ts';
import { isObject } from './is-object.ts';
import { DEFAULT_SOURCE, engineRecordId, ensureRecordId, normalizeTimestamp } from './vandrel-adapters.ts';

type Members = { readonly [member: string]: unknown };

/**
 * A row of a file as the instance takes it. What its type can't express goes as it is: the instance's refusal names it,
 * and nothing is lost in silence.
 */
export function toInstanceRecord(
  row: Members,
  fileSource: string | undefined,
  { input, ingest }: Pick<ExternalSchema, 'input' | 'ingest'>,
): Members {
  const { recordedAt, ...others } = row;
  const coerced = coerceBlock(others, input, (value, type) => {
    const typed = coerceValue(value, type);
    return typed === DROP ? value : typed;
  });
  const time = normalizeTimestamp(recordedAt);
  const record: { [member: string]: unknown } = {
    ...coerced,
    id: engineRecordId(ensureRecordId(row).id),
    // As with the local engine, an unreadable time doesn't cost the record.
    ...(time !== undefined && { recordedAt: time }),
  };

  for (const [ownId, name] of Object.entries(ingest.renames)) {
    if (!Object.hasOwn(record, ownId)) continue;
    record[name] ??= record[ownId];
    delete record[ownId];
  }
  const { sourceField } = ingest;
  if (sourceField) record[sourceField] = givenText(record[sourceField]) ?? givenText(fileSource) ?? DEFAULT_SOURCE;
  for (const { path, list } of ingest.required) {
    const parent = path.split('.').slice(0, -1);
    const isNeeded = parent.length === 0 || isObject(valueAt(record, parent.join('.')));
    if (isNeeded && valueAt(record, path) === undefined) setPathCopying(record, path, list ? [] : {});
  }
  return record;
}
