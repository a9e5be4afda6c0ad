/*
 * Draws one row for each rule: its code on a coloured chip, its label above its id, a bar on a
 * track, and the count above its percentage. Bar and percentage have different bases: the bar is
 * relative to the most frequent rule, the percentage to all links. Texts too long for the space
 * before the bar are shortened and then give their full wording to onTip.
 */
import { useTranslation } from 'react-i18next';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { DiagramText } from '../drawing/DiagramText.tsx';
import { fitText, MOST_GROWTH, type TextRoom } from '../drawing/fit-text.ts';
import { PanelTitle } from './PanelTitle.tsx';
import type { PanelPlaces } from './panel-places.ts';
import type { RuleCount } from './rule-statistics.ts';

const BEFORE_BAR = 16;
const THINNEST_BAR = 3;

type OnTip = (text: string | null) => void;

export function FrequencyBars({
  rules,
  places,
  onTip,
}: {
  rules: readonly RuleCount[];
  places: PanelPlaces['frequency'];
  onTip: OnTip;
}) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const { title, labelX, top, rowHeight, barX, barWidth, numberX } = places;
  // Counts of 3, 2 and 2 on a track of 180 units give bars of 180, 120 and 120. Their shares of
  // four links are 75, 50 and 50 percent, which add up to more than 100 because a link can rest on
  // several rules.
  const most = Math.max(1, ...rules.map(({ count }) => count));
  // From the start of the label to BEFORE_BAR units short of the bar: 314 - 16 - 106 = 192 in the
  // compact layout.
  const width = barX - BEFORE_BAR - labelX;
  return (
    <>
      <PanelTitle
        at={title}
        title={t('exploration.charts.ruleStats.frequencyTitle')}
        note={t('exploration.charts.ruleStats.frequencySub')}
      />
      {rules.map(({ id, code, label, color, count, share }, at) => (
        <g key={id} transform={`translate(0 ${top + rowHeight * (at + 0.5)})`}>
          <rect x={title.x} y="-19" width="36" height="16" rx="4" fill={color} />
          <DiagramText x={title.x + 18} y="-7.2" size={10.5} look="code" textAnchor="middle" style={{ fill: 'white' }}>
            {code}
          </DiagramText>
          <FittedText x={labelX} y={-7} text={label} room={{ width, size: 14 }} onTip={onTip} />
          <FittedText x={labelX} y={10} text={id} room={{ width, size: 10.5, isMono: true }} onTip={onTip} />
          <rect className="vr-rule-track" x={barX} y="-8" width={barWidth} height="16" rx="5" />
          <rect
            x={barX}
            y="-8"
            width={Math.max(THINNEST_BAR, (count / most) * barWidth)}
            height="16"
            rx="5"
            fill={color}
            opacity="0.9"
          />
          <DiagramText x={numberX} y="1" size={16}>
            {formatNumber(count)}
          </DiagramText>
          <DiagramText x={numberX} y="15" size={9} look="figure">
            {t('exploration.charts.ruleStats.pctOfConnections', { pct: Math.round(share * 100) })}
          </DiagramText>
        </g>
      ))}
    </>
  );
}

/** What is cut stands whole in the tip. */
function FittedText({ x, y, text, room, onTip }: { x: number; y: number; text: string; room: TextRoom; onTip: OnTip }) {
  const { size, isMono = false } = room;
  // Monospaced text is fitted to a room narrowed by MOST_GROWTH, so it is cut sooner than other
  // text would be.
  const fitted = fitText(text, isMono ? { ...room, width: room.width / MOST_GROWTH } : room);
  // An uncut text yields false, and spreading false adds no props, so only shortened texts react
  // to the pointer.
  const handlers = fitted !== text && { onPointerEnter: () => onTip(text), onPointerLeave: () => onTip(null) };
  return (
    <DiagramText x={x} y={y} size={size} look={isMono ? 'figure' : undefined} isTight={!isMono} {...handlers}>
      {fitted}
    </DiagramText>
  );
}
