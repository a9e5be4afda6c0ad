/*
 * Draws a radar as SVG with HTML labels laid over it. The stored field ids go through
 * buildFingerprintModel, whose axes give both the shape and the labels, and whose counts feed the
 * pickers. A pick in a label replaces one id in the list and calls choose; the new ids come back
 * through the hook, and model, shape and labels are worked out again. Shape and labels take their
 * angles from the same function, which keeps a label at the end of its spoke.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { buildFingerprintModel, type FingerprintAxis } from '../../../../shared/fingerprint.ts';
import { DiagramFooter } from '../../../components/diagram-card/DiagramFooter.tsx';
import { classNames } from '../../../lib/class-names.ts';
import { useUsecaseText } from '../../../lib/usecase-text.ts';
import { useCountText } from '../../../providers/use-count-text.ts';
import type { DiagramInput } from '../diagram-input.ts';
import { DiagramSvg } from '../drawing/DiagramSvg.tsx';
import { DiagramText } from '../drawing/DiagramText.tsx';
import { AxisPicker } from './AxisPicker.tsx';
import './FingerprintRadar.css';
import { useFingerprintAxes } from './use-fingerprint-axes.ts';

const WIDTH = 1100;
const HEIGHT = 520;
/**
 * Lies 6 below half the height. A label point straight up is at 266 - 234 = 32, and one straight
 * down at 500.
 */
const MIDDLE = { x: 550, y: 266 };
const RADIUS = 180;
const FRAME_RADIUS = 216;
const LABEL_RADIUS = 234;
/** So many different values reach the rim. */
const SHELLS = 6;
/**
 * From this count on, the number in a label gets its own class.
 */
const MANY = 4;

/** How many different values the records of an entity hold for each of six attributes. */
export function FingerprintRadar({ entity, config }: DiagramInput) {
  const { t } = useTranslation();
  const [axisIds, choose] = useFingerprintAxes(entity.id, config);
  const { axes, distinctTrueByFieldId } = useMemo(
    () => buildFingerprintModel(entity, config, axisIds),
    [entity, config, axisIds],
  );
  const labels = axes.map((axis, at) => {
    const angle = angleOf(at, axes.length);
    return (
      // Not by its field: another one is chosen here, and the focus stays.
      <AxisLabel key={angle} axis={axis} angle={angle} schemaId={config.id}>
        <AxisPicker
          axis={at}
          axisIds={axisIds}
          config={config}
          counts={distinctTrueByFieldId}
          onPick={(fieldId) => choose(axisIds.with(at, fieldId))}
        />
      </AxisLabel>
    );
  });
  return (
    <>
      <div className="vr-radar">
        <DiagramSvg
          width={WIDTH}
          height={HEIGHT}
          label={t('exploration.charts.radar.ariaLabel', { id: entity.id })}
          hasGlow
          over={labels}
        >
          {axes.length === 0 ? (
            <DiagramText x={WIDTH / 2} y={HEIGHT / 2} size={13} look="message" textAnchor="middle">
              {t('exploration.charts.radar.noAttributes')}
            </DiagramText>
          ) : (
            <Shape values={axes.map(({ distinct }) => distinct)} />
          )}
        </DiagramSvg>
      </div>
      <DiagramFooter description={t('exploration.charts.radar.footer')} />
    </>
  );
}

/** The first axis points up, the others follow clockwise. */
const angleOf = (at: number, count: number) => -Math.PI / 2 + (2 * Math.PI * at) / count;

/**
 * In SVG y grows downwards, so a growing angle runs clockwise and -90 degrees points up.
 */
const pointAt = (angle: number, radius: number) => ({
  x: MIDDLE.x + radius * Math.cos(angle),
  y: MIDDLE.y + radius * Math.sin(angle),
});

/**
 * Two points give M1 2L3 4z, where the z draws the line back to the first one.
 */
const outline = (points: readonly { x: number; y: number }[]) => `M${points.map(({ x, y }) => `${x} ${y}`).join('L')}z`;

/**
 * Fixed at six corners however many axes the model returns, so it is worked out once.
 */
const FRAME = outline(Array.from({ length: 6 }, (_, corner) => pointAt(angleOf(corner, 6), FRAME_RADIUS)));

function Shape({ values }: { values: readonly number[] }) {
  const angles = values.map((_, at) => angleOf(at, values.length));
  // A value of 3 lies at 180 * 3 / 6 = 90, half way out. There is no cap here, so a value above
  // SHELLS would lie beyond the rim.
  const points = values.map((value, at) => pointAt(angles[at]!, (RADIUS * value) / SHELLS));
  const spokes = angles.map((angle) => {
    const { x, y } = pointAt(angle, RADIUS);
    return `M${MIDDLE.x} ${MIDDLE.y}L${x} ${y}`;
  });
  return (
    <>
      <path className="vr-radar-frame" d={FRAME} />
      {Array.from({ length: SHELLS }, (_, shell) => (shell + 1) / SHELLS).map((part) => (
        <circle key={part} className="vr-radar-shell" cx={MIDDLE.x} cy={MIDDLE.y} r={RADIUS * part} />
      ))}
      <path className="vr-radar-spokes" d={spokes.join('')} />
      <path className="vr-radar-shape" d={outline(points)} />
      {points.map(({ x, y }, at) => (
        <circle key={angles[at]} className="vr-radar-dot" cx={x} cy={y} r="3.5" />
      ))}
    </>
  );
}

/**
 * Writes distinctTrue, while the shape is drawn from distinct.
 */
function AxisLabel({
  axis: { field, distinctTrue },
  angle,
  schemaId,
  children,
}: {
  axis: FingerprintAxis;
  angle: number;
  schemaId: DiagramInput['config']['id'];
  children: React.ReactNode;
}) {
  const countText = useCountText();
  const { fieldLabel } = useUsecaseText(schemaId);
  const { x, y } = pointAt(angle, LABEL_RADIUS);
  const sideways = Math.cos(angle);
  // With six axes the cosines are about 0, 0.87, 0.87, 0, -0.87 and -0.87, which gives top, right,
  // right, bottom, left, left. The band of 0.3 round zero also takes in the tiny rounding rest
  // that cos leaves for a vertical axis.
  const side = sideways > 0.3 ? 'right' : sideways < -0.3 ? 'left' : y < MIDDLE.y ? 'top' : 'bottom';
  // The place is given in percent of the drawing's size. The top label has x 550 and y 32, which
  // makes left 50% and top 18 / 520, about 3.5%.
  return (
    <div
      className="vr-radar-label"
      data-side={side}
      style={{ left: `${(x / WIDTH) * 100}%`, top: `${((y - 14) / HEIGHT) * 100}%` }}
    >
      <b>
        {fieldLabel(field)}
        {children}
      </b>
      <span className={classNames(distinctTrue >= MANY && 'vr-radar-many')}>
        {countText('exploration.charts.radar.values', distinctTrue)}
      </span>
    </div>
  );
}
