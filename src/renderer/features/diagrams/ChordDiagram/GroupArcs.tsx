/*
 * Draws a coloured band for each group and, where there is room, its name and size. The spans come
 * from the circle layout; labelSpans decides which get a label and whether sizes are shown at all,
 * and bands without a label still answer the pointer. As the component is memoized, it redraws
 * only when a prop changes by reference or its own hooks ask for it.
 */
import { memo } from 'react';
import { useCountText } from '../../../providers/use-count-text.ts';
import { DiagramText } from '../drawing/DiagramText.tsx';
import type { OnMark } from '../pointer/use-pointer.ts';
import type { ColorBucket } from '../records/record-colors.ts';
import { arcPath, type GroupSpan } from './chord-layout.ts';
import { COUNT_SIZE, LABEL_SIZE, labelSpans } from './label-room.ts';

export interface GroupArcsProps {
  spans: readonly GroupSpan[];
  /** One of the screen, in units of the drawing. */
  pixel: number;
  /** The value of the group that stands out. */
  litGroup: string | null;
  on: OnMark<{ group: ColorBucket }>;
}

/** The groups as bands round their records, with their names. */
export const GroupArcs = memo(function GroupArcs({ spans, pixel, litGroup, on }: GroupArcsProps) {
  const countText = useCountText();
  const sizeText = (count: number) => countText('exploration.charts.common.recordCount', count);
  const { labels, hasCounts } = labelSpans(spans, sizeText, pixel);
  // Labels hold the same span objects that were passed in, so identity finds them again; a span
  // whose label was left out yields undefined.
  const labelOf = new Map(labels.map((label) => [label.span, label]));
  return spans.map((span) => {
    const { bucket } = span;
    const label = labelOf.get(span);
    // Compared with null because '' is a real group, that of the records without a value.
    const isFaded = litGroup !== null && litGroup !== bucket.id;
    // Records without a value have nothing to filter by.
    const handlers = bucket.id !== '' && on({ group: bucket });
    // Where handlers is false, spreading it adds no props.
    return (
      <g key={bucket.id} data-faded={isFaded || undefined} {...handlers}>
        <path className="vr-chord-arc" d={arcPath(span)} fill={bucket.color} />
        {label && (
          <g textAnchor={label.anchor} data-above={(hasCounts && label.isAbove) || undefined}>
            <DiagramText x={label.x} y={label.y + 4} size={LABEL_SIZE} hasHalo>
              {label.text}
            </DiagramText>
            {hasCounts && (
              <DiagramText className="vr-chord-count" x={label.x} y={label.y + 4} size={COUNT_SIZE} look="figure">
                {sizeText(bucket.count)}
              </DiagramText>
            )}
          </g>
        )}
      </g>
    );
  });
});
