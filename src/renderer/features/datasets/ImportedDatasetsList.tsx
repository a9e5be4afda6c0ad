/*
 * Draws the imports of a profile as a searchable table, newest first, and hands the clicked entry
 * to its caller. The column definitions give each value twice where needed: as a plain string from
 * getValue, and as formatted text for the cell. The name of the file is a search field of its own,
 * because the title in the first column differs from it. The CSV document comes over the bridge
 * and is not built from the rows here.
 */
import type { TFunction } from 'i18next';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { liveRecordCount } from '../../../shared/batch-summary.ts';
import { datasetsExportName } from '../../../shared/export-filenames.ts';
import type { BatchHistoryEntry } from '../../../shared/ipc-contracts/batches.ts';
import type { Profile } from '../../../shared/ipc-contracts/profiles.ts';
import type { RichTableColumn } from '../../components/rich-table/column.ts';
import { RichTable } from '../../components/rich-table/RichTable.tsx';
import { liveRecords } from '../../datasets/capacity.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
import { formatBytes } from '../../lib/format-bytes.ts';
import { useFormatters } from '../../providers/LocaleProvider.tsx';
import { useCountText } from '../../providers/use-count-text.ts';
import { datasetTitle } from './file-title.ts';

export interface ImportedDatasetsListProps {
  profile: Profile;
  batches: readonly BatchHistoryEntry[];
  onOpen: (batch: BatchHistoryEntry) => void;
}

/** One row for each import, and for each day on which records came without one. */
export function ImportedDatasetsList({ profile, batches, onOpen }: ImportedDatasetsListProps) {
  const { t } = useTranslation();
  const countText = useCountText();
  const { formatNumber } = useFormatters();
  // Built anew only when the language functions change, so the table keeps the same column objects
  // between renders.
  const columns = useMemo(() => datasetColumns(t, formatNumber), [t, formatNumber]);
  const fields = useMemo(() => [fileNameField(t)], [t]);
  return (
    <RichTable
      tableType="imported-datasets"
      rows={batches}
      rowKey={({ id }) => id}
      columns={columns}
      header={{
        title: t('batch.datasets.title'),
        description: [
          countText('batch.datasets.metaDatasets', batches.length),
          countText('batch.datasets.metaRecords', liveRecords(batches)),
        ].join(' · '),
      }}
      search={{ placeholder: t('batch.datasets.filterPlaceholder'), title: t('batch.datasets.filterTitle'), fields }}
      defaultSort={{ column: 'uploaded', dir: 'desc' }}
      rowClick={{ label: t('batch.datasets.openRow'), onClick: onOpen }}
      scroll="box"
      boxHeight="small"
      emptyText={t('batch.datasets.empty')}
      footer={{ hints: [t('batch.datasets.footerOpenHint')] }}
      csvExport={{
        fileName: () => datasetsExportName(profile.name),
        // Only the id of the profile is passed on, so the search and the sort order of the table
        // have no effect on what is exported.
        document: () => vandrelBridge().batches.exportAll(profile.id),
      }}
    />
  );
}

function datasetColumns(t: TFunction, formatNumber: (count: number) => string): RichTableColumn<BatchHistoryEntry>[] {
  const label = (id: string) => t(`batch.datasets.columns.${id}`);
  // An entry with an empty file name gets the text for unnamed ones and never reaches
  // datasetTitle.
  const titleOf = (entry: BatchHistoryEntry) => (entry.fileName ? datasetTitle(entry) : t('batch.datasets.unnamed'));
  return [
    {
      id: 'file',
      label: label('file'),
      kind: 'string',
      width: 300,
      display: 'identity',
      getValue: titleOf,
      // The second line shows the full file name below the shortened title. Direct submissions say
      // so there instead, just as the search field leaves their file name out.
      identity: (entry) => ({
        name: titleOf(entry),
        secondary: entry.kind === 'direct' ? t('batch.datasets.directSubmissions') : entry.fileName,
      }),
    },
    {
      id: 'records',
      label: label('records'),
      kind: 'int',
      width: 140,
      display: 'number',
      // The plain count without separators: formatNumber is for the cell alone, since its output
      // depends on the language and would not read back as a number.
      getValue: (entry) => String(liveRecordCount(entry)),
      cell: (entry) => {
        const count = formatNumber(liveRecordCount(entry));
        // An entry with an import state shows both numbers, such as 1,200 of 5,000 when 1200
        // records are live and the file has 5000; without one the live count is enough.
        if (!entry.importState) return count;
        return t('batch.datasets.recordsOf', { count, total: formatNumber(entry.totalRecords) });
      },
    },
    {
      id: 'uploaded',
      label: label('uploaded'),
      kind: 'date',
      width: 180,
      display: 'datetime',
      // ISO strings in UTC sort by time even when compared as text. A completedAt that is no valid
      // time would throw here.
      getValue: ({ completedAt }) => new Date(completedAt).toISOString(),
    },
    {
      id: 'size',
      label: label('size'),
      kind: 'int',
      width: 108,
      display: 'number',
      // A missing size and a size of 0 both become an empty value instead of a zero.
      getValue: ({ fileSize }) => (fileSize ? String(fileSize) : ''),
      cell: ({ fileSize }) => formatBytes(fileSize, { largestUnit: 'MB' }),
    },
  ];
}

/** The title of a dataset leaves out the extension and the separators of its file's name. */
const fileNameField = (t: TFunction) => ({
  id: 'fileName',
  label: t('batch.datasets.filterFieldFileName'),
  // Direct submissions give an empty string, so a search by file name doesn't find them by
  // whatever name their entry holds.
  getValue: ({ kind, fileName }: BatchHistoryEntry) => (kind === 'direct' ? '' : fileName),
});
