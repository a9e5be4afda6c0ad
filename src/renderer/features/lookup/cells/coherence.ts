/*
 * Gives each tier a rank and, by way of a row tone, a colour. Both tables are typed over all
 * tiers, so a new tier doesn't compile until each has an entry.
 */
import type { CoherenceTier } from '../../../../shared/fingerprint.ts';
import type { RowTone } from '../../../components/rich-table/column.ts';
import { TONE_COLOR } from '../../../components/rich-table/row-tone.ts';

/** Tables sort by it, and the meter lights as many segments. */
export const COHERENCE_RANK: Readonly<Record<CoherenceTier, number>> = { weak: 1, moderate: 2, strong: 3 };

export const TIER_TONE: Readonly<Record<CoherenceTier, RowTone>> = {
  weak: 'danger',
  moderate: 'warning',
  strong: 'success',
};

export const tierColor = (tier: CoherenceTier): string => TONE_COLOR[TIER_TONE[tier]];
