import type { ReactNode } from 'react';
import './AutoHideShell.css';
import { useEdgeHover } from '../lib/edge-hover.ts';

/** The page has the whole window; sidebar and status bar slide in from their edges. */
export function AutoHideShell({
  sidebar,
  statusBar,
  children,
}: Record<'sidebar' | 'statusBar' | 'children', ReactNode>) {
  return (
    <div className="vr-auto-hide-shell">
      <main>{children}</main>
      <EdgePanel edge="left">{sidebar}</EdgePanel>
      <EdgePanel edge="bottom">{statusBar}</EdgePanel>
    </div>
  );
}

function EdgePanel({ edge, children }: { edge: 'left' | 'bottom'; children: ReactNode }) {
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
