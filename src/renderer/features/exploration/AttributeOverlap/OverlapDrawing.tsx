/*
 * Draws the finished overlap layout as SVG: a band, axis lines, ribbons, and on each axis the
 * values as bars with labels. The layout brings all positions, so this code only decides what is
 * in view and how labels are set. Bars act as buttons that report their tip and their values to
 * the handlers. Two memos keep scrolling cheap: the drawing renders again only for a new layout,
 * part or mode, and the ribbons only for new ribbons.
 */
import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import { DiagramText } from '../diagrams/DiagramText.tsx';
import { fitText } from '../diagrams/fit-text.ts';
import type { OverlapLayout } from './lay-out-overlap.ts';
import { NODE_WIDTH, type OverlapNode } from './overlap-geometry.ts';
import type { Part } from './use-part-in-view.ts';

const BADGE = { x: 38, radius: 11 };
/**
 * Used both to draw a label and to measure what fits, so the two agree.
 */
const LABEL_SIZE = 11.5;
/**
 * The shift moves a label 5 units inwards from its axis, so that it doesn't run out of the drawing
 * at the edge.
 */
const FIRST = { anchor: 'start', shift: 5 } as const;
const INNER = { anchor: 'middle', shift: 0 } as const;
const LAST = { anchor: 'end', shift: -5 } as const;

export interface OverlapDrawingProps {
  layout: OverlapLayout;
  /** Only there values have a bar and a label: thousands of them take seconds. */
  inView: Part;
  /**
   * With two entities, sides A and B get badges and a bar's name gives both counts.
   */
  isCompared: boolean;
  /**
   * Called with null when the pointer leaves a bar.
   */
  onTip: (text: string | null) => void;
  /** With all forms in which the records hold the value. */
  onPick: (fieldId: string, values: readonly string[]) => void;
}

/**
 * The handlers of the last render that went through stay in use, so a handler may only change what
 * it does together with the layout, the part or the mode.
 */
export const OverlapDrawing = memo(
  function OverlapDrawing({ layout, inView, isCompared, onTip, onPick }: OverlapDrawingProps) {
    const { axes, ribbons, bandPath, axisTop, axisBottom, badgeY, viewTop, viewHeight, width } = layout;
    // The part is given in fractions of the view. From 0.2 to 0.5 of a height of 1000 starting at
    // 0, a bar counts if it reaches below 200 and begins above 500, so one that is cut by the edge
    // is still drawn.
    const isInView = ({ top, bottom }: OverlapNode) =>
      bottom >= viewTop + inView.from * viewHeight && top <= viewTop + inView.to * viewHeight;
    return (
      <>
        {bandPath && <path className="vr-overlap-band" d={bandPath} />}
        <path className="vr-overlap-lines" d={axes.map(({ x }) => `M${x} ${axisTop}V${axisBottom}`).join('')} />
        <Ribbons ribbons={ribbons} />
        {axes.map(({ id, x, labelRoom, nodes }, axis) => {
          // Axes out of view are skipped here and not filtered out beforehand, because the index
          // below has to tell which axes are the outermost of the whole layout.
          if (inView.across && (x < inView.across.from * width || x > inView.across.to * width)) return null;
          // Labels of the outermost axes reach inwards.
          const { anchor, shift } = axis === 0 ? FIRST : axis === axes.length - 1 ? LAST : INNER;
          return (
            <g key={id} textAnchor={anchor}>
              {nodes.filter(isInView).map((node) => (
                <ValueNode
                  key={node.key}
                  node={node}
                  labelX={node.x + shift}
                  labelRoom={labelRoom}
                  isCompared={isCompared}
                  onTip={onTip}
                  onPick={() => onPick(id, node.filterValues)}
                />
              ))}
            </g>
          );
        })}
        {isCompared &&
          (['A', 'B'] as const).map((side) => (
            <g key={side} className="vr-overlap-badge" data-compare-side={side} textAnchor="middle">
              <circle cx={BADGE.x} cy={badgeY[side]} r={BADGE.radius} />
              <DiagramText x={BADGE.x} y={badgeY[side] + 4} size={11} isTight>
                {side}
              </DiagramText>
            </g>
          ))}
      </>
    );
  },
  // The handlers are new each time, but do the same for the same drawing.
  (before, after) =>
    before.layout === after.layout && before.inView === after.inView && before.isCompared === after.isCompared,
);

/**
 * Has a memo of its own because scrolling changes only the part in view: the ribbons array is then
 * the same, and none of its paths are compared again.
 */
const Ribbons = memo(function Ribbons({ ribbons }: { ribbons: OverlapLayout['ribbons'] }) {
  return ribbons.map(({ side, width, d }, at) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: they have neither names nor states
    <path key={at} className="vr-overlap-ribbon" data-compare-side={side} d={d} strokeWidth={width} />
  ));
});

function ValueNode({
  node,
  labelX,
  labelRoom,
  isCompared,
  onTip,
  onPick,
}: {
  /**
   * Its a and b are the counts of the two sides; with a single entity only a is shown.
   */
  node: OverlapNode;
  labelX: number;
  /**
   * The width a label may take before fitText shortens it.
   */
  labelRoom: number;
  isCompared: boolean;
  onTip: (text: string | null) => void;
  onPick: () => void;
}) {
  const { t } = useTranslation();
  const { key, kind, a, b, x, top, center, height } = node;
  // An empty key stands for records with an empty value, which would leave a bar without label or
  // name, so it gets a translated text.
  const value = key === '' ? t('exploration.charts.attributeOverlap.emptyValue') : node.value;
  // Serves as the accessible name and as the tip, and holds the value in full even where the label
  // is cut.
  const name = isCompared
    ? t('exploration.charts.attributeOverlap.nodeTitle', { value, a, b })
    : t('exploration.charts.attributeOverlap.nodeTitleSingle', { value, count: a });
  return (
    // biome-ignore lint/a11y/useSemanticElements: a drawing holds no buttons of the page's kind
    <g
      role="button"
      tabIndex={0}
      aria-label={name}
      className="vr-overlap-node"
      data-kind={kind}
      data-blank={key === '' || undefined}
      onPointerEnter={() => onTip(name)}
      onPointerLeave={() => onTip(null)}
      onClick={onPick}
      onKeyDown={(event) => {
        // A g element gets no clicks from the keyboard, so the two keys that press a real button
        // are handled here.
        if (event.key !== 'Enter' && event.key !== ' ') return;
        // Otherwise the space bar would scroll the page as well.
        event.preventDefault();
        onPick();
      }}
    >
      <rect x={x - NODE_WIDTH / 2} y={top} width={NODE_WIDTH} height={height} rx="2" />
      <DiagramText x={labelX} y={center + 4} size={LABEL_SIZE} isTight hasHalo>
        {fitText(value, { width: labelRoom, size: LABEL_SIZE })}
      </DiagramText>
    </g>
  );
}
