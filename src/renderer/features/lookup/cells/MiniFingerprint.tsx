/*
 * Draws one axis for each field as a small radar and names the most varied fields beside it. The
 * shape is taken from `distinct`, while the words and the label for screen readers count
 * `distinctTrue`, so the two can differ for the same field. The helpers below the component turn
 * fractions of a full turn into SVG path data around the centre of the square.
 */
import type { CSSProperties } from 'react';
import { useTranslation } from 'react-i18next';
import type { CoherenceTier, FingerprintModel } from '../../../../shared/fingerprint.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { useUsecaseText } from '../../../lib/usecase-text.ts';
import './MiniFingerprint.css';
import './cells.css';
import { tierColor } from './coherence.ts';

const SIZE = 58;
const FRAME_RADIUS = 23;
const AXIS_RADIUS = 18;
/**
 * The reach of an axis in values: the shape stops growing here, and the outermost ring lies here
 * too.
 */
const MOST_VALUES = 6;
const LEAST_REACH = 0.04;
const SPIKES = 2;

/** How many different values the records of an entity hold in each field, as a small radar with its spikes in words. */
export function MiniFingerprint({
  model: { axes },
  tier,
  useCaseId,
  greyscale = false,
}: {
  model: FingerprintModel;
  tier: CoherenceTier;
  useCaseId: SchemaConfig['id'];
  greyscale?: boolean;
}) {
  const { t } = useTranslation();
  const { fieldLabel } = useUsecaseText(useCaseId);
  const texts = (key: string, shown: typeof axes) =>
    shown.map(({ field, distinctTrue }) =>
      t(`exploration.charts.matchedTable.${key}`, { label: fieldLabel(field), count: distinctTrue }),
    );
  // One value is agreement, so a field counts as a spike from two on. Equal counts keep the order
  // of the axes, because the sort is stable.
  const spikes = axes
    .filter(({ distinctTrue }) => distinctTrue >= 2)
    .toSorted((a, b) => b.distinctTrue - a.distinctTrue)
    .slice(0, SPIKES);
  const description = texts('fingerprintAxis', axes).join(' · ');
  // With 3 of 6 values a point lies at 18 × 0.5 = 9 from the centre, with 9 values at 18. A field
  // with none still gets 18 × 0.04 = 0.72, so that its corner doesn't fall onto the centre.
  const points = axes.map(({ distinct }, at) =>
    point(at / axes.length, AXIS_RADIUS * Math.min(Math.max(distinct / MOST_VALUES, LEAST_REACH), 1)),
  );
  return (
    <span
      className="vr-mini-fingerprint"
      data-greyscale={greyscale || undefined}
      style={{ '--vr-tone': tierColor(tier) } as CSSProperties}
    >
      <svg width={SIZE} height={SIZE} viewBox={`0 0 ${SIZE} ${SIZE}`} role="img" aria-label={description}>
        <title>{description}</title>
        <path className="vr-mini-fingerprint-grid" data-frame d={hexagon(FRAME_RADIUS)} />
        <path className="vr-mini-fingerprint-grid" d={RINGS + axes.map((_, at) => spoke(at / axes.length)).join('')} />
        {points.length > 0 && <path className="vr-mini-fingerprint-shape" d={closed(points)} />}
        {points.map(([x, y], at) => (
          <circle key={axes[at]!.field.id} cx={x} cy={y} r={1.4} fill="currentColor" />
        ))}
      </svg>
      <span>
        {spikes.length === 0
          ? t('exploration.charts.matchedTable.fingerprintClean')
          : texts('fingerprintSpike', spikes).map((text) => (
              <span key={text} className="vr-cut" title={text}>
                {text}
              </span>
            ))}
      </span>
    </span>
  );
}

type Point = [x: string, y: string];

/** `turn` goes clockwise from the top: 0.25 is at the right. */
function point(turn: number, radius: number): Point {
  const angle = turn * 2 * Math.PI;
  // SVG counts y downwards, so the cosine is subtracted to put turn 0 at the top. `point(0.25,
  // 18)` gives 47.00 and 29.00.
  return [(SIZE / 2 + radius * Math.sin(angle)).toFixed(2), (SIZE / 2 - radius * Math.cos(angle)).toFixed(2)];
}

const closed = (points: readonly Point[]) => `M${points.map((at) => at.join(' ')).join('L')}z`;
const hexagon = (radius: number) => closed([0, 1, 2, 3, 4, 5].map((corner) => point(corner / 6, radius)));
const spoke = (turn: number) => `M${SIZE / 2} ${SIZE / 2}L${point(turn, AXIS_RADIUS).join(' ')}`;
/**
 * Rings for 2, 4 and 6 values, at radii 6, 12 and 18. Built once on loading, so `closed` and
 * `hexagon` must be defined above.
 */
const RINGS = [2, 4, 6].map((values) => hexagon((AXIS_RADIUS * values) / MOST_VALUES)).join('');
