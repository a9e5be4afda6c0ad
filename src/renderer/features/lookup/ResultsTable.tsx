/*
 * Shows what a search found as a table that can be filtered, sorted, compared and exported. The
 * search parameters are first reduced to searched values, and each entity is combined with these
 * into a row; the columns, the filter and the export all read such rows. Texts and formats come
 * from hooks, and the main derived values are memoized on the config and the data. The component
 * does no loading itself: more results, retries and selection go back to its parent through
 * callbacks.
 */
import { type ReactNode, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { FoundEntity } from '../../../shared/entity-engine.ts';
import { SEARCH_RESULTS_COLUMNS } from '../../../shared/entity-table-columns.ts';
import { searchResultsExportName } from '../../../shared/export-filenames.ts';
import type { SchemaConfig } from '../../../shared/use-cases.ts';
import { useGoldenColumns } from '../../components/rich-table/golden-columns.ts';
import type { TableCounts } from '../../components/rich-table/props.ts';
import { RichTable } from '../../components/rich-table/RichTable.tsx';
import { Panel } from '../../components/ui/Panel.tsx';
import { RetryButton } from '../../components/ui/RetryButton.tsx';
import { ViewState } from '../../components/ui/ViewState.tsx';
import { useUsecaseText } from '../../lib/usecase-text.ts';
import { useFormatters } from '../../providers/LocaleProvider.tsx';
import { type BasisEntry, searchStripBasis, sharedLabels } from './cells/attribute-basis.ts';
import {
  countContent,
  ENTITY_ROW_HEIGHT,
  entityContent,
  entityTableColumns,
  equalAttributesContent,
  fingerprintContent,
  scoreContent,
} from './cells/entity-columns.tsx';
import { ENTITY_ALIASES, ENTITY_SORT_KEYS, entitySearchFields } from './cells/entity-search.ts';
import { scoreTone } from './cells/score-tone.ts';
import { type ResultRow, resultRow, searchedValues } from './result-rows.ts';

/**
 * Later keys win, so these two would replace shared aliases of the same name.
 */
const ALIASES = { ...ENTITY_ALIASES, hits: 'matchingRecords', matching: 'matchingRecords' };

export interface ResultsTableProps {
  config: SchemaConfig;
  entities: readonly FoundEntity[];
  /** What was searched for, as one record; nothing for a search that isn't by fields. */
  queryParams?: object | null | undefined;
  /**
   * Of the whole search, and so often more than `entities` holds; the difference is what can still
   * be loaded.
   */
  totalCount: number;
  /**
   * Shows as loading only while there are no entities, so that a repeated search leaves the old
   * rows in place.
   */
  fetching: boolean;
  fetchingMore: boolean;
  hasMore: boolean;
  /** Stands above what was found before. */
  error: { message: string } | null;
  onRetry?: (() => void) | undefined;
  onLoadMore: () => void;
  onSelect: (entityId: string) => void;
  /**
   * Without it the table offers no comparison.
   */
  onCompare?: ((leftId: string, rightId: string, names: { leftName: string; rightName: string }) => void) | undefined;
  emptyText?: ReactNode;
}

/** The entities that a search found. */
export function ResultsTable(props: ResultsTableProps) {
  const { config, entities, queryParams, totalCount, error, onSelect, onCompare } = props;
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const { fieldLabel } = useUsecaseText(config.id);
  // The rows depend on this value, so a parent that passes a new `queryParams` object at each
  // render makes all rows be built again each time.
  const searched = useMemo(() => searchedValues(queryParams, config), [queryParams, config]);
  const rows = useMemo(
    () => entities.map((entity) => resultRow(entity, searched, config)),
    [entities, searched, config],
  );
  const basis = useMemo(() => searchStripBasis(config, fieldLabel), [config, fieldLabel]);
  const columns = useResultColumns(config, basis);
  const fields = useMemo(() => entitySearchFields<ResultRow>(config, (row) => row, t), [config, t]);
  const goldenColumns = useGoldenColumns({ schema: config, fieldLabel, goldenOf, sortable: true });
  const failure = error && <SearchFailure message={error.message} onRetry={props.onRetry} />;
  // A failed search with nothing to show takes the place of the table. With earlier entities it
  // stands above them, and they remain usable.
  if (failure && entities.length === 0) return failure;

  // With 120 found and 50 loaded, 70 remain. Never below 0, even if more entities are at hand than
  // the total says.
  const remaining = Math.max(totalCount - entities.length, 0);
  // Two totals meet here: `totalCount` is that of the search, while `total` from the table is
  // reported as the number of loaded rows. The latter is mentioned only under a filter.
  const summary = ({ shown, filtered, total }: TableCounts) => {
    // `count` stays a plain number, which i18next needs to choose the plural form; the others are
    // formatted for display.
    const counts = { count: totalCount, total: formatNumber(totalCount), shown: formatNumber(shown) };
    const text = t('lookup.results.showing', counts);
    return filtered ? `${text} · ${t('lookup.results.filteredFrom', { loaded: formatNumber(total) })}` : text;
  };
  return (
    <>
      {failure}
      <RichTable
        tableType="search-results"
        rows={rows}
        rowKey={({ id }) => id}
        rowHeight={ENTITY_ROW_HEIGHT}
        columns={columns}
        addableColumns={goldenColumns}
        search={{
          placeholder: t('lookup.results.filterPlaceholder'),
          title: t('lookup.results.filterInputTitle'),
          fields,
          aliases: ALIASES,
        }}
        defaultSort={{ column: 'shared', dir: 'desc' }}
        steering={{ key: 'search-results', sortKeys: ENTITY_SORT_KEYS }}
        rowClick={{ label: t('lookup.results.exploreEntity'), onClick: ({ id }) => onSelect(id) }}
        compare={
          onCompare && {
            hint: t('lookup.results.compareHint'),
            rowLabel: ({ name }) => name,
            // The table hands over whole rows; the parent gets their ids and also the names, so it
            // needn't look them up.
            onCompare: (left, right) => onCompare(left.id, right.id, { leftName: left.name, rightName: right.name }),
          }
        }
        scroll="box"
        boxHeight="fill"
        loading={props.fetching && entities.length === 0}
        loadMore={{
          hasMore: props.hasMore,
          loading: props.fetchingMore,
          onLoadMore: props.onLoadMore,
          label: t('lookup.results.loadMore', { count: remaining, formatted: formatNumber(remaining) }),
        }}
        emptyText={props.emptyText ?? t('lookup.results.noMatches')}
        noMatchText={t('lookup.results.noFilterMatch')}
        footer={{ summary, hints: [t('lookup.results.footerOpenHint')] }}
        csvExport={{ fileName: () => searchResultsExportName(), columns: csvColumns(basis) }}
      />
    </>
  );
}

/**
 * Without `onRetry` the message stands alone, with no button.
 */
function SearchFailure({ message, onRetry }: { message: string; onRetry: (() => void) | undefined }) {
  const { t } = useTranslation();
  return (
    <Panel padding="compact">
      <ViewState kind="error" action={onRetry && <RetryButton onClick={onRetry} />}>
        {t('lookup.results.searchFailed', { message })}
      </ViewState>
    </Panel>
  );
}

/**
 * Defined outside the component so that it is the same function at each render and can't by itself
 * cause columns to be built again.
 */
const goldenOf = ({ golden }: ResultRow) => golden;

function useResultColumns(config: SchemaConfig, basis: readonly BasisEntry[]) {
  const { t } = useTranslation();
  // Memoized because the column definitions hold new functions each time they are built; they
  // change with the basis, the config or the language.
  return useMemo(() => {
    // A missing score gives no tone at all. It is compared with `undefined` because 0 is a score
    // too and must get its tone.
    const contents = {
      entity: entityContent<ResultRow>(({ id, name, score }) => ({
        id,
        name,
        tone: score === undefined ? undefined : scoreTone(score),
      })),
      size: countContent<ResultRow>(({ size }) => size),
      score: scoreContent<ResultRow>(({ score }) => score),
      shared: equalAttributesContent<ResultRow>(basis, ({ shared }) => shared, 'lookup.results.sharedSummary'),
      fingerprint: fingerprintContent<ResultRow>((row) => row, config.id),
      matchingRecords: countContent<ResultRow>(({ hits }) => hits?.matched, 150),
    };
    return entityTableColumns(SEARCH_RESULTS_COLUMNS, contents, t);
  }, [basis, config, t]);
}

/**
 * The columns of the export, which are independent of those on screen. Their headers are fixed
 * words, not translated ones, so they are the same in every language.
 */
function csvColumns(basis: readonly BasisEntry[]) {
  const column = (header: string, getValue: (row: ResultRow) => string | number | undefined) => ({
    header,
    // `??` replaces only missing values: a count of 0 is written as `0`, a missing score as an
    // empty cell.
    getValue: (row: ResultRow) => String(getValue(row) ?? ''),
  });
  // Scores get four decimals, so 0.5 becomes `0.5000`. The shared attributes appear twice, as
  // their number and as labels taken from the same basis as the column on screen.
  return [
    column('id', ({ id }) => id),
    column('entity', ({ name }) => name),
    column('score', ({ score }) => score?.toFixed(4)),
    column('matchingRecords', ({ hits }) => hits?.matched),
    column('records', ({ size }) => size),
    column('sharedCount', ({ shared }) => shared.size),
    column('sharedAttributes', ({ shared }) => sharedLabels(basis, shared)),
  ];
}
