/*
 * Puts the records of A and B as two blocks into one table with a common search, sort and export.
 * What the filter leaves goes up through onFilterChange, and the parent decides whether the
 * diagrams follow it. The table's state is tied to the pair by compareKey, which goes into both
 * the steering key and the record events.
 */
import { useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { compareRecordsExportName } from '../../../../shared/export-filenames.ts';
import { exportHeaderFor } from '../../../../shared/record-columns.ts';
import type { Record } from '../../../../shared/record-fields.ts';
import { BASE_FIELD_ALIASES } from '../../../../shared/record-filter-names.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { CompareSlot } from '../../../components/CompareSlot.tsx';
import { type Both, DualRichTable } from '../../../components/dual-rich-table/DualRichTable.tsx';
import type { TableCounts, TableFilterHandle } from '../../../components/rich-table/props.ts';
import { useRecordColumns } from '../../../components/rich-table/record-table-columns.ts';
import { filterKey } from '../../../lib/steering/table-controllers.ts';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { useRecordFilterEvents } from '../../diagrams/pointer/record-events.ts';
import { useDiagramsToggle } from '../RecordsTable/use-diagrams-toggle.ts';
import type { ComparedEntity } from './use-compared-entity.ts';

const TABLE_TYPE = 'compare-records';
const PAGE_SIZE = 8;

export interface CompareRecordsTableProps {
  /**
   * Takes the entities without shownRecords, so the filter starts from all records each time and
   * not from what it left before.
   */
  sides: Both<Pick<ComparedEntity, 'name' | 'entity'>>;
  config: SchemaConfig;
  compareKey: string;
  /** The records of A and of B that the filter leaves. */
  onFilterChange: (shown: Both<readonly Record[]>) => void;
  /**
   * The parent holds this switch. The props go to useDiagramsToggle as a whole, so a new name here
   * must also suit that hook.
   */
  applyToDiagrams: boolean;
  onApplyToDiagramsChange: (applies: boolean) => void;
}

/** The records of both entities, under one filter. */
export function CompareRecordsTable(props: CompareRecordsTableProps) {
  const { sides, config, compareKey, onFilterChange } = props;
  const [a, b] = sides;
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  // The same handle goes to the table as filterRef and to the event hook, which is how an event
  // from outside the table can get at its filter.
  const table = useRef<TableFilterHandle>(null);
  useRecordFilterEvents(compareKey, table, { isOnlyForScope: true });
  // The key serves as the slot mark too, so it has to be A or B. The rows are the entity's own
  // list, not a copy.
  const block = (key: 'A' | 'B', { name, entity }: (typeof sides)[0]) => ({
    key,
    title: name,
    lead: <CompareSlot side={key} size="small" />,
    rows: entity.records,
  });
  // Three hooks are called within these props: for the columns, the toggle and the summary. They
  // need the same order in each render, so no early return may come before this.
  return (
    <DualRichTable
      tableType={TABLE_TYPE}
      blocks={[block('A', a), block('B', b)]}
      rowKey={({ id }) => id}
      columns={useRecordColumns<Record>(config)}
      miniDiagrams
      header={{ title: t('exploration.records.linkedRecords') }}
      search={{
        placeholder: t('exploration.compare.records.filterPlaceholder'),
        title: t('exploration.records.filterInputTitle'),
        aliases: BASE_FIELD_ALIASES,
      }}
      defaultSort={{ column: '_id', dir: 'asc' }}
      steering={{ key: filterKey(TABLE_TYPE, compareKey), filter: 'expressions' }}
      filterToggle={useDiagramsToggle(props)}
      pageSize={PAGE_SIZE}
      pageMoreText={(remaining) =>
        t('exploration.records.moreRecords', { count: remaining, remaining: formatNumber(remaining) })
      }
      emptyCells="null"
      emptyText={t('exploration.records.noRecords')}
      noMatchText={t('exploration.records.noRecordsMatchFilter')}
      footer={{ summary: useSummary() }}
      csvExport={{
        fileName: () => compareRecordsExportName(a.entity.id, b.entity.id),
        blockHeader: 'entity',
        // Headers depend on the config, as the columns do, so both have to get the same one.
        header: ({ id }) => exportHeaderFor(id, config),
      }}
      filterRef={table}
      onFilterChange={({ rows }) => onFilterChange(rows)}
    />
  );
}

/**
 * Returns a function because the counts are known to the table and not here; the hooks must run
 * now, during the render.
 */
function useSummary() {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  return ([a, b]: Both<TableCounts>) => {
    const text = t('exploration.compare.records.footer', { a: formatNumber(a.shown), b: formatNumber(b.shown) });
    // The flag of A alone decides whether the total is added, and that total covers both sides: 3
    // of 10 and 2 of 5 shown end in 15.
    return a.filtered ? `${text} · ${t('exploration.records.filteredFrom')} ${formatNumber(a.total + b.total)}` : text;
  };
}
