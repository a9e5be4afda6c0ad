import type { NavigationParams, NavPage } from '../../shared/page-commands.ts';
import { buildRecordColumns, type RecordColumnLabels } from '../../shared/record-columns.ts';
import { BASE_FIELD_ALIASES, BATCH_FIELD_ALIASES, ENTITY_FIELD_ALIASES } from '../../shared/record-filter-names.ts';
import type { SchemaConfig } from '../../shared/use-cases.ts';
import { fieldLabel, t } from '../i18n.ts';
import { getActiveConnection } from '../services/connection.ts';

const ALIASES: { readonly [Page in NavPage]?: Readonly<Record<string, string>> } = {
  batch: BATCH_FIELD_ALIASES,
  entity: ENTITY_FIELD_ALIASES,
  compare: BASE_FIELD_ALIASES,
};

/** What has no such name before its sign is a text that records may hold, such as an address with parameters. */
const FIELD_FILTER = /^\s*([\p{L}_][\p{L}\d_. ]*?)\s*((?:!=|[<>]=?|=).*)$/su;

/**
 * With the columns' ids for their names. Tables know the labels of the user's language only, and look for the text of
 * what they don't know: no record would be left.
 */
export function withFilteredColumns(params: NavigationParams): NavigationParams {
  const { page, recordFilter } = params;
  const connection = getActiveConnection();
  const aliases = ALIASES[page];
  if (!recordFilter || !aliases || connection.kind === 'none' || !connection.config) return params;
  const names = columnNames(connection.config, aliases);
  const named = recordFilter.map((filter) => {
    const [, name, rest] = FIELD_FILTER.exec(filter) ?? [];
    if (name === undefined) return filter;
    const id = names.get(name.toLowerCase());
    if (id !== undefined) return id + rest;
    const options = page === 'compare' ? 'entity' : page; // its table has the same columns
    throw new Error(
      `recordFilter doesn't know ${name}. vandrel_amblet_get_page_options, page ${options}, lists the recordColumns that it takes.`,
    );
  });
  return { ...params, recordFilter: named };
}

/** By names in lower case; later ones win, as in the tables. */
function columnNames(config: SchemaConfig, aliases: Readonly<Record<string, string>>): Map<string, string> {
  const inUsersLanguage: RecordColumnLabels = {
    recordId: t('recordColumns.recordId'),
    source: t('recordColumns.source'),
    normalizedSuffix: t('recordColumns.normalizedSuffix'),
    field: (field) => fieldLabel(field, config.id),
  };
  const columns = [undefined, inUsersLanguage].flatMap((labels) =>
    buildRecordColumns(config, labels, { includeNormalized: true }),
  );
  const lastParts = config.fields.map(({ id }) => id.split('.').at(-1)!);
  const isOnlyOne = (part: string) => lastParts.indexOf(part) === lastParts.lastIndexOf(part);
  const names = [
    ...config.fields.flatMap(({ id }, index) => (isOnlyOne(lastParts[index]!) ? [[lastParts[index], id]] : [])),
    ...columns.map(({ id, label }) => [label, id]),
    ...columns.map(({ id }) => [id, id]),
    ...Object.values(aliases).map((id) => [id, id]),
    ...Object.entries(aliases),
  ] as [string, string][];
  return new Map(names.map(([name, id]) => [name.toLowerCase(), id]));
}
