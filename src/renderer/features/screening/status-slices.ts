import type { BatchSearchRowCounts } from '../../../shared/batch-search.ts';
import { BATCH_SEARCH_STATUS_ORDER, type BatchSearchRowStatus } from '../../../shared/ipc-contracts/screening.ts';

const COUNT_NAME = {
  matched: 'matched',
  'no-hit': 'noHit',
  skipped: 'skipped',
  error: 'error',
  'not-run': 'notRun',
  filtered: 'filtered',
} as const satisfies Record<BatchSearchRowStatus, keyof BatchSearchRowCounts>;

export const statusCount = (counts: BatchSearchRowCounts, status: BatchSearchRowStatus): number =>
  counts[COUNT_NAME[status]];

/** What a legend lists: rows that the row filter left out are only named when there are some. */
export const listedStatuses = (counts: BatchSearchRowCounts): BatchSearchRowStatus[] =>
  BATCH_SEARCH_STATUS_ORDER.filter((status) => status !== 'filtered' || counts.filtered > 0);

/** Rows that were looked at, whatever became of them. */
export const screenedRows = ({ rows, notRun, filtered }: BatchSearchRowCounts): number => rows - notRun - filtered;

export interface StatusSlice {
  status: BatchSearchRowStatus;
  count: number;
  path: string;
}

const CENTRE = 120;
const RADIUS = 108;
/** An arc that ends where it begins is no arc. */
const WHOLE = 0.9999;

/** The rows that the row filter kept as slices of a circle, clockwise from its top. */
export function statusSlices(counts: BatchSearchRowCounts): StatusSlice[] {
  const total = counts.rows - counts.filtered;
  let before = 0;
  return BATCH_SEARCH_STATUS_ORDER.flatMap((status) => {
    const count = status === 'filtered' ? 0 : statusCount(counts, status);
    if (count === 0) return [];
    const path = slicePath(before / total, (before + count) / total);
    before += count;
    return [{ status, count, path }];
  });
}

function slicePath(from: number, to: number): string {
  if (to - from >= WHOLE) return `M120 12A${RADIUS} ${RADIUS} 0 1 1 119.99 12z`;
  const isLarge = Number(to - from > 0.5);
  return `M${CENTRE} ${CENTRE}L${pointAt(from)}A${RADIUS} ${RADIUS} 0 ${isLarge} 1 ${pointAt(to)}z`;
}

function pointAt(part: number): string {
  const angle = part * 2 * Math.PI - Math.PI / 2;
  return [Math.cos(angle), Math.sin(angle)].map((reach) => (CENTRE + RADIUS * reach).toFixed(2)).join(' ');
}
