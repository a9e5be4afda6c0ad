/*
 * Draws two small light displays on canvases to set one process beside many concurrent ones. A
 * brightness function maps a cell and a time to an opacity, and the shared canvas component calls
 * it for each cell on each frame. When looping isn't allowed, the time is null and one still frame
 * is drawn.
 */
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useMayLoop } from '../../../lib/use-may-loop.ts';

/** How bright a cell is after so many seconds; null: while nothing may move. */
type Brightness = (cell: number, seconds: number | null) => number;

/**
 * Sets both the number of random delays and the number of cells drawn, so each cell finds a delay
 * at its index.
 */
const GRID_CELLS = 84;

/** One light that wanders, above many that shine at once. */
export function ConcurrencyViz() {
  const { t } = useTranslation();
  // Made once and kept in state: a new function on each render would shuffle the delays and
  // restart the drawing effect, which depends on it.
  const [gridBrightness] = useState(() => allAtOnce(Array.from({ length: GRID_CELLS }, () => Math.random() * 1.5)));
  return (
    <div className="vr-concurrency">
      <p className="vr-overline">
        {t('batch.cta.viz.thisPreview')}
        <span>{t('batch.cta.viz.oneProcess')}</span>
      </p>
      <Cells cells={10} columns={10} height={14} brightness={oneAtATime} />
      <p className="vr-overline" data-accent>
        {t('batch.cta.viz.vandrelAws')}
        <span>{t('batch.cta.viz.concurrent')}</span>
      </p>
      <Cells cells={GRID_CELLS} columns={12} height={18} brightness={gridBrightness} />
    </div>
  );
}

/**
 * Each cell lags 0.2 s behind the one before, so ten cells fill the 2 s cycle and the light goes
 * round without a pause. It rises during the first 6% of the cycle and fades until 14%, between
 * 0.12 and 1. Null gives phase 1, which is the dim 0.12.
 */
const oneAtATime: Brightness = (cell, seconds) => {
  const phase = seconds === null ? 1 : cyclePhase(seconds - cell * 0.2, 2);
  const light = phase < 0.06 ? phase / 0.06 : Math.max(0, (0.14 - phase) / 0.08);
  return 0.12 + 0.88 * light;
};

/**
 * The cosine swings the opacity between 0.16 and 1 every 1.3 s, shifted by the cell's own delay.
 */
const allAtOnce =
  (delays: readonly number[]): Brightness =>
  (cell, seconds) =>
    seconds === null ? 0.5 : 0.58 - 0.42 * Math.cos(2 * Math.PI * cyclePhase(seconds - delays[cell]!, 1.3));

/**
 * The remainder keeps the sign of its dividend in JavaScript, hence the second one: -0.2 s in a
 * cycle of 2 s becomes 1.8 and then 0.9, not -0.1.
 */
const cyclePhase = (seconds: number, cycle: number) => (((seconds % cycle) + cycle) % cycle) / cycle;

const WIDTH = 260;
const GAP = 4;
const FRAME_MS = 80;

interface CellsProps {
  cells: number;
  columns: number;
  height: number;
  brightness: Brightness;
}

/** Drawn a few times a second: as animated elements, each with a layer of its own, they would slow the import down. */
function Cells({ cells, columns, height, brightness }: CellsProps) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const mayLoop = useMayLoop();
  // The last row has no gap below it: 84 cells in 12 columns are 7 rows, so 7 * (18 + 4) - 4 =
  // 150.
  const totalHeight = Math.ceil(cells / columns) * (height + GAP) - GAP;

  useEffect(() => {
    const element = canvas.current;
    const context = element?.getContext('2d');
    if (!element || !context) return;
    // The columns share the width with gaps only between them: (260 + 4) / 12 - 4 = 18.
    const width = (WIDTH + GAP) / columns - GAP;
    const draw = (seconds: number | null) => {
      // Replaces the transform instead of adding to it, so the scale doesn't grow with each frame.
      // Everything after it is in CSS pixels.
      context.setTransform(devicePixelRatio, 0, 0, devicePixelRatio, 0, 0);
      context.clearRect(0, 0, WIDTH, totalHeight);
      context.fillStyle = getComputedStyle(element).color;
      for (let cell = 0; cell < cells; cell++) {
        context.globalAlpha = brightness(cell, seconds);
        context.beginPath();
        const [column, row] = [cell % columns, Math.floor(cell / columns)];
        context.roundRect(column * (width + GAP), row * (height + GAP), width, height, 3);
        context.fill();
      }
    };
    if (!mayLoop) return draw(null);
    // A hidden canvas has no offsetParent, so its frames are skipped while the timer goes on.
    const timer = setInterval(() => element.offsetParent && draw(performance.now() / 1000), FRAME_MS);
    return () => clearInterval(timer);
  }, [cells, columns, height, totalHeight, brightness, mayLoop]);

  return (
    <canvas
      ref={canvas}
      width={WIDTH * devicePixelRatio}
      height={totalHeight * devicePixelRatio}
      style={{ width: WIDTH, height: totalHeight }}
      aria-hidden
    />
  );
}
