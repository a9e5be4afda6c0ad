/*
 * Draws the segments of an entity as a bar whose parts grow with their counts, and writes the
 * total and the counts beside it. Both go through `drawnSegments` first, so there are at most four
 * parts, the last of which may be the sum of the rest.
 */
import { useTranslation } from 'react-i18next';
import { useFormatters } from '../../../providers/LocaleProvider.tsx';
import { useCountText } from '../../../providers/use-count-text.ts';
import './CompositionBar.css';
import './cells.css';
import { type CompositionSegment, drawnSegments, OTHER } from './composition.ts';

/** From which datasets the records of an entity come, and how many from each. */
export function CompositionBar({
  segments,
  greyscale = false,
}: {
  segments: readonly CompositionSegment[];
  greyscale?: boolean;
}) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const countText = useCountText();
  const drawn = drawnSegments(segments);
  // The rest is summed rather than dropped, so this equals the sum over all `segments`: 4, 3, 2, 1
  // and 5 are drawn as 4, 3, 2 and 6, which still gives 15.
  const total = drawn.reduce((sum, { count }) => sum + count, 0);
  const sourceOf = ({ letter, title }: CompositionSegment) =>
    letter === OTHER ? t('exploration.charts.matchedTable.otherDatasets') : (title ?? letter);
  const letterOf = ({ letter }: CompositionSegment) =>
    letter === OTHER ? t('exploration.charts.matchedTable.otherShort') : letter;
  // The count is the flex share of a part, but at least 1, so that a segment with 0 records keeps
  // some width.
  return (
    <span className="vr-composition" data-greyscale={greyscale || undefined}>
      <span
        role="img"
        aria-label={drawn.map((segment) => `${sourceOf(segment)}: ${formatNumber(segment.count)}`).join(', ')}
      >
        {drawn.map((segment) => (
          <i
            key={segment.letter}
            data-slot={segment.slot ?? segment.letter}
            style={{ flexGrow: Math.max(segment.count, 1) }}
            title={countText('exploration.charts.matchedTable.compositionSegment', segment.count, {
              source: sourceOf(segment),
            })}
          />
        ))}
      </span>
      <span>
        {[
          countText('exploration.charts.matchedTable.recAbbrev', total),
          ...drawn.map((segment) => `${letterOf(segment)}·${formatNumber(segment.count)}`),
        ].join('  ')}
      </span>
    </span>
  );
}
