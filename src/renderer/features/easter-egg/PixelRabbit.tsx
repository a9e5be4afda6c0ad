/*
 * Draws the rabbit as an SVG from character bitmaps: a body, and below it the legs, tucked or
 * stretched. The stretched legs are rendered only while it hops.
 */
import './PixelRabbit.css';
import { type Bitmap, runsOf } from './pixels.ts';
import { LEGS_STRETCHED, LEGS_TUCKED, RABBIT_BODY, RABBIT_PALETTE } from './rabbit.ts';

const WIDTH = 15;
const HEIGHT = 13;

/**
 * The width follows from the height at 15 to 13, so a height of 26 gives a width of 30.
 */
export function PixelRabbit({ height, hopping }: { height: number; hopping: boolean }) {
  return (
    <svg
      className="vr-pixel-rabbit"
      width={(height * WIDTH) / HEIGHT}
      height={height}
      viewBox={`0 0 ${WIDTH} ${HEIGHT}`}
      shapeRendering="crispEdges"
      data-pixel-rabbit=""
      data-hopping={hopping || undefined}
      aria-hidden="true"
    >
      <Pixels bitmap={RABBIT_BODY} top={0} />
      <g className="vr-rabbit-legs-tucked">
        <Pixels bitmap={LEGS_TUCKED} top={RABBIT_BODY.length} />
      </g>
      {hopping && (
        <g className="vr-rabbit-legs-stretched">
          <Pixels bitmap={LEGS_STRETCHED} top={RABBIT_BODY.length} />
        </g>
      )}
    </svg>
  );
}

/**
 * One rectangle for each run rather than for each pixel; `top` moves the legs below the rows of
 * the body.
 */
function Pixels({ bitmap, top }: { bitmap: Bitmap; top: number }) {
  const palette: { [character: string]: string } = RABBIT_PALETTE;
  return runsOf(bitmap).map(({ character, x, y, width }) => (
    <rect key={`${x} ${y}`} x={x} y={top + y} width={width} height={1} fill={palette[character]} />
  ));
}
