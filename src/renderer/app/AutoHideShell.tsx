import type { ReactNode } from 'react';
import { EdgePanel } from '../components/EdgePanel.tsx';
import './AutoHideShell.css';
import { PageArea } from './PageArea.tsx';

/** The page has the whole window; sidebar and status bar slide in from their edges. */
export function AutoHideShell({
  sidebar,
  statusBar,
  children,
}: Record<'sidebar' | 'statusBar' | 'children', ReactNode>) {
  return (
    <div className="vr-auto-hide-shell">
      <PageArea>{children}</PageArea>
      <EdgePanel edge="left">{sidebar}</EdgePanel>
      <EdgePanel edge="bottom">{statusBar}</EdgePanel>
    </div>
  );
}
