/*
 * Turns drags, arrow keys and double clicks on a grip into heights within the limits. It keeps no
 * height of its own: each change goes to onChange and comes back as a prop, with the save flag
 * telling a passing height from a final one.
 */
import { useTranslation } from 'react-i18next';
import { clamp } from '../../../shared/clamp.ts';
import { VerticalGrip } from '../VerticalGrip.tsx';
import './HeightGrip.css';

/** One press of an arrow key, in pixels. */
const HEIGHT_STEP = 20;

export type HeightGripProps = {
  height: number | null;
  min: number;
  max: number;
  /** How high the diagram is drawn now; 0 when it doesn't tell. */
  startHeight: () => number;
  onChange: (height: number | null, save: boolean) => void;
};

export function HeightGrip({ height, min, max, startHeight, onChange }: HeightGripProps) {
  const { t } = useTranslation();
  const within = (next: number) => clamp(Math.round(next), min, max);

  const startDrag = () => {
    // Fixed for the whole drag, so distances add to the starting height: from 300, a distance of
    // 50 gives 350 however often it is reported.
    const from = height ?? startHeight();
    // With no known height there is nothing to start from, so no drag begins.
    if (from <= 0) return;
    let last: number | undefined;
    return {
      move: (distance: number) => {
        // A press without movement must not turn the diagram's own height into a fixed one. Coming
        // back to 0 after a move does count.
        if (distance === 0 && last === undefined) return;
        last = within(from + distance);
        onChange(last, false);
      },
      end: () => {
        // Saved once at the end, and only if something moved.
        if (last !== undefined) onChange(last, true);
      },
    };
  };
  return (
    <VerticalGrip
      label={t('ui.diagramCard.resize')}
      value={height ?? undefined}
      min={min}
      max={max}
      startDrag={startDrag}
      onStep={(direction) => {
        const step = direction === 'down' ? HEIGHT_STEP : -HEIGHT_STEP;
        onChange(within((height ?? startHeight()) + step), true);
      }}
      onDoubleClick={() => onChange(null, true)}
      className="vr-height-grip"
      data-capture-hide
    />
  );
}
