/*
 * Draws a tier as a row of three segments with its translated word beside it. COHERENCE_RANK
 * decides how many are lit, so `moderate` with rank 2 lights the first two, and `tierColor` gives
 * the tone for the same tier.
 */
import type { CSSProperties } from 'react';
import { useTranslation } from 'react-i18next';
import type { CoherenceTier } from '../../../../shared/fingerprint.ts';
import './CoherenceMeter.css';
import './cells.css';
import { COHERENCE_RANK, tierColor } from './coherence.ts';

/** How far the records of an entity agree, in three segments. */
export function CoherenceMeter({ tier, greyscale = false }: { tier: CoherenceTier; greyscale?: boolean }) {
  const { t } = useTranslation();
  const word = t(`exploration.charts.matchedTable.tier.${tier}`);
  // `undefined` makes React leave the attribute out; a plain `false` would be written as "false"
  // and still match a selector on its presence.
  return (
    <span
      className="vr-coherence-meter"
      data-greyscale={greyscale || undefined}
      style={{ '--vr-tone': tierColor(tier) } as CSSProperties}
    >
      <span role="img" aria-label={t('exploration.charts.matchedTable.coherenceAria', { tier: word })}>
        {[1, 2, 3].map((rank) => (
          <i key={rank} data-lit={rank <= COHERENCE_RANK[tier] || undefined} />
        ))}
      </span>
      {word}
    </span>
  );
}
