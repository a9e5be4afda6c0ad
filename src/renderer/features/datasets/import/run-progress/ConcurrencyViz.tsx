import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useMayLoop } from '../../../../lib/use-may-loop.ts';

/** How bright a cell is at a moment of the cycle, from 0 to 1; null: while nothing may move. */
type Brightness = (cell: number, moment: number | null) => number;

const GRID_CELLS = 84;

/** One light that wanders, above many that shine at once. */
export function ConcurrencyViz() {
  const { t } = useTranslation();
  const [gridBrightness] = useState(() => allAtOnce(Array.from({ length: GRID_CELLS }, () => Math.random())));
  return (
    <div className="vr-concurrency">
      <p className="vr-overline">
        {t('batch.cta.viz.thisPreview')}
        <span>{t('batch.cta.viz.oneProcess')}</span>
      </p>
      <Cells cells={10} columns={10} height={14} cycleSeconds={2} brightness={oneAtATime} />
      <p className="vr-overline" data-accent>
        {t('batch.cta.viz.vandrelAws')}
        <span>{t('batch.cta.viz.concurrent')}</span>
      </p>
      <Cells cells={GRID_CELLS} columns={12} height={18} cycleSeconds={1.3} brightness={gridBrightness} />
    </div>
  );
}

const oneAtATime: Brightness = (cell, moment) => {
  const phase = moment === null ? 1 : (moment + 1 - cell / 10) % 1;
  const light = phase < 0.06 ? phase / 0.06 : Math.max(0, (0.14 - phase) / 0.08);
  return 0.12 + 0.88 * light;
};

const allAtOnce =
  (delays: readonly number[]): Brightness =>
  (cell, moment) =>
    moment === null ? 0.5 : 0.58 - 0.42 * Math.cos(2 * Math.PI * (moment - delays[cell]!));

const WIDTH = 260;
const GAP = 4;
const FRAMES_PER_SECOND = 12;

interface CellsProps {
  cells: number;
  columns: number;
  height: number;
  cycleSeconds: number;
  brightness: Brightness;
}

/**
 * A strip of film, drawn once and moved on frame by frame: the page has nothing to do for it, where drawing each frame,
 * or a layer for each cell, would take a third of an import's speed.
 */
function Cells({ cells, columns, height, cycleSeconds, brightness }: CellsProps) {
  const film = useRef<HTMLCanvasElement>(null);
  const mayLoop = useMayLoop();
  const frames = mayLoop ? Math.round(cycleSeconds * FRAMES_PER_SECOND) : 1;
  const frameHeight = Math.ceil(cells / columns) * (height + GAP);

  useEffect(() => {
    const context = film.current?.getContext('2d');
    if (!film.current || !context) return;
    film.current.width = WIDTH * devicePixelRatio;
    film.current.height = frames * frameHeight * devicePixelRatio; // which also clears it
    context.scale(devicePixelRatio, devicePixelRatio);
    context.fillStyle = getComputedStyle(film.current).color;
    const width = (WIDTH + GAP) / columns - GAP;
    for (let frame = 0; frame < frames; frame++) {
      for (let cell = 0; cell < cells; cell++) {
        const [column, row] = [cell % columns, Math.floor(cell / columns)];
        context.globalAlpha = brightness(cell, mayLoop ? frame / frames : null);
        context.beginPath();
        context.roundRect(column * (width + GAP), frame * frameHeight + row * (height + GAP), width, height, 3);
        context.fill();
      }
    }
  }, [cells, columns, height, frameHeight, frames, mayLoop, brightness]);

  return (
    <div className="vr-concurrency-cells" style={{ height: frameHeight - GAP }} aria-hidden>
      <canvas
        ref={film}
        style={{
          width: WIDTH,
          height: frames * frameHeight,
          animation: mayLoop ? `vr-film ${cycleSeconds}s steps(${frames}) infinite` : 'none',
        }}
      />
    </div>
  );
}
