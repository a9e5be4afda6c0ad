/*
 * Turns the entry of one import into translated tiles, with counts taken from the entry itself or
 * worked out from it by the shared summary helpers. Without an entry there are no tiles.
 */
import { useTranslation } from 'react-i18next';
import { liveRecordCount, missedRecordCount } from '../../../../shared/batch-summary.ts';
import type { BatchHistoryEntry } from '../../../../shared/ipc-contracts/batches.ts';
import type { StatTile } from '../../../components/stat-tiles/StatTiles.tsx';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';

/** The figures of an import. */
export function useBatchStats(entry: BatchHistoryEntry | undefined): StatTile[] {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  if (!entry) return [];
  // One name leads to both texts: 'recordsAdded' reads batch.detail.stats.recordsAdded and
  // batch.detail.stats.recordsAddedSub, so a new tile needs both keys.
  const tile = (name: string, count: number, highlighted = false): StatTile => ({
    label: t(`batch.detail.stats.${name}`),
    value: formatNumber(count),
    description: t(`batch.detail.stats.${name}Sub`),
    highlighted,
  });
  // An entry without recordsSkipped counts as 0, which leaves that tile out; the other five are
  // there even at zero.
  const { recordsAdded, duplicateGroups, singletons, recordsSkipped = 0 } = entry;
  const missed = missedRecordCount(entry);
  return [
    tile('totalRows', liveRecordCount(entry)),
    tile('recordsAdded', recordsAdded),
    tile('mergedEntities', duplicateGroups, duplicateGroups > 0),
    tile('uniqueEntities', singletons),
    tile('recordsFailed', missed, missed > 0),
    ...(recordsSkipped > 0 ? [tile('recordsSkipped', recordsSkipped)] : []),
  ];
}
