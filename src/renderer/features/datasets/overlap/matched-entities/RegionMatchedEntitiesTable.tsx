/*
 * Holds what the user searches, sorts by and adds as columns, and turns it into one RowQuery. That
 * query goes to useMatchedRows together with the entities and the number of rows to show, and the
 * rows that come back are handed to MatchedEntitiesTable. Its callbacks change the state here,
 * which gives a new query and so closes the circle. Another title, term or sort starts again with
 * the first 25 rows.
 */
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { DatasetEntity } from '../../../../../shared/dataset-overlap.ts';
import { matchedEntitiesExportName } from '../../../../../shared/export-filenames.ts';
import type { SchemaConfig } from '../../../../../shared/use-cases.ts';
import type { SortDir } from '../../../../components/rich-table/column.ts';
import { useGoldenColumns } from '../../../../components/rich-table/golden-columns.ts';
import { useUsecaseText } from '../../../../lib/usecase-text.ts';
import { useCountText } from '../../../../providers/use-count-text.ts';
import type { RowQuery } from './find-rows.ts';
import { DEFAULT_SORT, MatchedEntitiesTable } from './MatchedEntitiesTable.tsx';
import {
  type DatasetLabel,
  entityComposition,
  goldenOf,
  type MatchedEntityRow,
  nameOf,
  tierOf,
} from './matched-entity-row.ts';
import { useMatchedRows } from './use-matched-rows.ts';

/** Rows that come at a time. */
const CHUNK = 25;
/** What agents call the orders by name and by incoherence. */
const SORT_KEYS = { name: 'entity', risk: 'fingerprint' };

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
  /**
   * Used in the description alone; the footer takes its total from the rows that the search
   * leaves.
   */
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
  const { fieldLabel } = useUsecaseText(config.id);
  const goldenColumns = useGoldenColumns<MatchedEntityRow>({ schema: config, fieldLabel, goldenOf, sortable: true });

  // The text is what the search box shows, the term what the rows are searched by. A change of the
  // text alone leaves the query as it is.
  const [search, setSearch] = useState({ text: '', term: '' });
  const [sort, setSort] = useState<{ column: string; dir: SortDir }>(DEFAULT_SORT);
  const [addedKeys, setAddedKeys] = useState<readonly string[]>([]);
  // Added columns follow the order of goldenColumns, not that in which they were added. If the
  // column sorted by is taken away again, findRows finds no order for it and falls back to size.
  const query = useMemo<RowQuery>(
    () => ({ term: search.term, ...sort, added: goldenColumns.filter(({ id }) => addedKeys.includes(id)) }),
    [search.term, sort, goldenColumns, addedKeys],
  );
  // Added columns are not part of this list, so adding one keeps the rows that were already
  // loaded. The sort is compared as an object, so choosing the same one again also starts over.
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

  // If a search leaves 40 of 300 entities, from is 300; if it leaves all of them, from is false
  // and the footer says nothing of a search. With 25 rows shown, 15 more are on offer, and loading
  // them just raises the shown count.
  return (
    <MatchedEntitiesTable
      tableType="datasets-matched-entities"
      rows={rows}
      addableColumns={goldenColumns}
      config={config}
      datasetLabels={datasetLabels}
      sortKeys={SORT_KEYS}
      remote={{
        query: search.text,
        onQueryChange: (next, term) => setSearch({ text: next, term }),
        sort,
        onSortChange: (column, dir) => setSort({ column, dir }),
        onAddedColumnsChange: setAddedKeys,
      }}
      searchTitle={text('filterInputTitle')}
      title={title}
      description={
        props.isLoading
          ? t('ui.richTable.loading')
          : countText(`exploration.charts.matchedTable.${isFiltered ? 'descriptionFiltered' : 'descriptionAll'}`, count)
      }
      onClearFilter={isFiltered ? props.onClearFilter : undefined}
      onOpen={props.onOpen}
      loading={props.isLoading || matched.isLoading}
      expectedRows={Math.min(props.recordCount, CHUNK)}
      refreshing={isRefreshing}
      more={{ count: total - rows.length, isLoading: false, onLoad: shown.more }}
      counts={{ total, from: total !== entities.length && entities.length }}
      emptyText={text(search.term ? 'noMatch' : isFiltered ? 'emptyFiltered' : 'emptyAll')}
      csvExport={{ fileName: () => matchedEntitiesExportName(), rows: readAll, columns: fileColumns(datasetLabels) }}
    />
  );
}

/** How many rows to show: a first part of them again whenever the list is another one. */
function useShownCount(list: readonly unknown[]) {
  const [state, setState] = useState({ count: CHUNK, list });
  const isSame = list.every((part, at) => part === state.list[at]);
  // Setting state while rendering makes React render again at once, and the count returned below
  // is already the first chunk in this pass. The parts of the list must keep their identity
  // between renders: an object made anew each time would never compare as the same and would loop.
  if (!isSame) setState({ count: CHUNK, list });
  return {
    count: isSame ? state.count : CHUNK,
    // Builds on the state before it, so two quick calls go from 25 to 75 and neither is lost.
    more: () => setState((before) => ({ ...before, count: before.count + CHUNK })),
  };
}

/**
 * The headers are fixed and not translated. A row without facts is written with its id as the name
 * and strong as its tier; the datasets appear as letters, such as "A C".
 */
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
