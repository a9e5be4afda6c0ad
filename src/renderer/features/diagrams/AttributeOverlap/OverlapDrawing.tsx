import { memo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { textWidth } from '../../../lib/text-width.ts';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { DiagramText } from '../drawing/DiagramText.tsx';
import { fitText } from '../drawing/fit-text.ts';
import type { OverlapLayout } from './lay-out-overlap.ts';
import { LABEL_SIZE, labelRooms, NODE_GAP, NODE_WIDTH, type OverlapNode } from './overlap-geometry.ts';
import type { Part } from './use-part-in-view.ts';

const BADGE = { x: 38, radius: 11, gap: 4 };
/** On screen, in px. */
const READABLE_BADGE = 8;
/** On screen, in px: a smaller drawing has larger labels, as far as there is room between them. */
const READABLE = 9;
/** On screen, in px: a bar that is higher than the view bears its label so often that one is in view. */
const REPEATED = 340;
const FIRST = { anchor: 'start', shift: 5 } as const;
const INNER = { anchor: 'middle', shift: 0 } as const;
const LAST = { anchor: 'end', shift: -5 } as const;

export interface OverlapDrawingProps {
  layout: OverlapLayout;
  zoom: number;
  /** Only there values have a bar and a label: thousands of them take seconds. */
  inView: Part;
  isCompared: boolean;
  onTip: (text: string | null) => void;
  /** With all forms in which the records hold the value. */
  onPick: (fieldId: string, values: readonly string[]) => void;
}

export const OverlapDrawing = memo(
  function OverlapDrawing({ layout, zoom, inView, isCompared, onTip, onPick }: OverlapDrawingProps) {
    const { axes, ribbons, bandPath, axisTop, axisBottom, badgeY } = layout;
    const labelSize = Math.max(LABEL_SIZE, READABLE / zoom);
    const labelWidths = labelRooms(axes, labelSize / LABEL_SIZE);
    const badgeRadius = Math.max(
      BADGE.radius,
      Math.min(READABLE_BADGE / zoom, Math.abs(badgeY.B - badgeY.A) / 2 - BADGE.gap),
    );
    const badgeX = Math.max(BADGE.x, badgeRadius + BADGE.gap);
    // It stays when it is scrolled away: without the focus, the keys would no longer scroll back. It is set at once, as a
    // scroll may follow at once.
    const [focused, setFocused] = useState<{ id: string; key: string } | null>(null);
    const isDrawn = (id: string, { key, top, bottom }: OverlapNode) =>
      (bottom >= inView.from && top <= inView.to) || (id === focused?.id && key === focused.key);
    return (
      <>
        {bandPath && <path className="vr-overlap-band" d={bandPath} />}
        <path className="vr-overlap-lines" d={axes.map(({ x }) => `M${x} ${axisTop}V${axisBottom}`).join('')} />
        <Ribbons ribbons={ribbons} />
        {axes.map(({ id, nodes }, axis) => {
          // Labels of the outermost axes reach inwards.
          const { anchor, shift } = axis === 0 ? FIRST : axis === axes.length - 1 ? LAST : INNER;
          return (
            <g key={id} textAnchor={anchor}>
              {nodes
                .filter((node) => isDrawn(id, node))
                .map((node) => (
                  <ValueNode
                    key={node.key}
                    node={node}
                    labelX={node.x + shift}
                    labelWidth={labelWidths[axis]!}
                    labelSize={labelSize}
                    labelStep={REPEATED / zoom}
                    isCompared={isCompared}
                    onTip={onTip}
                    onFocus={() => setFocused({ id, key: node.key })}
                    onPick={() => onPick(id, node.filterValues)}
                  />
                ))}
            </g>
          );
        })}
        {isCompared &&
          (['A', 'B'] as const).map((side) => (
            <g key={side} className="vr-overlap-badge" data-compare-side={side} textAnchor="middle">
              <circle cx={badgeX} cy={badgeY[side]} r={badgeRadius} />
              <DiagramText x={badgeX} y={badgeY[side] + 0.36 * badgeRadius} size={badgeRadius} isTight>
                {side}
              </DiagramText>
            </g>
          ))}
      </>
    );
  },
  // The handlers are new each time, but do the same for the same drawing.
  (before, after) =>
    before.layout === after.layout &&
    before.zoom === after.zoom &&
    before.inView === after.inView &&
    before.isCompared === after.isCompared,
);

const Ribbons = memo(function Ribbons({ ribbons }: { ribbons: OverlapLayout['ribbons'] }) {
  return ribbons.map(({ side, width, d }, at) => {
    const shape = width === null ? { 'data-area': true } : { strokeWidth: width };
    // biome-ignore lint/suspicious/noArrayIndexKey: they have neither names nor states
    return <path key={at} {...shape} className="vr-overlap-ribbon" data-compare-side={side} d={d} />;
  });
});

function ValueNode({
  node,
  labelX,
  labelWidth,
  labelSize,
  labelStep,
  isCompared,
  onTip,
  onFocus,
  onPick,
}: {
  node: OverlapNode;
  labelX: number;
  /** At most. */
  labelWidth: number;
  labelSize: number;
  labelStep: number;
  isCompared: boolean;
  onTip: (text: string | null) => void;
  onFocus: () => void;
  onPick: () => void;
}) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const { key, kind, a, b, x, top, center, height } = node;
  const value = key === '' ? t('exploration.charts.attributeOverlap.emptyValue') : node.value;
  const name = isCompared
    ? t('exploration.charts.attributeOverlap.nodeTitle', { value, a: formatNumber(a), b: formatNumber(b) })
    : t('exploration.charts.attributeOverlap.nodeTitleSingle', {
        count: a,
        replace: { value, count: formatNumber(a) },
      });
  const mostSize = Math.min(0.85 * (height + NODE_GAP), labelWidth / textWidth(value, { size: 1.01 }));
  const size = Math.max(LABEL_SIZE, Math.min(labelSize, mostSize));
  const label = fitText(value, { width: labelWidth, size });
  const mark = (
    <>
      <rect x={x - NODE_WIDTH / 2} y={top} width={NODE_WIDTH} height={height} rx="2" />
      {labelPlaces(height, labelStep).map((place) => (
        <DiagramText key={place} x={labelX} y={center + place + 0.35 * size} size={size} isTight hasHalo>
          {label}
        </DiagramText>
      ))}
    </>
  );
  const pointed = { onPointerEnter: () => onTip(name), onPointerLeave: () => onTip(null) };
  // The records table knows no filter for what isn't there.
  if (key === '')
    return (
      <g {...pointed} className="vr-overlap-node" data-kind={kind} data-blank>
        {mark}
      </g>
    );
  return (
    // biome-ignore lint/a11y/useSemanticElements: a drawing holds no buttons of the page's kind
    <g
      {...pointed}
      role="button"
      tabIndex={0}
      aria-label={name}
      className="vr-overlap-node"
      data-kind={kind}
      onFocus={onFocus}
      onClick={onPick}
      onKeyDown={(event) => {
        if (event.key !== 'Enter' && event.key !== ' ') return;
        event.preventDefault();
        onPick();
      }}
    >
      {mark}
    </g>
  );
}

/** From the middle of a bar: each label stands in the middle of an equal part, so that none is far from an end. */
function labelPlaces(height: number, step: number): number[] {
  const count = Math.ceil(height / step);
  return Array.from({ length: count }, (_, at) => ((at + 0.5) / count - 0.5) * height);
}
