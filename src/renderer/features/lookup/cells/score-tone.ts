import type { RowTone } from '../../../components/rich-table/column.ts';

/** Red is for hits that ask for a look, amber for those that hardly matter. */
export function scoreTone(score: number): RowTone {
  return score >= 0.9 ? 'success' : score >= 0.5 ? 'danger' : 'warning';
}
