/*
 * Lets the user settle which column feeds which field before an import or a search runs. The
 * mapping starts from an earlier choice, a suggestion or the automatic proposal, and each later
 * change, by hand or by template, passes through one function that also tells the parent. From it
 * follow the kinds by which columns are profiled, the notices about conflicts and whether the run
 * can be started. Search text and filter chips narrow only the sample rows and profiles on view,
 * never the mapping that is confirmed.
 */
import { type ReactNode, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ANY_FIELD, type FilterChip } from '../../../../../shared/column-profile.ts';
import { baseName } from '../../../../../shared/file-names.ts';
import type { FileProfile } from '../../../../../shared/file-profile.ts';
import type { ColumnMapping } from '../../../../../shared/ipc-contracts/common.ts';
import { type MappingMode, proposedMapping, RECORD_KEY } from '../../../../../shared/proposed-mapping.ts';
import type { SchemaConfig } from '../../../../../shared/use-cases.ts';
import { type MappingNotice, MappingTable } from '../../../../components/mapping-table/MappingTable.tsx';
import { fieldKind } from '../../../../components/rich-table/field-kind.ts';
import { Button } from '../../../../components/ui/Button.tsx';
import { useConnectionStorageKey } from '../../../../connection/active-connection.ts';
import { formatBytes } from '../../../../lib/format-bytes.ts';
import { useUsecaseText } from '../../../../lib/usecase-text.ts';
import { useFormatters } from '../../../../providers/LocaleProvider.tsx';
import { fileTitle } from '../../file-title.ts';
import { fieldOf, mappedFields, offeredFields, sharedFields } from './column-mapping.ts';
import { useCutOffImport } from './use-cut-off-import.ts';
import { useMappingTemplates } from './use-mapping-templates.ts';
import { useRoom } from './use-room.tsx';
import { useShownProfile } from './use-shown-profile.ts';

/**
 * The mapping is held inside the component. Both initialMapping and suggestedMapping are read for
 * its first state only, so a parent that changes them later doesn't change what is shown.
 */
export type MappingConfirmProps = {
  fileHeader: FileProfile;
  config: SchemaConfig;
  onConfirm: (mapping: ColumnMapping) => void;
  onBack: () => void;
  /** For an external instance: it has its own templates, and room for everything. */
  external?: boolean;
  /**
   * Taken as 'import' when left out. A search doesn't get the notices on room, on cut-off imports,
   * on shared fields and on the record key.
   */
  mode?: MappingMode;
  /** The user's own, from before. */
  initialMapping?: ColumnMapping | undefined;
  /** Goes before the automatic proposal. */
  suggestedMapping?: ColumnMapping | undefined;
  onMappingChange?: ((mapping: ColumnMapping) => void) | undefined;
  confirmDisabled?: boolean;
  footerSlot?: ReactNode;
  notices?: readonly MappingNotice[];
};

/** Which column of a file feeds which field: proposed, looked over, confirmed. */
export function MappingConfirm(props: MappingConfirmProps) {
  const { fileHeader: file, config, external = false, mode = 'import', initialMapping } = props;
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const storageKey = useConnectionStorageKey();
  // Kept apart from the current mapping, because it is needed again: to go back to the automatic
  // mapping, and to tell a record key that was proposed from one that the user chose.
  const proposal = useMemo(() => proposedMapping(file, config, mode), [file, config, mode]);
  // The user's earlier mapping wins over the suggestion, and that over the proposal. A new file on
  // the same mounted component would keep the old mapping, as the initial value is used once.
  const [mapping, setMapping] = useState(initialMapping ?? props.suggestedMapping ?? proposal);
  // Use this and not setMapping for any change. Otherwise the parent would miss it, and in the
  // import tab the choice would be lost on a remount.
  const changeMapping = (next: ColumnMapping) => {
    setMapping(next);
    props.onMappingChange?.(next);
  };
  // The text is what stands in the search field, the term is what rows are filtered by. The table
  // reports both together, and they may differ.
  const [query, setQuery] = useState({ text: '', term: '' });
  const [chips, setChips] = useState<FilterChip[]>([]);
  // The term is added as one more filter but is not put among the chips, so the table doesn't get
  // it as a chip of the user's.
  const shown = useShownProfile(file, {
    filters: query.term === '' ? chips : [...chips, searchChip(query.term)],
    kinds: kindsByColumn(file.columns, mapping, config),
  });
  const offered = offeredFields(config);
  // Templates belong to a schema, and for an external instance to the connection. A fitting one is
  // applied unasked only in a search, and not over a mapping that the user has already made.
  const templates = useMappingTemplates({
    schemaKey: external ? storageKey : config.id,
    columns: file.columns,
    offered,
    mapping,
    onMapping: changeMapping,
    appliesFitting: mode === 'search' && !initialMapping,
  });
  const room = useRoom(file, mode === 'import' && !external);
  const cutOffNotices = useCutOffImport(file, mode === 'import' && !external);
  const fields = useFieldOptions(offered, config);
  // Falls back to the bare id for a field that isn't among the options.
  const labelOf = (id: string) => fields.find((field) => field.id === id)?.label ?? id;
  const sharedNotices = sharedFields(mapping).map(([id, columns]) => ({
    key: id,
    tone: 'danger' as const,
    content: t('batch.mapping.sharedField', { columns: columns.join(', '), field: labelOf(id) }),
  }));
  // True where the user has made a column the record key against the proposal. A key that was
  // proposed gives no notice.
  const isOwnKey = (column: string) =>
    fieldOf(mapping, column) === RECORD_KEY && fieldOf(proposal, column) !== RECORD_KEY;
  const keyNotices = file.columns.some(isOwnKey)
    ? [{ key: 'recordKey', tone: 'danger' as const, content: t('batch.mapping.recordKey') }]
    : [];

  const mapped = mappedFields(mapping).length;
  const total = file.columns.length;
  const isFiltered = chips.length > 0 || query.text.trim() !== '';
  const plus = file.truncatedAt100k ? '+' : '';
  // Rows that match but aren't loaded yet: with 1200 in the profile and 200 shown, 1000 are left.
  // The plus is added when the file was truncated, as the count is then a lower bound.
  const unseen = `${formatNumber(shown.profile.totalRows - shown.rows.length)}${plus}`;
  return (
    <MappingTable
      tableType="batch-mapping"
      header={{
        title: t('batch.mapping.title', { name: fileTitle(file.filePath) }),
        description: [
          baseName(file.filePath),
          ...(file.sheet === undefined ? [] : [t('batch.mapping.sheet', { name: file.sheet })]),
          formatBytes(file.sizeBytes),
          t('batch.mapping.columns', { count: total, formatted: formatNumber(total) }),
          t('batch.mapping.rows', { count: file.totalRows, formatted: `${formatNumber(file.totalRows)}${plus}` }),
        ].join(' · '),
      }}
      columns={file.columns.flatMap((name) => {
        // A column without a profile is left out of the table. The check for an own property
        // matters for a column called 'constructor', which would otherwise find an inherited
        // member.
        const { profiles } = shown.profile;
        return Object.hasOwn(profiles, name) ? [{ name, profile: profiles[name]!, field: fieldOf(mapping, name) }] : [];
      })}
      fields={fields}
      onMap={(column, field) => changeMapping({ ...mapping, [column]: field })}
      onAutoMap={() => changeMapping(proposal)}
      templates={templates}
      rows={shown.rows}
      search={{ placeholder: t('batch.mapping.filterRows'), title: t('batch.mapping.filterTitle') }}
      query={query.text}
      onQueryChange={(text, term) => setQuery({ text, term })}
      chips={chips}
      onChipsChange={setChips}
      loadMore={{
        hasMore: shown.hasMore,
        loading: shown.isLoading,
        onLoadMore: shown.loadMore,
        label: t(`batch.mappingTable.${isFiltered ? 'moreRowsFiltered' : 'moreRows'}`, { n: unseen }),
      }}
      emptyText={t('batch.mappingTable.noRows')}
      noMatchText={t('batch.mappingTable.noRowsFiltered')}
      notices={[
        ...room.notices,
        ...cutOffNotices,
        // A search has a list of all that is to be known of its mapping.
        ...(mode === 'import' ? [...sharedNotices, ...keyNotices] : []),
        ...(props.notices ?? []),
      ]}
      actionRow={{
        summary:
          mode === 'import'
            ? t('batch.mapping.footerMapped', { mapped, total })
            : t('batchSearch.mapping.footerMapped', { mapped, total, carried: total - mapped }),
        options: props.footerSlot,
        controls: (
          <>
            <Button variant="ghost" size="sm" onClick={props.onBack}>
              {t('batch.mapping.back')}
            </Button>
            <Button
              size="sm"
              disabled={mapped === 0 || room.isFull || props.confirmDisabled}
              onClick={() => props.onConfirm(mapping)}
            >
              {t(mode === 'import' ? 'batch.mapping.runResolution' : 'batchSearch.mapping.run')}
            </Button>
          </>
        ),
      }}
    />
  );
}

/**
 * The fixed id will do because at most one such chip exists at a time, made anew from the current
 * term on each render.
 */
const searchChip = (term: string): FilterChip => ({
  id: '__q',
  field: ANY_FIELD,
  op: '=',
  values: [term],
  source: 'user',
});

/** A mapped column is looked at as what it will be. */
function kindsByColumn(columns: readonly string[], mapping: ColumnMapping, { fields }: SchemaConfig) {
  // Skipped columns get no entry, so their kind isn't set by a field.
  const mapped = columns.filter((column) => fieldOf(mapping, column) !== '');
  return Object.fromEntries(
    mapped.map((column) => {
      // The config doesn't know every field that can be mapped, such as the one for a whole name.
      // The lookup then gives undefined, and fieldKind has only the id to go by.
      const fieldId = fieldOf(mapping, column);
      return [
        column,
        fieldKind(
          fieldId,
          fields.find(({ id }) => id === fieldId),
        ),
      ];
    }),
  );
}

/**
 * Options for the field of a column. The first has the empty id, the same value that fieldOf gives
 * for a skipped column, so skipping needs no case of its own.
 */
function useFieldOptions(offered: readonly string[], config: SchemaConfig) {
  const { t } = useTranslation();
  const { fieldLabel } = useUsecaseText(config.id);
  return [
    { id: '', label: t('batch.mapping.skipOption') },
    ...offered.map((id) => {
      // offeredFields adds just the whole-name field to those of the config, so an id that isn't
      // found here can take that label.
      const field = config.fields.find((known) => known.id === id);
      return { id, label: field ? fieldLabel(field) : t('batchSearch.mapping.fullName') };
    }),
  ];
}
