/*
 * Draws a small picture for each strategy: two groups of three records with a link between them.
 * An outline round both groups, or one round each, shows what stays together; for "assess" there
 * is none, and a small bar chart under the badge takes its place. The picture is decoration,
 * hidden from screen readers.
 */
import type { AutoResolveStrategy } from './run/report.ts';
import './StrategyPreview.css';

/**
 * Centres of the dots, the left group first and then the right. They are also the corners of the
 * two triangles in the path below, so both have to move together. The x values serve as React keys
 * and must differ.
 */
const RECORDS = [
  [52, 22],
  [42, 56],
  [88, 40],
  [152, 40],
  [196, 22],
  [200, 58],
];

/** What stays together: the outlines round both groups of records, or round each. */
const AREAS: Readonly<Record<AutoResolveStrategy, readonly string[]>> = {
  'keep-all': [
    'M29.5 52.3L39.5 18.3A13 13 0 0 1 52 9L196 9A13 13 0 0 1 208.9 20.6L212.9 56.6A13 13 0 0 1 199.8 71L41.8 69A13 13 0 0 1 29.5 52.3z',
  ],
  'reject-all': [
    'M29.5 52.3L39.5 18.3A13 13 0 0 1 57.8 10.4L93.8 28.4A13 13 0 0 1 92.3 52.3L46.3 68.3A13 13 0 0 1 29.5 52.3z',
    'M147.1 28L191.1 10A13 13 0 0 1 208.9 20.6L212.9 56.6A13 13 0 0 1 195.4 70.2L147.4 52.2A13 13 0 0 1 147.1 28z',
  ],
  assess: [],
};

/** How likely each level is, from different to the same. */
const SCORE_HEIGHTS = [2, 4, 6, 14, 9];
/**
 * An index into SCORE_HEIGHTS, so it marks the bar of height 14 and has to follow if the tallest
 * bar moves.
 */
const LIKELIEST = 3;

/** Two groups of records and the link under review between them, as the strategy leaves them. */
export function StrategyPreview({ strategy }: { strategy: AutoResolveStrategy }) {
  // The link is solid only for "keep-all". The bars stand on y = 74, 6 apart: the marked one
  // starts at x = 106 + 6 * 3 = 124 and y = 74 - 14 = 60. All five span 106 to 134, centred on the
  // badge at 120. Their heights serve as keys, so no two may be equal.
  return (
    <svg viewBox="0 0 240 80" aria-hidden className="vr-strategy-preview" data-strategy={strategy}>
      {AREAS[strategy].map((area) => (
        <path key={area} className="vr-strategy-area" d={area} />
      ))}
      <path className="vr-strategy-inner" d="M52 22L42 56L88 40zM152 40L196 22L200 58z" />
      <path
        className="vr-strategy-link"
        d="M88 40H152"
        strokeDasharray={strategy === 'keep-all' ? undefined : '4 3.5'}
      />
      {RECORDS.map(([x, y]) => (
        <circle key={x} className="vr-strategy-records" cx={x} cy={y} r={4.5} />
      ))}
      <circle className="vr-strategy-badge" cx={120} cy={40} r={9.5} />
      {strategy === 'keep-all' && <path d="m116.4 40.2 2.6 2.6 4.8-5.2" />}
      {strategy === 'reject-all' && <path d="m117.2 37.2 5.6 5.6m0-5.6-5.6 5.6" />}
      {strategy === 'assess' && (
        <>
          <path d="M120 34.6c.7 3.6 1.8 4.7 5.4 5.4-3.6.7-4.7 1.8-5.4 5.4-.7-3.6-1.8-4.7-5.4-5.4 3.6-.7 4.7-1.8 5.4-5.4z" />
          {SCORE_HEIGHTS.map((height, level) => (
            <rect
              key={height}
              x={106 + 6 * level}
              y={74 - height}
              width={4}
              height={height}
              rx={1}
              data-hit={level === LIKELIEST || undefined}
            />
          ))}
        </>
      )}
    </svg>
  );
}
