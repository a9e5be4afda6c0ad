import { useMemo } from 'react';
import type { MatchMode } from '../../../shared/column-profile.ts';
import type { RichTableColumn } from './column.ts';
import type { SearchField, SearchSetup } from './props.ts';

/** What the filters of a table read from its columns and its search. */
export interface SearchNames<Row> {
  fields: readonly SearchField<Row>[];
  /** Names in lower case that the search box takes, and the fields that they mean. */
  aliases: ReadonlyMap<string, string>;
  /** Of the fields without a column. */
  fieldMatch: ReadonlyMap<string, MatchMode>;
  notSearched: ReadonlySet<string>;
  chipLabel: (field: string) => string;
  chipValueLabel: (field: string, value: string) => string;
}

type NamedColumn = Pick<RichTableColumn<never>, 'id' | 'label' | 'valueLabel'>;

export function useSearchSetup<Row>(columns: readonly NamedColumn[], search: SearchSetup<Row>): SearchNames<Row> {
  const { fields, aliases } = search;
  return useMemo(() => searchNames(columns, { fields, aliases }), [columns, fields, aliases]);
}

export function searchNames<Row>(
  columns: readonly NamedColumn[],
  { fields = [], aliases = {} }: Pick<SearchSetup<Row>, 'fields' | 'aliases'>,
): SearchNames<Row> {
  // A later name wins: what the caller says over ids, ids over labels.
  const names = [
    ...fields.map(({ label, id }) => [label, id] as const),
    ...columns.map(({ label, id }) => [label, id] as const),
    ...columns.map(({ id }) => [id, id] as const),
    ...fields.map(({ id }) => [id, id] as const),
    ...Object.entries(aliases),
  ];
  const named = new Map([...fields, ...columns].map((field) => [field.id, field]));
  return {
    fields,
    aliases: new Map(names.map(([name, id]) => [name.toLowerCase(), id])),
    fieldMatch: new Map(fields.flatMap(({ id, match }) => (match ? [[id, match] as const] : []))),
    notSearched: new Set(fields.filter(({ inFreeText }) => inFreeText === false).map(({ id }) => id)),
    chipLabel: (field) => named.get(field)?.label ?? field,
    chipValueLabel: (field, value) => named.get(field)?.valueLabel?.(value) ?? value,
  };
}
