import { isObject } from '../../shared/is-object.ts';
import type { SchemaConfig } from '../../shared/use-cases.ts';

/** The ids of the fields that an agent gave a value, flat or nested. */
export function namedFields(fields: object, prefix = ''): string[] {
  return Object.entries(fields).flatMap(([name, value]) => {
    const id = prefix + name;
    if (isObject(value)) return namedFields(value, `${id}.`);
    return String(value ?? '').trim() === '' ? [] : [id];
  });
}

/** For a search of a local profile, whose engine finds nobody by nothing, and knows its fields by other names. */
export function requireSearchFields(params: object, { fields }: Pick<SchemaConfig, 'fields'>): void {
  const named = namedFields(params);
  const unknown = named.filter((name) => !fields.some(({ id }) => id === name));
  if (unknown.length > 0) {
    throw new Error(
      `The profile has no field ${unknown.join(', ')}. vandrel_amblet_get_schema lists those that it has.`,
    );
  }
  if (named.length === 0) throw new Error('Nothing was searched: name at least one field and its value.');
}
