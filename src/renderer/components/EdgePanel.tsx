import type { ReactNode } from 'react';
import { useEdgeHover } from '../lib/edge-hover.ts';
import './EdgePanel.css';

/** Slides in from its edge while the pointer or the focus is there. */
export function EdgePanel({ edge, children }: { edge: 'left' | 'bottom' | 'top'; children: ReactNode }) {
  const { visible, reveal, scheduleHide } = useEdgeHover();
  return (
    <>
      <div className="vr-edge-strip" data-edge={edge} onPointerEnter={reveal} onPointerLeave={scheduleHide} />
      {/* biome-ignore lint/a11y/noStaticElementInteractions: a frame that follows what happens inside */}
      <div
        className="vr-edge-panel"
        data-edge={edge}
        data-visible={visible || undefined}
        onPointerEnter={reveal}
        onPointerLeave={scheduleHide}
        onFocus={reveal}
        onBlur={scheduleHide}
      >
        {children}
      </div>
    </>
  );
}
