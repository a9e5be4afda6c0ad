/*
 * Warns that an earlier import of the same file broke off, when one of the profile's datasets
 * matches the file's base name and size. The notice says how many records arrived and how many
 * there were; without a match the list is empty.
 */
import { useTranslation } from 'react-i18next';
import { isCutOffImportOf, liveRecordCount } from '../../../../../shared/batch-summary.ts';
import { baseName } from '../../../../../shared/file-names.ts';
import type { FileProfile } from '../../../../../shared/file-profile.ts';
import type { MappingNotice } from '../../../../components/mapping-table/MappingTable.tsx';
import { useVandrel } from '../../../../connection/VandrelStoreProvider.tsx';
import { useFormatters } from '../../../../providers/LocaleProvider.tsx';
import { useDatasets } from '../../use-datasets.ts';

/** What to say of a file of which a part is there already. */
export function useCutOffImport({ filePath, sizeBytes }: FileProfile, isLocal: boolean): MappingNotice[] {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const { activeProfile } = useVandrel();
  // With isLocal false the id is undefined, just as when no profile is active.
  const { datasets } = useDatasets(isLocal ? activeProfile?.id : undefined, activeProfile?.useCaseId ?? 'person');
  // The first match is enough: several broken-off imports of one file still give a single notice.
  const before = datasets.find((entry) => isCutOffImportOf(entry, baseName(filePath), sizeBytes));
  if (!before) return [];
  const content = t('batch.mapping.cutOffBefore', {
    arrived: formatNumber(liveRecordCount(before)),
    total: formatNumber(before.totalRecords),
  });
  return [{ key: 'cut-off', tone: 'danger', content }];
}
