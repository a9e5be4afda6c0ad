import { formatNumber } from '../../shared/format.ts';

const UNITS = ['KB', 'MB', 'GB'] as const;
const ONE_DECIMAL = { minimumFractionDigits: 1, maximumFractionDigits: 1, useGrouping: false };

/** The size of a file, "—" where it isn't known. Lists stop at MB, so that their sizes can be compared. */
export function formatBytes(
  bytes: number | undefined,
  { largestUnit = 'GB' }: { largestUnit?: (typeof UNITS)[number] } = {},
): string {
  if (!bytes) return '—';
  if (bytes < 1024) return `${bytes} B`;
  let size = bytes / 1024;
  let unit = 0;
  while (size >= 1024 && UNITS[unit] !== largestUnit && unit < UNITS.length - 1) {
    size /= 1024;
    unit++;
  }
  return `${formatNumber(size, ONE_DECIMAL)} ${UNITS[unit]}`;
}
