/*
 * Draws the scale of shades to the right of the matrix, strongest on top, with a caption above and
 * a frame painted last around the steps. Its x comes from the same geometry as the grid, so it
 * moves right when many records widen the drawing. A few steps carry the number of rules they
 * stand for, scaled from maxCount.
 */
import { useTranslation } from 'react-i18next';
import { DiagramText } from '../drawing/DiagramText.tsx';
import { LEGEND_STEP_HEIGHT, LEGEND_STEPS, matrixGeometry, TOP } from './matrix-geometry.ts';

const WIDTH = 14;
/** The steps that tell their number. */
const NAMED = [0, 3, 7];

/** What the shades stand for. */
export function MatrixLegend({ records, maxCount }: { records: number; maxCount: number }) {
  const { t } = useTranslation();
  const { legendX: x } = matrixGeometry(records);
  return (
    <g>
      <DiagramText x={x} y="90" size={9.5} look="caption">
        {t('exploration.charts.matrix.legendEdges')}
      </DiagramText>
      {Array.from({ length: LEGEND_STEPS }, (_, step) => {
        // Falls from 1 at step 0 to 0 at step 7. With a maxCount of 7, steps 0, 3 and 7 read 7, 4
        // and 0.
        const strength = 1 - step / (LEGEND_STEPS - 1);
        const y = TOP + step * LEGEND_STEP_HEIGHT;
        return (
          <g key={strength}>
            <rect
              className="vr-matrix-cell"
              x={x}
              y={y}
              width={WIDTH}
              height={LEGEND_STEP_HEIGHT}
              fillOpacity={strength}
            />
            {NAMED.includes(step) && (
              <DiagramText x={x + WIDTH + 7} y={y + 15} size={10.5} look="figure">
                {Math.round(strength * maxCount)}
              </DiagramText>
            )}
          </g>
        );
      })}
      <rect
        className="vr-matrix-frame"
        x={x}
        y={TOP}
        width={WIDTH}
        height={LEGEND_STEPS * LEGEND_STEP_HEIGHT}
        stroke="var(--vr-border)"
      />
    </g>
  );
}
