/*
 * Compares the consistency values of two entities and shows the verdict above bars that ribbons
 * join. The values go through compareConsistency, whose verdict fills the box and whose keys
 * placeBars turns into coordinates; the components below only draw these. Since the values come
 * from the entity and not from shownRecords, the table's filter changes nothing here.
 */
import { Check, TriangleAlert } from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { ConsistencyValue } from '../../../../../shared/record-fields.ts';
import { CompareSlot } from '../../../../components/CompareSlot.tsx';
import { DiagramFooter } from '../../../../components/diagram-card/DiagramFooter.tsx';
import { translatedRule } from '../../../../connection/rule-texts.ts';
import { useCountText } from '../../../../providers/use-count-text.ts';
import { sidesLegend } from '../../../diagrams/drawing/sides-legend.ts';
import type { CompareInput } from '../compare-input.ts';
import { BAR_WIDTH, type Bar, type BarPlaces, CANVAS_WIDTH, COLUMNS, placeBars } from './bars.ts';
import './ConsistencyCheck.css';
import { compareConsistency, type Verdict } from './consistency.ts';

/**
 * One list for all renders: a new one each time would count as changed input and make both memos
 * below run again.
 */
const NO_VALUES: readonly ConsistencyValue[] = [];

/** Whether the profile's consistency rules keep two entities apart, and by which values. */
export function ConsistencyCheck({ sides: [a, b] }: CompareInput) {
  const { t } = useTranslation();
  // The engine answers null for an entity that its rules read nothing off.
  const valuesA = a.entity.consistencyValues ?? NO_VALUES;
  // Null becomes an empty list, so a side without values simply has no bars and the other is still
  // drawn.
  const valuesB = b.entity.consistencyValues ?? NO_VALUES;
  const { keys, verdict } = useMemo(() => compareConsistency(valuesA, valuesB), [valuesA, valuesB]);
  // Keys are translated before the layout, because it measures the labels by the length of the
  // text that is shown.
  const places = useMemo(
    () => placeBars(keys.map((compared) => ({ ...compared, key: translatedRule(compared.key, t) }))),
    [keys, t],
  );
  // Without a bar on either side the drawing and its legend go, but the verdict stays.
  const isEmpty = places.a.length + places.b.length === 0;
  return (
    <>
      <div className="vr-consistency">
        <VerdictBox verdict={verdict} />
        {!isEmpty && <Bars places={places} label={t(`exploration.charts.consistency.aria.${verdict}`)} />}
      </div>
      {isEmpty ? (
        <DiagramFooter description={t('exploration.charts.consistency.noValues')} />
      ) : (
        <DiagramFooter
          legend={[
            ...sidesLegend(a.name, b.name),
            { label: t('exploration.charts.consistency.legend.agrees'), mark: <RibbonMark agrees /> },
            { label: t('exploration.charts.consistency.legend.conflict'), mark: <RibbonMark agrees={false} /> },
          ]}
        />
      )}
    </>
  );
}

function VerdictBox({ verdict }: { verdict: Verdict }) {
  const { t } = useTranslation();
  // Every verdict other than a conflict gets the tick.
  const Icon = verdict === 'conflict' ? TriangleAlert : Check;
  return (
    <div className="vr-verdict" data-verdict={verdict}>
      <Icon aria-hidden />
      <div>
        <b>{t(`exploration.charts.consistency.verdict.${verdict}.title`)}</b>
        <p>{t(`exploration.charts.consistency.verdict.${verdict}.detail`)}</p>
      </div>
    </div>
  );
}

/**
 * Carries the same attribute as the ribbons. React writes false out for data attributes, so both
 * states can be told apart in the styles.
 */
function RibbonMark({ agrees }: { agrees: boolean }) {
  return <span className="vr-consistency-mark" data-agrees={agrees} />;
}

/**
 * Ribbons come first so that the bars are painted over their ends. The slot marks are HTML on top
 * of the drawing, placed in percent of its width so that they move with it when it scales: 192 of
 * 900 is 21.3%.
 */
function Bars({ places: { height, a, b, ribbons, badgeX }, label }: { places: BarPlaces; label: string }) {
  return (
    <div className="vr-consistency-bars">
      <svg viewBox={`0 0 ${CANVAS_WIDTH} ${height}`} role="img" aria-label={label}>
        <title>{label}</title>
        {ribbons.map(({ id, agrees, path }) => (
          <path key={id} d={path} className="vr-consistency-ribbon" data-agrees={agrees} />
        ))}
        <Column bars={a} side="A" />
        <Column bars={b} side="B" />
      </svg>
      {(['A', 'B'] as const).map((side) => (
        <span key={side} style={{ left: `${(badgeX[side] / CANVAS_WIDTH) * 100}%` }}>
          <CompareSlot side={side} size="small" />
        </span>
      ))}
    </div>
  );
}

/**
 * Labels reach away from the ribbons: those of A end 12 left of their bars, those of B start 12
 * right of theirs. A bar for many values shows how many there are in place of a value.
 */
function Column({ bars, side }: { bars: readonly Bar[]; side: 'A' | 'B' }) {
  const countText = useCountText();
  const x = COLUMNS[side];
  // As JSON the key and value can't run together: "a" with "bc" differs from "ab" with "c".
  return bars.map(({ key, value, overflow, top, bottom }) => (
    <g key={JSON.stringify([key, value])} textAnchor={side === 'A' ? 'end' : 'start'}>
      <rect
        x={x.bars}
        y={top}
        width={BAR_WIDTH}
        height={bottom - top}
        rx="2"
        fill={`var(--vr-compare-${side.toLowerCase()})`}
      />
      <text x={x.label} y={(top + bottom) / 2} dominantBaseline="central">
        <tspan className="vr-consistency-key">{`${key}: `}</tspan>
        {overflow > 0 ? countText('exploration.charts.consistency.moreValues', overflow) : value}
      </text>
    </g>
  ));
}
