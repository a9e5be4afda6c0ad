/*
 * Draws one bar for each entry of BARS, standing on a common baseline, with its count above and
 * two lines of text below. Heights are relative to the largest of the counts, not to the number of
 * links, so the tallest bar fills barHeight whenever there is a link to count.
 */
import { useTranslation } from 'react-i18next';
import { inkOf } from '../../../lib/palette.ts';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { DiagramText } from '../drawing/DiagramText.tsx';
import { PanelTitle } from './PanelTitle.tsx';
import type { PanelPlaces } from './panel-places.ts';
import type { RuleStatistics } from './rule-statistics.ts';

/**
 * The value of "of" picks the count, and "text" is the stem of two translation keys, one ending in
 * Label and one in Sub.
 */
const BARS = [
  { of: 'single', text: 'corrobSingle', color: 'var(--vr-red-hex)' },
  { of: 'double', text: 'corrobDouble', color: '#d97706' },
  { of: 'triple', text: 'corrobTriple', color: '#16a34a' },
] as const;

const WIDEST = 60;
const LOWEST = 2;

/** How many links rest on one rule, how many on more. */
export function CorroborationBars({
  counts,
  places: { title, baseline, from, to, barHeight },
}: {
  counts: RuleStatistics['corroboration'];
  places: PanelPlaces['corroboration'];
}) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  // At least 1, so that counts of only zeros do not divide by zero.
  const most = Math.max(1, ...Object.values(counts));
  const slot = (to - from) / BARS.length;
  // Half of the slot stays free as a gap. Slots of 120 units reach the limit of 60; narrower ones
  // of about 114.7 give bars of about 57.3.
  const width = Math.min(WIDEST, slot / 2);
  return (
    <>
      <PanelTitle
        at={title}
        title={t('exploration.charts.ruleStats.corroborationTitle')}
        note={t('exploration.charts.ruleStats.corroborationSub')}
      />
      <path className="vr-rule-baseline" d={`M${from - 8} ${baseline}H${to}`} />
      {BARS.map(({ of, text, color }, at) => {
        // A count of zero still leaves a stump of LOWEST units. Counts of 2, 1 and 1 with a
        // barHeight of 80 give 80, 40 and 40.
        const height = Math.max(LOWEST, (counts[of] / most) * barHeight);
        return (
          <g key={of} transform={`translate(${from + slot * (at + 0.5)} ${baseline})`} textAnchor="middle">
            <rect
              x={-width / 2}
              y={-height}
              width={width}
              height={height}
              rx={Math.min(4, height / 2)}
              fill={color}
              opacity="0.9"
            />
            <DiagramText y={-height - 7} size={15}>
              {formatNumber(counts[of])}
            </DiagramText>
            <DiagramText y="16">{t(`exploration.charts.ruleStats.${text}Label`)}</DiagramText>
            <DiagramText y="30" size={9.5} look="code" style={{ fill: inkOf(color) }}>
              {t(`exploration.charts.ruleStats.${text}Sub`)}
            </DiagramText>
          </g>
        );
      })}
    </>
  );
}
