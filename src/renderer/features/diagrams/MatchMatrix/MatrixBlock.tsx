/*
 * Frames one group of records on the matrix's diagonal and, when names are shown, writes its
 * shortened name twice: turned above the grid and right-aligned beside it. Every position comes
 * from the block's first and last row times CELL, shifted by the left edge and TOP. Both names
 * share one set of pointer handlers and one style, and differ in the room they are fitted to.
 */
import { inkOf } from '../../../lib/palette.ts';
import { cutText } from '../drawing/cut-text.ts';
import { DiagramText } from '../drawing/DiagramText.tsx';
import { fitText, ROOM_ABOVE_GRID } from '../drawing/fit-text.ts';
import type { OnMark } from '../pointer/use-pointer.ts';
import type { RecordBlock } from '../records/ranked-groups.ts';
import { CELL, TOP } from './matrix-geometry.ts';

const LONGEST_LABEL = 18;
const SIZE = 11;
const BESIDE_GRID = 10;

/** A group's square on the diagonal, with its name above and beside the grid. */
export function MatrixBlock({
  block,
  left,
  growth,
  hasNames,
  on,
}: {
  block: RecordBlock;
  left: number;
  /** Of the names, against the drawing. */
  growth: number;
  hasNames: boolean;
  on: OnMark<{ group: RecordBlock }>;
}) {
  const { start, end, color, label, isUnknown } = block;
  // Both ends belong to the block: rows 2 to 4 are 3 cells, a side of 39.
  const side = (end - start + 1) * CELL;
  const middle = start * CELL + side / 2;
  // Records without a value have nothing to filter by.
  const handlers = !isUnknown && on({ group: block });
  const name = cutText(label, LONGEST_LABEL);
  const text = { size: SIZE, style: { fill: inkOf(color) } };
  // Names are drawn larger by growth, so the room shrinks by it: at a growth of 2, 100 units hold
  // a text measured as 50.
  const fitted = (room: number) => fitText(name, { width: room / growth, size: SIZE });
  return (
    <>
      <rect
        className="vr-matrix-frame"
        x={left + start * CELL}
        y={TOP + start * CELL}
        width={side}
        height={side}
        stroke={color}
        strokeWidth={1.4}
        strokeOpacity={0.55}
      />
      {hasNames && (
        <g {...handlers}>
          <DiagramText {...text} transform={`translate(${left + middle} 92) rotate(-60)`}>
            {fitted(ROOM_ABOVE_GRID)}
          </DiagramText>
          <DiagramText {...text} x={left - BESIDE_GRID} y={TOP + middle} textAnchor="end" dominantBaseline="central">
            {fitted(left - BESIDE_GRID)}
          </DiagramText>
        </g>
      )}
    </>
  );
}
