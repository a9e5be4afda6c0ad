import { X } from 'lucide-react';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { DatasetEntity } from '../../../../../shared/dataset-overlap.ts';
import { DATASETS_MATCHED_COLUMNS } from '../../../../../shared/entity-table-columns.ts';
import { matchedEntitiesExportName } from '../../../../../shared/export-filenames.ts';
import type { SchemaConfig } from '../../../../../shared/use-cases.ts';
import type { SortDir } from '../../../../components/rich-table/column.ts';
import { useGoldenColumns } from '../../../../components/rich-table/golden-columns.ts';
import { RichTable } from '../../../../components/rich-table/RichTable.tsx';
import { useUsecaseText } from '../../../../lib/usecase-text.ts';
import { useFormatters } from '../../../../providers/LocaleProvider.tsx';
import { useCountText } from '../../../../providers/use-count-text.ts';
import { TIER_TONE } from '../../../lookup/cells/coherence.ts';
import {
  coherenceContent,
  compositionContent,
  countContent,
  ENTITY_ROW_HEIGHT,
  entityContent,
  entityTableColumns,
  fingerprintContent,
} from '../../../lookup/cells/entity-columns.tsx';
import type { RowQuery } from './find-rows.ts';
import {
  type DatasetLabel,
  entityComposition,
  type MatchedEntityRow,
  nameOf,
  riskScore,
  tierOf,
} from './matched-entity-row.ts';
import { useMatchedRows } from './use-matched-rows.ts';

/** Rows that come at a time. */
const CHUNK = 25;
/** What agents call the orders by name and by incoherence. */
const SORT_KEYS = { name: 'entity', risk: 'fingerprint' };
const DEFAULT_SORT = { column: 'size', dir: 'desc' } as const;

export interface RegionMatchedEntitiesTableProps {
  profileId: string;
  /** Another one when the entities' records may have changed. */
  reloadKey: number;
  /** Nobody knows the entities yet. */
  isLoading: boolean;
  /** At least as many as there are entities. */
  recordCount: number;
  config: SchemaConfig;
  /** What is selected in the diagram; all entities when `isFiltered` is off. */
  title: string;
  count: number;
  entities: readonly DatasetEntity[];
  datasetLabels: ReadonlyMap<string, DatasetLabel>;
  isFiltered: boolean;
  onClearFilter: () => void;
  onOpen: (entityId: string) => void;
}

/** The entities of what is selected in an overlap diagram. */
export function RegionMatchedEntitiesTable(props: RegionMatchedEntitiesTableProps) {
  const { profileId, reloadKey, config, title, count, entities, datasetLabels, isFiltered } = props;
  const { t } = useTranslation();
  const text = (key: string) => t(`exploration.charts.matchedTable.${key}`);
  const countText = useCountText();
  const { formatNumber } = useFormatters();
  const { fieldLabel } = useUsecaseText(config.id);
  const columns = useEntityColumns(config, datasetLabels);
  const goldenColumns = useGoldenColumns<MatchedEntityRow>({ schema: config, fieldLabel, goldenOf, sortable: true });

  const [search, setSearch] = useState({ text: '', term: '' });
  const [sort, setSort] = useState<{ column: string; dir: SortDir }>(DEFAULT_SORT);
  const [addedKeys, setAddedKeys] = useState<readonly string[]>([]);
  const query = useMemo<RowQuery>(
    () => ({ term: search.term, ...sort, added: goldenColumns.filter(({ id }) => addedKeys.includes(id)) }),
    [search.term, sort, goldenColumns, addedKeys],
  );
  const shown = useShownCount([title, search.term, sort]);
  const { rows, total, isRefreshing, readAll, ...matched } = useMatchedRows({
    profileId,
    config,
    entities,
    listKey: title,
    version: reloadKey,
    query,
    count: shown.count,
  });

  return (
    <RichTable
      tableType="datasets-matched-entities"
      rows={rows}
      rowKey={({ entity }) => entity.id}
      columns={columns}
      addableColumns={goldenColumns}
      rowHeight={ENTITY_ROW_HEIGHT}
      header={{
        title,
        description: props.isLoading
          ? t('ui.richTable.loading')
          : countText(
              `exploration.charts.matchedTable.${isFiltered ? 'descriptionFiltered' : 'descriptionAll'}`,
              count,
            ),
        ...(isFiltered && {
          action: {
            kind: 'default',
            buttons: [{ label: text('clearFilter'), title: text('showAll'), icon: X, onClick: props.onClearFilter }],
          },
        }),
      }}
      search={{ placeholder: text('filterPlaceholder'), title: text('filterInputTitle') }}
      defaultSort={DEFAULT_SORT}
      remote={{
        query: search.text,
        onQueryChange: (next, term) => setSearch({ text: next, term }),
        sort,
        onSortChange: (column, dir) => setSort({ column, dir }),
        onAddedColumnsChange: setAddedKeys,
      }}
      steering={{ key: 'datasets-matched-entities', sortKeys: SORT_KEYS }}
      isRowDimmed={({ facts }) => !facts}
      rowClick={{ label: text('exploreEntity'), onClick: ({ entity }) => props.onOpen(entity.id) }}
      scroll="box"
      loading={props.isLoading || matched.isLoading}
      expectedRows={Math.min(props.recordCount, CHUNK)}
      refreshing={isRefreshing}
      loadMore={{
        hasMore: total > rows.length,
        loading: false,
        onLoadMore: shown.more,
        label: countText('exploration.charts.matchedTable.loadMore', total - rows.length),
      }}
      emptyText={text(search.term ? 'noMatch' : isFiltered ? 'emptyFiltered' : 'emptyAll')}
      noMatchText={text('noMatch')}
      footer={{
        summary: () =>
          [
            text('showing'),
            formatNumber(rows.length),
            text('of'),
            formatNumber(total),
            t('exploration.charts.matchedTable.matchedEntities', { count: total }),
            ...(total === entities.length ? [] : ['·', text('filteredFrom'), formatNumber(entities.length)]),
          ].join(' '),
        hints: [text('footerOpenHint')],
      }}
      csvExport={{ fileName: () => matchedEntitiesExportName(), rows: readAll, columns: fileColumns(datasetLabels) }}
    />
  );
}

const goldenOf = ({ facts }: MatchedEntityRow) => facts?.golden;

/** How many rows to show: a first part of them again whenever the list is another one. */
function useShownCount(list: readonly unknown[]) {
  const [state, setState] = useState({ count: CHUNK, list });
  const isSame = list.every((part, at) => part === state.list[at]);
  if (!isSame) setState({ count: CHUNK, list });
  return {
    count: isSame ? state.count : CHUNK,
    more: () => setState((before) => ({ ...before, count: before.count + CHUNK })),
  };
}

function useEntityColumns(config: SchemaConfig, labels: ReadonlyMap<string, DatasetLabel>) {
  const { t } = useTranslation();
  return useMemo(() => {
    const contents = {
      entity: entityContent<MatchedEntityRow>((row) => ({
        id: row.entity.id,
        name: nameOf(row),
        tone: row.facts && TIER_TONE[row.facts.tier],
      })),
      size: countContent<MatchedEntityRow>(({ entity }) => entity.recordCount),
      coherence: coherenceContent<MatchedEntityRow>(({ facts }) => facts?.tier),
      fingerprint: {
        ...fingerprintContent<MatchedEntityRow>(({ facts }) => facts, config.id),
        kind: 'int' as const,
        sortable: true,
        getValue: (row: MatchedEntityRow) => String(riskScore(row)),
      },
      composition: compositionContent<MatchedEntityRow>(({ entity }) => entityComposition(entity, labels)),
    };
    return entityTableColumns(DATASETS_MATCHED_COLUMNS, contents, t);
  }, [config, labels, t]);
}

function fileColumns(labels: ReadonlyMap<string, DatasetLabel>) {
  const column = (header: string, getValue: (row: MatchedEntityRow) => string) => ({ header, getValue });
  return [
    column('id', ({ entity }) => entity.id),
    column('entity', nameOf),
    column('coherence', tierOf),
    column('records', ({ entity }) => String(entity.recordCount)),
    column('datasets', ({ entity }) =>
      entityComposition(entity, labels)
        .map(({ letter }) => letter)
        .join(' '),
    ),
  ];
}
