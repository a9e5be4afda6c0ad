/*
 * Draws a box round its children and tells the stylesheet its padding and shadow through data
 * attributes; `data-floating` is absent unless `floating` is true.
 */
import type { ReactNode } from 'react';
import './Panel.css';

export type PanelProps = {
  padding?: 'default' | 'compact' | 'none';
  /** Lifted off the page by a wide shadow. */
  floating?: boolean;
  children: ReactNode;
};

export function Panel({ padding = 'default', floating = false, children }: PanelProps) {
  return (
    <div className="vr-panel" data-padding={padding} data-floating={floating || undefined}>
      {children}
    </div>
  );
}
