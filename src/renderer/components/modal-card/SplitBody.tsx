import { type KeyboardEvent, type ReactNode, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useVerticalDrag } from '../../lib/use-vertical-drag.ts';
import { clampShare, PANEL_MAX, PANEL_MIN, PANEL_START, PANEL_STEP } from './panel-share.ts';

export function SplitBody({ panel, children }: { panel?: ReactNode; children: ReactNode }) {
  const { t } = useTranslation();
  const area = useRef<HTMLDivElement>(null);
  const [share, setShare] = useState(PANEL_START);

  const onPointerDown = useVerticalDrag(() => {
    const height = area.current?.clientHeight ?? 0;
    if (height === 0) return;
    return { move: (distance) => setShare(clampShare(share - (distance / height) * 100)) };
  });
  const onKeyDown = (event: KeyboardEvent) => {
    const step = { ArrowUp: PANEL_STEP, ArrowDown: -PANEL_STEP }[event.key];
    if (!step) return;
    event.preventDefault();
    setShare((before) => clampShare(before + step));
  };
  return (
    <div ref={area} className="vr-modal-split">
      <div className="vr-modal-body">{children}</div>
      {panel && (
        <>
          {/* biome-ignore lint/a11y/useSemanticElements: a rule can't be dragged */}
          <div
            role="separator"
            tabIndex={0}
            aria-orientation="horizontal"
            aria-label={t('ui.modalCard.resize')}
            title={t('ui.modalCard.resize')}
            aria-valuemin={PANEL_MIN}
            aria-valuemax={PANEL_MAX}
            aria-valuenow={share}
            className="vr-modal-splitter"
            onPointerDown={onPointerDown}
            onKeyDown={onKeyDown}
          />
          <div className="vr-modal-panel" style={{ height: `${share}%` }}>
            {panel}
          </div>
        </>
      )}
    </div>
  );
}
