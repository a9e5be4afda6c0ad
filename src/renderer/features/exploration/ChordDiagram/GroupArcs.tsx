import { memo } from 'react';
import { useCountText } from '../../../lib/use-count-text.ts';
import { DiagramText } from '../diagrams/DiagramText.tsx';
import type { ColorBucket } from '../diagrams/record-colors.ts';
import { arcPath, CENTER, type GroupSpan } from './chord-layout.ts';
import { LABEL_SIZE, labelledSpans } from './label-room.ts';

export interface GroupArcsProps {
  spans: readonly GroupSpan[];
  /** The value of the group that stands out. */
  litGroup: string | null;
  onPoint: (group: ColorBucket | null) => void;
  onPick: (value: string) => void;
}

/** The groups as bands round their records, with their names. */
export const GroupArcs = memo(
  function GroupArcs({ spans, litGroup, onPoint, onPick }: GroupArcsProps) {
    const countText = useCountText();
    const labels = new Map(labelledSpans(spans).map(({ span, label }) => [span, label]));
    return spans.map((span) => {
      const { bucket } = span;
      const label = labels.get(span);
      // Lines under a label hang from it by the text's size; above the circle they stand on it.
      const isAbove = label?.anchor === 'middle' && label.y < CENTER.y;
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
            <g textAnchor={label.anchor} data-above={isAbove || undefined}>
              <DiagramText x={label.x} y={label.y + 4} size={LABEL_SIZE} hasHalo>
                {label.text}
              </DiagramText>
              <DiagramText className="vr-chord-count" x={label.x} y={label.y + 4} size={10} look="figure">
                {countText('exploration.charts.common.recordCount', bucket.count)}
              </DiagramText>
            </g>
          )}
        </g>
      );
    });
  },
  // The handlers are new with each move of the pointer, but do the same for the same groups.
  (before, after) => before.spans === after.spans && before.litGroup === after.litGroup,
);
