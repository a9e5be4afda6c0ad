/*
 * Feeds the table of matched entities from a list that is paged, sorted and searched elsewhere, so
 * that only the rows fetched so far are held here. The typed text, the direction and the selected
 * region go to useListedEntities, and the entities it returns become rows in useListedRows.
 * Totals, the offer of more rows, truncation and failures are all worked out from what the first
 * of these hooks returns.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import type { SortDir } from '../../../components/rich-table/column.ts';
import { useGoldenColumns } from '../../../components/rich-table/golden-columns.ts';
import { RetryButton } from '../../../components/ui/RetryButton.tsx';
import { useUsecaseText } from '../../../lib/usecase-text.ts';
import { useCountText } from '../../../providers/use-count-text.ts';
import { DEFAULT_SORT, MatchedEntitiesTable } from '../overlap/matched-entities/MatchedEntitiesTable.tsx';
import { type DatasetLabel, goldenOf, type MatchedEntityRow } from '../overlap/matched-entities/matched-entity-row.ts';
import type { SourceRegion } from './source-region.ts';
import { CHUNK, useListedEntities } from './use-listed-entities.ts';
import { useListedRows } from './use-listed-rows.ts';

/**
 * Kept outside the component, so that the table gets the same array at each render.
 */
const BY_SIZE = ['size'];
const NOT_SORTABLE: readonly string[] = [];

export interface ExternalDatasetsTableProps {
  instanceId: string;
  /** Names the list that is shown. */
  listKey: string;
  config: SchemaConfig;
  sourceLabels: ReadonlyMap<string, DatasetLabel>;
  /** Without it, all entities are shown. */
  selected: (SourceRegion & { title: string }) | undefined;
  onClearSelection: () => void;
  onOpen: (entityId: string) => void;
}

/** The entities of an instance, the largest first. Whoever scrolls on or searches gets more of them. */
export function ExternalDatasetsTable(props: ExternalDatasetsTableProps) {
  const { instanceId, listKey, config, selected } = props;
  const { t } = useTranslation();
  const countText = useCountText();
  const { fieldLabel } = useUsecaseText(config.id);
  const goldenColumns = useGoldenColumns<MatchedEntityRow>({ schema: config, fieldLabel, goldenOf, sortable: false });

  const [text, setText] = useState('');
  const [dir, setDir] = useState<SortDir>(DEFAULT_SORT.dir);
  const region = selected?.region;
  // Only the search is trimmed: the input keeps the text as it was typed, and spaces alone don't
  // filter.
  const list = useListedEntities({ instanceId, listKey, dir, region, term: text.trim() });
  const rows = useListedRows(list.entities, instanceId, config);

  // Where rare combinations were left out, a region holds more than its diagram counts.
  const total = selected ? Math.max(selected.count, list.regionTotal) : list.listTotal;
  const description = selected ? 'descriptionFiltered' : 'descriptionAll';
  const failure = t('external.datasets.error.unknown');
  // Takes the place of both the empty and the no-match text, so that a failed read doesn't pass
  // for an empty list. When nothing failed it is false and lets those texts through.
  const failed = list.hasFailed && (
    <>
      {failure}
      <RetryButton onClick={list.retry} />
    </>
  );
  // With a total of 60 and 25 rows held, 35 more are offered. If another page exists but the total
  // is unknown or too low, 1 is offered, since 0 is what the table gets when there is nothing
  // more. While a text filters, the count is that of the rows found, and the total moves to
  // "from".
  return (
    <MatchedEntitiesTable
      tableType="external-datasets-entities"
      rows={rows}
      addableColumns={goldenColumns}
      config={config}
      datasetLabels={props.sourceLabels}
      sortableColumns={selected ? NOT_SORTABLE : BY_SIZE}
      remote={{
        query: text,
        onQueryChange: setText,
        sort: selected ? DEFAULT_SORT : { column: 'size', dir },
        // A region is always read from its largest entity on, so sorting is ignored there. The
        // direction chosen before is kept, and holds again once the selection is cleared.
        onSortChange: (column, next) => {
          if (column === 'size' && !selected) setDir(next);
        },
      }}
      searchTitle={t('external.datasets.entities.filterInputTitle')}
      title={selected ? selected.title : t('exploration.charts.overlap.allEntities')}
      description={
        total === undefined
          ? t('ui.richTable.loading')
          : countText(`exploration.charts.matchedTable.${description}`, total)
      }
      onClearFilter={selected && props.onClearSelection}
      onOpen={props.onOpen}
      loading={list.isLoading}
      expectedRows={Math.min(total ?? CHUNK, CHUNK)}
      refreshing={list.isTyping}
      more={{
        count: list.hasMore ? Math.max((total ?? 0) - rows.length, 1) : 0,
        isLoading: list.isLoadingMore,
        onLoad: list.loadMore,
        failure: list.hasFailedToLoadMore && `${failure} ${t('ui.tryAgain')}`,
      }}
      counts={{
        total: list.isFiltered ? rows.length : (total ?? rows.length),
        from: list.isFiltered && total,
        note: list.isTruncated && countText('external.datasets.entities.filterTruncated', rows.length),
      }}
      emptyText={
        failed || t(selected ? 'exploration.charts.matchedTable.emptyFiltered' : 'external.datasets.entities.empty')
      }
      noMatchText={failed || undefined}
    />
  );
}
