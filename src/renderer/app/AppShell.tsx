import { Outlet } from '@tanstack/react-router';
import { StatusBar } from '../components/status-bar/StatusBar.tsx';
import './AppShell.css';
import { AutoHideShell } from './AutoHideShell.tsx';
import { useAutoHideUI } from './AutoHideUIProvider.tsx';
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
