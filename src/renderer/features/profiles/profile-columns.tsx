/*
 * Describes the table of profiles: its columns, the badges beside a name, the search fields that
 * have no column, and the words that a search may use for them. The pieces are tied together by
 * their ids, which the aliases at the end refer to. For the table, a column gives a plain string
 * through `getValue`, and where the display needs more, a separate `cell` or `identity`.
 */
import type { TFunction } from 'i18next';
import { Check, LoaderCircle } from 'lucide-react';
import { TAG_LABEL_KEY } from '../../components/instance-badges.ts';
import type { RichTableColumn, RowBadge } from '../../components/rich-table/column.ts';
import type { SearchField } from '../../components/rich-table/props.ts';
import { LIGHT_TONE } from '../../components/rich-table/row-tone.ts';
import './profile-columns.css';
import { SchemaName, schemaLabel } from '../../components/SchemaName.tsx';
import type { ProfileRow } from './profile-rows.ts';

interface Labels {
  t: TFunction;
  formatNumber: (count: number) => string;
}

export function buildProfileColumns({ t, formatNumber }: Labels): RichTableColumn<ProfileRow>[] {
  // Shared by the two count columns. The label is left out of the type, so each caller has to add
  // its own when it spreads the result.
  const count = (id: 'records' | 'entities'): Omit<RichTableColumn<ProfileRow>, 'label'> => ({
    id,
    kind: 'int',
    width: 108,
    display: 'number',
    // Only a missing count becomes an empty string; a count of 0 stays '0'.
    getValue: (row) => String(row[id] ?? ''),
    cell: (row) => {
      const total = row[id];
      // Compares with null and not for truthiness, so that 0 is shown as a number and not as a
      // dash.
      if (total !== null) return formatNumber(total);
      return (
        <span className="vr-no-count" title={row.countsUnknown ? t('profiles.page.unknownTitle') : undefined}>
          {row.countsUnknown ? t('profiles.page.unknown') : '—'}
        </span>
      );
    },
  });
  return [
    {
      id: 'name',
      label: t('profiles.page.colName'),
      kind: 'string',
      width: 420,
      display: 'identity',
      getValue: ({ name }) => name,
      // The profile's own tags come before the connection badge. A tag without an entry in
      // TAG_LABEL_KEY is itself handed to `t`, which by default returns a key that it can't find.
      identity: (row) => ({
        name: row.name,
        note: row.note,
        lead: { kind: 'dot', tone: LIGHT_TONE[row.tone], pulse: row.pulse },
        badges: [...row.tags.map((tag) => ({ label: t(TAG_LABEL_KEY[tag] ?? tag) })), ...connectionBadge(row, t)],
      }),
    },
    {
      id: 'schema',
      label: t('profiles.page.colSchema'),
      kind: 'enum',
      width: 132,
      // Gives the translated label, not the schema's id.
      getValue: ({ schema }) => schemaLabel(schema, t),
      cell: ({ schema }) => <SchemaName schema={schema} />,
    },
    { ...count('records'), label: t('profiles.page.colRecords') },
    { ...count('entities'), label: t('profiles.page.colEntities') },
    {
      id: 'endpoint',
      label: t('profiles.page.colEndpoint'),
      kind: 'string',
      width: 280,
      display: 'mono',
      getValue: ({ endpoint }) => endpoint,
    },
  ];
}

/**
 * Returns a list so that the caller can spread it, with an empty one for no badge. There is no
 * default case: under strict null checks, a new kind of badge fails to compile until it gets a
 * case here.
 */
function connectionBadge({ badge, connectionError }: ProfileRow, t: TFunction): RowBadge[] {
  switch (badge) {
    case 'active':
      return [{ label: t('profiles.page.active'), variant: 'success', icon: Check }];
    case 'connecting':
      return [{ label: t('external.badgeConnecting'), variant: 'secondary', icon: LoaderCircle, spin: true }];
    case 'failed':
      return [{ label: t('external.badgeFailed'), variant: 'destructive', title: connectionError }];
    case null:
      return [];
  }
}

/** What a profile can be found by without a column of its own. */
export function profileFields(t: TFunction): SearchField<ProfileRow>[] {
  return [
    {
      id: 'tags',
      label: t('profiles.page.filterFieldTags'),
      // The connection state is searchable as if it were a tag: tags 'a' and 'b' with the badge
      // 'active' give 'a b active', and no badge adds nothing.
      getValue: ({ tags, badge }) => [...tags, ...(badge ? [badge] : [])].join(' '),
      match: 'token',
    },
    { id: 'status', label: t('profiles.page.filterFieldStatus'), getValue: ({ status }) => status },
  ];
}

/**
 * Each value has to be the id of a column or of a field from `profileFields`. An id that is
 * renamed there must be renamed here too, as the type allows any string.
 */
export const PROFILE_FIELD_ALIASES: Readonly<Record<string, string>> = {
  name: 'name',
  profile: 'name',
  instance: 'name',
  schema: 'schema',
  usecase: 'schema',
  use_case: 'schema',
  records: 'records',
  record: 'records',
  entities: 'entities',
  entity: 'entities',
  endpoint: 'endpoint',
  url: 'endpoint',
  api: 'endpoint',
  tag: 'tags',
  tags: 'tags',
  kind: 'tags',
  type: 'tags',
  status: 'status',
  state: 'status',
  connection: 'status',
};
