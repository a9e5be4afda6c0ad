import { memo } from 'react';
import { useCountText } from '../../../providers/use-count-text.ts';
import { DiagramText } from '../drawing/DiagramText.tsx';
import type { ColorBucket } from '../records/record-colors.ts';
import { arcPath, type GroupSpan } from './chord-layout.ts';
import { COUNT_SIZE, LABEL_SIZE, labelSpans } from './label-room.ts';

export interface GroupArcsProps {
  spans: readonly GroupSpan[];
  /** One of the screen, in units of the drawing. */
  pixel: number;
  /** The value of the group that stands out. */
  litGroup: string | null;
  onPoint: (group: ColorBucket | null) => void;
  onPick: (value: string) => void;
}

/** The groups as bands round their records, with their names. */
export const GroupArcs = memo(
  function GroupArcs({ spans, pixel, litGroup, onPoint, onPick }: GroupArcsProps) {
    const countText = useCountText();
    const { labels, hasCounts } = labelSpans(spans, pixel);
    const labelOf = new Map(labels.map((label) => [label.span, label]));
    return spans.map((span) => {
      const { bucket } = span;
      const label = labelOf.get(span);
      // Records without a value have nothing to filter by.
      const handlers = bucket.id !== '' && {
        className: 'vr-diagram-pick',
        onPointerEnter: () => onPoint(bucket),
        onPointerLeave: () => onPoint(null),
        onClick: () => onPick(bucket.id),
      };
      return (
        <g key={bucket.id} data-faded={(litGroup !== null && litGroup !== bucket.id) || undefined} {...handlers}>
          <path className="vr-chord-arc" d={arcPath(span)} fill={bucket.color} />
          {label && (
            <g textAnchor={label.anchor} data-above={(hasCounts && label.isAbove) || undefined}>
              <DiagramText x={label.x} y={label.y + 4} size={LABEL_SIZE} hasHalo>
                {label.text}
              </DiagramText>
              {hasCounts && (
                <DiagramText className="vr-chord-count" x={label.x} y={label.y + 4} size={COUNT_SIZE} look="figure">
                  {countText('exploration.charts.common.recordCount', bucket.count)}
                </DiagramText>
              )}
            </g>
          )}
        </g>
      );
    });
  },
  // A click does the same for the same groups, though its handler is new with each move of the pointer.
  (before, after) => before.spans === after.spans && before.litGroup === after.litGroup && before.pixel === after.pixel,
);
