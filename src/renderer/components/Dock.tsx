import type { ReactNode } from 'react';
import './Dock.css';
import { Panel } from './ui/Panel.tsx';

/** Ends a workspace tab's page, and stays in reach wherever the page is scrolled to. */
export function Dock({ children }: { children: ReactNode }) {
  return (
    <div className="vr-dock">
      <Panel floating padding="compact">
        {children}
      </Panel>
    </div>
  );
}
