/*
 * Lays out matched entities in a RichTable and keeps no state of its own: rows, search, sort and
 * paging come in through props, and what the user does goes back out through callbacks. The
 * columns come from useEntityColumns, whose contents also cope with rows whose facts are still
 * missing. The totals for the footer and for loading more are passed apart from the rows, since
 * the rows may be just the part shown so far.
 */
import { X } from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { DATASETS_MATCHED_COLUMNS } from '../../../../../shared/entity-table-columns.ts';
import type { SchemaConfig } from '../../../../../shared/use-cases.ts';
import type { RemoteTable, RichTableProps } from '../../../../components/rich-table/props.ts';
import { RichTable } from '../../../../components/rich-table/RichTable.tsx';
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
import {
  type DatasetLabel,
  entityComposition,
  type MatchedEntityRow,
  nameOf,
  riskScore,
} from './matched-entity-row.ts';

type TableProps = RichTableProps<MatchedEntityRow>;

export interface MatchedEntitiesTableProps
  extends Pick<TableProps, 'rows' | 'addableColumns' | 'loading' | 'expectedRows' | 'refreshing' | 'csvExport'> {
  /** Also the name under which agents steer it. */
  tableType: 'datasets-matched-entities' | 'external-datasets-entities';
  config: SchemaConfig;
  /**
   * Keyed by batch id. A dataset without an entry is left out of the composition cell, and a new
   * Map makes the columns be built again.
   */
  datasetLabels: ReadonlyMap<string, DatasetLabel>;
  /** Left out, it can be sorted by whatever the columns allow. */
  sortableColumns?: readonly string[];
  /**
   * From the names that agents use for an order to column ids, such as risk to fingerprint.
   */
  sortKeys?: Readonly<Record<string, string>>;
  remote: RemoteTable;
  searchTitle: string;
  title: string;
  description: string;
  /** Of what is selected in a diagram; without it, all entities are shown. */
  onClearFilter?: (() => void) | undefined;
  onOpen: (entityId: string) => void;
  /** Those that aren't shown yet. */
  more: { count: number; isLoading: boolean; onLoad: () => void; failure?: string | false };
  counts: {
    /** All that the search leaves. */
    total: number;
    /** All that it looks at; nothing without a search. */
    from?: number | false | undefined;
    /**
     * Closes the footer behind a dot of its own; false or an empty text leaves out both.
     */
    note?: string | false;
  };
  emptyText: TableProps['emptyText'];
  noMatchText?: TableProps['noMatchText'];
}

/**
 * The region table starts its own sort state from this too, so both agree on the first order. The
 * column must be an id that the table knows.
 */
export const DEFAULT_SORT = { column: 'size', dir: 'desc' } as const;

/** The entities of what is selected in an overlap diagram, whoever finds them. */
export function MatchedEntitiesTable(props: MatchedEntitiesTableProps) {
  const { tableType, rows, config, datasetLabels, sortableColumns, sortKeys, more, counts, onClearFilter } = props;
  const { t } = useTranslation();
  const text = (key: string) => t(`exploration.charts.matchedTable.${key}`);
  const countText = useCountText();
  const { formatNumber } = useFormatters();
  const columns = useEntityColumns(config, datasetLabels, sortableColumns);
  // The default covers a missing value, so that undefined and false both mean that there is
  // nothing to compare the total with.
  const { total, from = false, note } = counts;
  // A row is dimmed while its facts are missing, unless reading them has failed. A failure text
  // takes the place of the count on the control that loads more, which is offered only while
  // more.count is above 0.
  return (
    <RichTable
      tableType={tableType}
      rows={rows}
      rowKey={({ entity }) => entity.id}
      columns={columns}
      addableColumns={props.addableColumns}
      rowHeight={ENTITY_ROW_HEIGHT}
      header={{
        title: props.title,
        description: props.description,
        ...(onClearFilter && {
          action: {
            kind: 'default',
            buttons: [{ label: text('clearFilter'), title: text('showAll'), icon: X, onClick: onClearFilter }],
          },
        }),
      }}
      search={{ placeholder: text('filterPlaceholder'), title: props.searchTitle }}
      defaultSort={DEFAULT_SORT}
      remote={props.remote}
      steering={{ key: tableType, sortKeys }}
      isRowDimmed={({ facts, isUnreadable }) => !facts && !isUnreadable}
      rowClick={{ label: text('exploreEntity'), onClick: ({ entity }) => props.onOpen(entity.id) }}
      scroll="box"
      boxHeight="fill"
      loading={props.loading}
      expectedRows={props.expectedRows}
      refreshing={props.refreshing}
      loadMore={{
        hasMore: more.count > 0,
        loading: more.isLoading,
        onLoadMore: more.onLoad,
        label: more.failure || countText('exploration.charts.matchedTable.loadMore', more.count),
      }}
      emptyText={props.emptyText}
      noMatchText={props.noMatchText ?? text('noMatch')}
      footer={{
        // With 25 rows shown, a total of 40 and a search over 300, the numbers read 25, 40 and
        // 300. The last part is tested against false and not for truth, so a from of 0 would still
        // be written.
        summary: () =>
          [
            text('showing'),
            formatNumber(rows.length),
            text('of'),
            formatNumber(total),
            t('exploration.charts.matchedTable.matchedEntities', { count: total }),
            ...(from === false ? [] : ['·', text('filteredFrom'), formatNumber(from)]),
            ...(note ? ['·', note] : []),
          ].join(' '),
        hints: [text('footerOpenHint')],
      }}
      csvExport={props.csvExport}
    />
  );
}

function useEntityColumns(
  config: SchemaConfig,
  labels: ReadonlyMap<string, DatasetLabel>,
  sortable: readonly string[] | undefined,
) {
  const { t } = useTranslation();
  // Callers should pass labels and sortable columns that stay the same object between renders; a
  // fresh array or Map each time would build all columns again.
  return useMemo(() => {
    // The name falls back to the id, but tone and tier stay undefined for a row without facts.
    // Such a row sorts as strong through tierOf, yet its cells are not given that tier.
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
        // Turns the rank around, so that the least coherent tier gets the highest number. It
        // stands behind the spread to replace whatever fingerprintContent brings. Ties within a
        // tier are not settled here but by messiness in find-rows.ts.
        getValue: (row: MatchedEntityRow) => String(riskScore(row)),
      },
      composition: compositionContent<MatchedEntityRow>(({ entity }) => entityComposition(entity, labels)),
    };
    const columns = entityTableColumns(DATASETS_MATCHED_COLUMNS, contents, t);
    // A given list decides alone: it can switch sorting on as well as off, and an empty list
    // switches it off for every column.
    return sortable ? columns.map((column) => ({ ...column, sortable: sortable.includes(column.id) })) : columns;
  }, [config, labels, sortable, t]);
}
