/*
 * Sums up a run in four tiles, from the counts of its report, while it is running as well as after
 * it.
 */
import { useTranslation } from 'react-i18next';
import { StatTiles } from '../../../../components/stat-tiles/StatTiles.tsx';
import { useFormatters } from '../../../../providers/LocaleProvider.tsx';
import type { AutoResolveReport } from './run/report.ts';

export function ResultTiles({ report }: { report: AutoResolveReport | null }) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  // Without a report every count is 0, so the tiles are there from the start.
  const { kept = 0, rejected = 0, mixed = 0, left = 0, skipped = 0, errors = 0 } = report?.counts ?? {};
  // A single excluded result is enough to change the description of the "left" tile.
  const isAnyExcluded = report?.results.some(({ detail }) => detail === 'excluded');
  const tile = (key: string, count: number, parts = {}) => ({
    label: t(`review.auto.results.${key}`),
    value: formatNumber(count),
    description: t(`review.auto.results.${key}Sub`, parts),
  });
  // The parts of the first tile's sum: 3 kept, 2 rejected and 1 mixed show as 6 resolved, with the
  // three named below.
  const decided = { kept: formatNumber(kept), rejected: formatNumber(rejected), mixed: formatNumber(mixed) };
  return (
    <StatTiles
      tiles={[
        tile('resolved', kept + rejected + mixed, decided),
        { ...tile('left', left), ...(isAnyExcluded && { description: t('review.auto.results.leftExcludedSub') }) },
        tile('skipped', skipped),
        { ...tile('errors', errors), highlighted: errors > 0 },
      ]}
    />
  );
}
