/*
 * Shows the records of a dataset in a table that puts two columns, the entity and its size, before
 * those of the schema. Both are looked up by record id in the maps of the detail. The same lookup
 * serves the click on a row, which opens the entity if it is known and otherwise goes to the
 * exploration route with the id of the record. Header, footer and export take their texts from the
 * same translations or the schema.
 */
import { useNavigate } from '@tanstack/react-router';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { BatchDetail } from '../../../../shared/batch-detail.ts';
import { batchRecordsExportName } from '../../../../shared/export-filenames.ts';
import { BATCH_SYNTHETIC_COLUMN_IDS, exportHeaderFor } from '../../../../shared/record-columns.ts';
import type { Record } from '../../../../shared/record-fields.ts';
import { BATCH_FIELD_ALIASES } from '../../../../shared/record-filter-names.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import type { RichTableColumn } from '../../../components/rich-table/column.ts';
import { RichTable } from '../../../components/rich-table/RichTable.tsx';
import { columnDefaultWidth, useRecordColumns } from '../../../components/rich-table/record-table-columns.ts';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { useCountText } from '../../../providers/use-count-text.ts';
import { useWorkspaceOperations } from '../../workspace/ExplorationWorkspaceProvider.tsx';
import { useShowInRoute } from '../../workspace/use-tab-actions.ts';

const PAGE_SIZE = 12;
/**
 * Taken by position: the order of the shared list decides which id is the entity and which its
 * size, so changing it there would swap the two columns here.
 */
const [ENTITY, ENTITY_SIZE] = BATCH_SYNTHETIC_COLUMN_IDS;

/** A dataset's records, each with the entity that it belongs to now. */
export function BatchRecordsTable({ detail, config }: { detail: BatchDetail; config: SchemaConfig }) {
  const { t } = useTranslation();
  const text = (key: string) => t(`batch.recordsTable.${key}`);
  const countText = useCountText();
  const { formatNumber } = useFormatters();
  const { entry, records } = detail;
  const { columns, entityOf } = useBatchColumns(detail, config);
  // Counts distinct sources and leaves out empty ones: "a", "a", "b" and an empty string make 2.
  const sources = useMemo(() => new Set(records.map(({ source }) => source).filter(Boolean)).size, [records]);
  const openRecord = useOpenRecord(entityOf);

  return (
    <RichTable
      tableType="batch-history-records"
      rows={records}
      rowKey={(record) => record.id || `#${records.indexOf(record)}`}
      columns={columns}
      header={{
        title: text('overline'),
        description: [
          countText('batch.recordsTable.metaRecords', records.length),
          countText('batch.recordsTable.metaSources', sources),
        ].join(' · '),
      }}
      search={{ placeholder: text('filterPlaceholder'), title: text('filterInputTitle'), aliases: BATCH_FIELD_ALIASES }}
      steering={{ key: `batch-history-records:${entry.id}`, filter: 'expressions' }}
      miniDiagrams
      defaultSort={{ column: '_id', dir: 'asc' }}
      pageSize={PAGE_SIZE}
      pageMoreText={(remaining) => countText('batch.recordsTable.moreRecords', remaining)}
      emptyCells="null"
      emptyText={text('noRecordsPreserved')}
      noMatchText={text('noRecordsMatch')}
      rowClick={{ label: text('exploreEntity'), onClick: openRecord, enabled: ({ id }) => Boolean(id) }}
      footer={{
        // With 12 rows drawn, 40 that match and 300 in all, the parts name 12, 40 and, as a filter
        // is active, 300. The plural follows the 40.
        summary: ({ drawn, shown, total, filtered }) =>
          [
            text('showingPrefix'),
            formatNumber(drawn),
            text('showingOf'),
            formatNumber(shown),
            t('batch.recordsTable.recordSuffix', { count: shown }),
            ...(filtered ? ['·', text('filteredFrom'), formatNumber(total)] : []),
          ].join(' '),
        hints: [text('footerOpenHint')],
      }}
      csvExport={{ fileName: () => batchRecordsExportName(entry.id), header: ({ id }) => exportHeader(id, config) }}
    />
  );
}

/**
 * The two added columns are not part of the schema, so their headers are fixed words here. They
 * don't change with the language, unlike the labels on screen.
 */
function exportHeader(columnId: string, config: SchemaConfig): string {
  if (columnId === ENTITY) return 'entity';
  return columnId === ENTITY_SIZE ? 'entitySize' : exportHeaderFor(columnId, config);
}

function useBatchColumns({ recordToEntity, entitySizes }: BatchDetail, config: SchemaConfig) {
  const { t } = useTranslation();
  const recordColumns = useRecordColumns<Record>(config, { includeNormalized: false });
  // The lookup and the columns are made together and change only with the data, the schema columns
  // or the language, so rendering again doesn't hand the table new columns.
  return useMemo(() => {
    // Looks at own properties only: an id such as "constructor" would otherwise find something
    // inherited from Object. An unknown record gives an empty string, which the callers take for
    // no entity.
    const entityOf = ({ id }: Record) => (Object.hasOwn(recordToEntity, id) ? recordToEntity[id]! : '');
    const entity: RichTableColumn<Record> = {
      id: ENTITY,
      label: t('batch.recordsTable.entityColumn'),
      kind: 'id',
      match: 'eq',
      display: 'mono',
      width: columnDefaultWidth(ENTITY),
      getValue: entityOf,
    };
    const size: RichTableColumn<Record> = {
      id: ENTITY_SIZE,
      label: t('batch.recordsTable.entitySizeColumn'),
      kind: 'int',
      match: 'num',
      display: 'number',
      getValue(record) {
        // Goes from record to entity to size. A record without an entity looks up the empty
        // string, and a missing entry leaves the cell empty instead of showing "undefined".
        const entityId = entityOf(record);
        return Object.hasOwn(entitySizes, entityId) ? String(entitySizes[entityId]) : '';
      },
    };
    // The lookup is returned beside the columns so that a click on a row finds the same entity
    // that its cell shows.
    return { entityOf, columns: [entity, size, ...recordColumns] };
  }, [t, recordColumns, recordToEntity, entitySizes]);
}

/** Shows the entity of a record, which is looked up when the dataset doesn't know it. */
function useOpenRecord(entityOf: (record: Record) => string): (record: Record) => void {
  const navigate = useNavigate();
  const showInRoute = useShowInRoute();
  const { openEntity } = useWorkspaceOperations();
  return (record) => {
    const entityId = entityOf(record);
    // The route receives the id of the record because no entity is known here. Rows without an id
    // can't get this far, as the table enables the click only for those with one.
    if (!entityId) return void navigate({ to: '/exploration', search: { recordId: record.id } });
    // Opens the entity in the workspace first, then has the route show that same id.
    openEntity(entityId, 'batch_records');
    showInRoute(entityId);
  };
}
