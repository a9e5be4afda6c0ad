/*
 * Shows an entity's records in a RichTable and connects its filter with the diagrams. Filters come
 * in through the table's handle, from diagram events, from linkedTo and from the button in each id
 * cell. The table reports what is left to useFilterReports, which derives the anchors from the
 * chips and passes the remaining records and edges to the caller. The anchors return to the cells
 * through a context and to the rows as marks.
 */
import { type RefObject, useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { linkedRecordsExportName } from '../../../../shared/export-filenames.ts';
import { exportHeaderFor } from '../../../../shared/record-columns.ts';
import type { Entity, Record } from '../../../../shared/record-fields.ts';
import { ENTITY_FIELD_ALIASES, LINKED } from '../../../../shared/record-filter-names.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import type {
  FilterReport,
  RichTableProps,
  TableCounts,
  TableFilterHandle,
} from '../../../components/rich-table/props.ts';
import { RichTable } from '../../../components/rich-table/RichTable.tsx';
import { useRecordColumns } from '../../../components/rich-table/record-table-columns.ts';
import { edgesWithin, pairsOf } from '../../../lib/entity-graph.ts';
import { filterKey } from '../../../lib/steering/table-controllers.ts';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { sendRecordHover, useHoveredRecord, useRecordFilterEvents } from '../../diagrams/pointer/record-events.ts';
import { usePairCount } from '../use-pair-count.ts';
import { linkedIds } from './linked-records.ts';
import { AnchorsContext, RecordIdCell } from './RecordIdCell.tsx';
import { useDiagramsToggle } from './use-diagrams-toggle.ts';

const TABLE_TYPE = 'exploration-records';
const PAGE_SIZE = 8;

export interface RecordsTableProps {
  entity: Entity;
  config: SchemaConfig;
  /** What the filter leaves: the entity's own lists when it leaves all. */
  onFilterChange?: ((shown: Pick<Entity, 'records' | 'edges'>) => void) | undefined;
  /** Whether diagrams follow the filter, and how the user changes that. */
  applyToDiagrams?: boolean | undefined;
  onApplyToDiagramsChange?: ((applies: boolean) => void) | undefined;
  /** Shows this record with its neighbours, until the user filters otherwise. */
  linkedTo?: string | undefined;
  onFiltersCleared?: (() => void) | undefined;
  /** Under which agents steer the table, where it isn't the entity's own. */
  steeringScope?: string | undefined;
}

/** The records of an entity. Its diagrams set filters here, and learn what they leave. */
export function RecordsTable(props: RecordsTableProps) {
  const { entity, config, steeringScope = entity.id } = props;
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const table = useRef<TableFilterHandle>(null);
  // Both hooks act on the table through its ref, which is filled once RichTable has mounted.
  useRecordFilterEvents(entity.id, table);
  useFilterResets(table, entity.id, props.linkedTo);

  // The row of this record is marked too, unless it is an anchor, which takes precedence. In
  // return, the table sends the record under the pointer, and null when there is none.
  const hovered = useHoveredRecord(entity.id);
  const { anchors, onFilterChange } = useFilterReports(props);
  const anchorsContext = useMemo(
    () => ({
      anchors,
      // The handle is read at the click, so the context value changes only with the anchors.
      toggle: (id: string) => table.current?.addFilter({ field: LINKED, values: [id], toggle: true }),
    }),
    [anchors],
  );

  return (
    <AnchorsContext value={anchorsContext}>
      <RichTable
        tableType={TABLE_TYPE}
        rows={entity.records}
        rowKey={({ id }) => id}
        columns={useColumns(config)}
        miniDiagrams
        header={{ title: t('exploration.records.linkedRecords'), description: <Meta entity={entity} /> }}
        search={useSearch(entity.edges)}
        defaultSort={{ column: '_id', dir: 'asc' }}
        steering={{ key: filterKey(TABLE_TYPE, steeringScope), filter: 'expressions' }}
        filterToggle={useDiagramsToggle(props)}
        scroll="box"
        pageSize={PAGE_SIZE}
        pageMoreText={(remaining) =>
          t('exploration.records.moreRecords', { count: remaining, remaining: formatNumber(remaining) })
        }
        emptyCells="null"
        emptyText={t('exploration.records.noRecords')}
        noMatchText={t('exploration.records.noRecordsMatchFilter')}
        footer={{ summary: useSummary() }}
        csvExport={{
          fileName: () => linkedRecordsExportName(entity.id),
          header: ({ id }) => exportHeaderFor(id, config),
        }}
        filterRef={table}
        onFilterChange={onFilterChange}
        onRowHover={(record) => sendRecordHover(entity.id, record?.id ?? null)}
        rowMark={({ id }) => (anchors.has(id) ? 'anchor' : id === hovered ? 'hover' : undefined)}
      />
    </AnchorsContext>
  );
}

/**
 * Puts RecordIdCell into the id column and leaves the others as they are. The cell reads its state
 * from the context, so neither a filter nor an anchor makes new columns.
 */
function useColumns(config: SchemaConfig) {
  const columns = useRecordColumns<Record>(config);
  return useMemo(
    () =>
      columns.map((column) =>
        column.id === '_id'
          ? { ...column, interactive: true, cell: ({ id }: Record) => <RecordIdCell id={id} /> }
          : column,
      ),
    [columns],
  );
}

function useSearch(edges: readonly string[]): RichTableProps<Record>['search'] {
  const { t } = useTranslation();
  const fields = useMemo(() => {
    // Only a filter by it reads the edges of a large entity.
    let linkedOf: ReturnType<typeof linkedIds> | undefined;
    const getValue = ({ id }: Record) => {
      // The first row asked builds the index and the others reuse it; new edges start a new one.
      // For a record a linked to b and c the value is "a b c", so a filter by a finds a itself and
      // both neighbours.
      linkedOf ??= linkedIds(pairsOf(edges));
      return linkedOf(id);
    };
    return [
      { id: LINKED, label: t('exploration.records.linkedField'), getValue, match: 'token', inFreeText: false } as const,
    ];
  }, [edges, t]);
  return {
    placeholder: t('exploration.records.filterPlaceholder'),
    title: t('exploration.records.filterInputTitle'),
    fields,
    aliases: ENTITY_FIELD_ALIASES,
  };
}

const ONE_DECIMAL = { minimumFractionDigits: 1, maximumFractionDigits: 1 };

/** The last two read all of a large entity, and the page may answer clicks between them. */
function Meta({ entity: { records, edges } }: { entity: Entity }) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  return (
    <>
      {t('exploration.records.metaRecords', { count: records.length, records: formatNumber(records.length) })}
      {' · '}
      <PairCount edges={edges} />
      <Size records={records} />
    </>
  );
}

/**
 * Renders nothing until the count is there, and brings its own separator, so none is left dangling
 * before the size.
 */
function PairCount({ edges }: Pick<Entity, 'edges'>) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const pairs = usePairCount(edges);
  if (pairs === undefined) return null;
  return `${t('exploration.records.metaEdges', { count: pairs, edges: formatNumber(pairs) })} · `;
}

function Size({ records }: Pick<Entity, 'records'>) {
  const { formatNumber } = useFormatters();
  // Measures the records as JSON text in characters, not bytes: 2560 characters give 2.5.
  // Memoized, because a large entity is costly to serialize.
  const kilobytes = useMemo(() => JSON.stringify(records).length / 1024, [records]);
  return `${formatNumber(kilobytes, ONE_DECIMAL)} KB`;
}

/**
 * With 8 rows drawn, 20 left by the filter and 50 in all, the text names 8 and 20, and adds 50
 * only while a filter is active.
 */
function useSummary() {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  return ({ drawn, shown, total, filtered }: TableCounts) => {
    const text = [
      t('exploration.records.showingPrefix'),
      formatNumber(drawn),
      t('exploration.records.showingOf'),
      formatNumber(shown),
      t('exploration.records.linkedRecordSuffix', { count: shown }),
    ].join(' ');
    return filtered ? `${text} · ${t('exploration.records.filteredFrom')} ${formatNumber(total)}` : text;
  };
}

const NO_ANCHORS: ReadonlySet<string> = new Set();

/**
 * Works in two steps: the table's report is kept in state, and an effect then tells the caller.
 * That way the caller also hears of it when the entity changes but the rows don't.
 */
function useFilterReports({ entity, onFilterChange, onFiltersCleared }: RecordsTableProps) {
  const [anchors, setAnchors] = useState(NO_ANCHORS);
  // The rows are kept with the list they were filtered from, which shows later whether they still
  // belong to the current entity.
  const [passed, setPassed] = useState({ of: entity.records, records: entity.records });
  const wasActive = useRef(false);
  const onTableFilterChange = ({ rows, chips, active }: FilterReport<Record>) => {
    const next = new Set(chips.filter(({ field }) => field === LINKED).flatMap(({ values }) => values));
    // An equal set keeps the old object, so the context value stays the same and the id cells
    // needn't render again.
    const isSame = next.size === anchors.size && [...next].every((id) => anchors.has(id));
    if (!isSame) setAnchors(next);
    if (passed.of !== entity.records || passed.records !== rows) setPassed({ of: entity.records, records: rows });
    // Told only at the step from filtered to unfiltered, not by a table that reports no filter
    // from the start.
    if (wasActive.current && !active) onFiltersCleared?.();
    wasActive.current = active;
  };

  // Calls the latest onFilterChange without making it a dependency, so a new callback alone
  // doesn't cause another report.
  const report = useEffectEvent((left: Pick<Entity, 'records' | 'edges'>) => onFilterChange?.(left));
  useEffect(() => {
    if (passed.of !== entity.records) return; // the table is about to tell
    // Read again, an entity may have other edges between the same records.
    const { records } = passed;
    // A function, so that the set of ids is built only when a filter has left other rows than the
    // entity's own list.
    const ids = () => new Set(records.map(({ id }) => id));
    report(records === entity.records ? entity : { records, edges: edgesWithin(entity.edges, ids()) });
  }, [passed, entity]);
  return { anchors, onFilterChange: onTableFilterChange };
}

/** A new entity starts without filters, and so does a new record to show with its neighbours. */
function useFilterResets(
  table: RefObject<TableFilterHandle | null>,
  entityId: string,
  linkedTo: string | undefined,
): void {
  // Starts with the first entity, so mounting clears nothing and filters set by then survive.
  const shownId = useRef(entityId);
  useEffect(() => {
    if (shownId.current === entityId) return;
    shownId.current = entityId;
    table.current?.clearFilters();
  }, [table, entityId]);
  // Declared after the reset for a new entity and so run after it: if both change at once, this
  // filter is the one that stays. Clearing first keeps older filters from narrowing the neighbours
  // further. When linkedTo becomes empty, the filters stay as they are.
  useEffect(() => {
    if (!linkedTo) return;
    table.current?.clearFilters();
    table.current?.addFilter({ field: LINKED, values: [linkedTo] });
  }, [table, linkedTo]);
}
