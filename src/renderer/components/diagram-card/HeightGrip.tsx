import type { KeyboardEvent } from 'react';
import { useTranslation } from 'react-i18next';
import { useVerticalDrag } from '../../lib/use-vertical-drag.ts';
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
  const clamp = (next: number) => Math.min(Math.max(Math.round(next), min), max);

  const onPointerDown = useVerticalDrag(() => {
    const from = height ?? startHeight();
    if (from <= 0) return;
    let last: number | undefined;
    return {
      move: (distance) => {
        if (distance === 0 && last === undefined) return;
        last = clamp(from + distance);
        onChange(last, false);
      },
      end: () => {
        if (last !== undefined) onChange(last, true);
      },
    };
  });
  const onKeyDown = (event: KeyboardEvent) => {
    const step = { ArrowDown: HEIGHT_STEP, ArrowUp: -HEIGHT_STEP }[event.key];
    if (!step) return;
    event.preventDefault();
    onChange(clamp((height ?? startHeight()) + step), true);
  };
  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule can't be dragged
    <div
      role="separator"
      tabIndex={0}
      aria-orientation="horizontal"
      aria-label={t('ui.diagramCard.resize')}
      title={t('ui.diagramCard.resize')}
      aria-valuemin={min}
      aria-valuemax={max}
      aria-valuenow={height ?? undefined}
      className="vr-height-grip"
      data-capture-hide
      onPointerDown={onPointerDown}
      onKeyDown={onKeyDown}
      onDoubleClick={() => onChange(null, true)}
    />
  );
}
