/*
 * Stacks a scrollable body over an optional panel and lets the user move the border between them,
 * by dragging or in steps. The panel's share is a percentage kept in state, and both ways of
 * changing it go through the same clamp. Without a panel there is no grip either.
 */
import { type ReactNode, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { clamp } from '../../../shared/clamp.ts';
import { VerticalGrip } from '../VerticalGrip.tsx';

// The panel's part of the height that it shares with the body, in percent.
const PANEL_START = 50;
const PANEL_MIN = 15;
const PANEL_MAX = 85;
/** One press of an arrow key. */
const PANEL_STEP = 5;

/**
 * Rounds to whole percents and then limits: 62.4 gives 62, 9 gives 15 and 97 gives 85.
 */
function clampShare(share: number): number {
  return clamp(Math.round(share), PANEL_MIN, PANEL_MAX);
}

export function SplitBody({ panel, children }: { panel?: ReactNode; children: ReactNode }) {
  const { t } = useTranslation();
  const area = useRef<HTMLDivElement>(null);
  const [share, setShare] = useState(PANEL_START);

  const startDrag = () => {
    const height = area.current?.clientHeight ?? 0;
    // Without a height there is nothing to divide by, so no drag starts.
    if (height === 0) return;
    // `share` is the value from when the drag began, so `distance` counts from there too. Dragging
    // up is negative: from 50 in an area of 400, -100 gives 50 + 25 = 75.
    return { move: (distance: number) => setShare(clampShare(share - (distance / height) * 100)) };
  };
  return (
    <div ref={area} className="vr-modal-split">
      <div className="vr-modal-body">{children}</div>
      {panel && (
        <>
          <VerticalGrip
            label={t('ui.modalCard.resize')}
            value={share}
            min={PANEL_MIN}
            max={PANEL_MAX}
            startDrag={startDrag}
            onStep={(direction) =>
              setShare((before) => clampShare(before + (direction === 'up' ? PANEL_STEP : -PANEL_STEP)))
            }
            className="vr-modal-splitter"
          />
          <div className="vr-modal-panel" style={{ height: `${share}%` }}>
            {panel}
          </div>
        </>
      )}
    </div>
  );
}
