import { Outlet } from '@tanstack/react-router';
import { StatusBar } from './status-bar/StatusBar.tsx';
import './AppShell.css';
import { useAutoHideUI } from '../providers/AutoHideUIProvider.tsx';
import { AutoHideShell } from './AutoHideShell.tsx';
import { MainSidebar } from './MainSidebar.tsx';
import { PageArea } from './PageArea.tsx';

/** Sidebar, the routed page and the status bar. */
export function AppShell() {
  const { enabled } = useAutoHideUI();
  if (enabled) {
    return (
      <AutoHideShell sidebar={<MainSidebar />} statusBar={<StatusBar />}>
        <Outlet />
      </AutoHideShell>
    );
  }
  return (
    <div className="vr-shell">
      <MainSidebar />
      <PageArea>
        <Outlet />
      </PageArea>
      <StatusBar />
    </div>
  );
}
