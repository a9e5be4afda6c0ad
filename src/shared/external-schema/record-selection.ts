import type { FieldDef } from '../use-cases.ts';
import { isGraphqlName, NORMALIZED_FIELD } from './introspected-type.ts';

/**
 * The GraphQL selection of dotted ids: `id address { city }`. `aliases` gives the instance's own names of top-level
 * ids. An id that is no GraphQL name is left out: it comes from outside and would change what the query does.
 */
export function selectionFrom(ids: readonly string[], aliases: ReadonlyMap<string, string> = new Map()): string {
  const values: string[] = [];
  const blocks = new Map<string, string[]>();
  for (const id of ids) {
    const [name = '', ...inner] = id.split('.');
    const ownName = aliases.get(id) ?? name;
    if (![name, ownName, ...inner].every(isGraphqlName)) continue;
    if (inner.length === 0) values.push(ownName === name ? name : `${name}: ${ownName}`);
    else blocks.set(name, [...(blocks.get(name) ?? []), inner.join('.')]);
  }
  const nested = [...blocks].map(([name, inner]) => `${name} { ${selectionFrom(inner)} }`);
  return [...values, ...nested].join(' ');
}

/** Asks an instance for a record with all its fields, and for the cleaned copies of those that have one. */
export function buildRecordSelection(fields: readonly FieldDef[]): string {
  const aliases = new Map(fields.flatMap(({ id, queryField }) => (queryField ? [[id, queryField]] : [])));
  const idsOf = (some: readonly FieldDef[]) => some.map(({ id }) => id);
  const copies = selectionFrom(idsOf(fields.filter(({ normalized }) => normalized)), aliases);
  const selection = selectionFrom(idsOf(fields), aliases);
  return copies === '' ? selection : `${selection} ${NORMALIZED_FIELD} { ${copies} }`;
}
