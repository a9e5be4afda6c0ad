import { Outlet } from '@tanstack/react-router';
import './AppShell.css';
import { AutoHideShell } from './AutoHideShell.tsx';
import { useAutoHideUI } from './AutoHideUIProvider.tsx';
import { MainSidebar } from './MainSidebar.tsx';

/** Sidebar, the routed page and the status bar. */
export function AppShell() {
  const { enabled } = useAutoHideUI();
  const statusBar = <footer className="vr-shell-status" />;
  if (enabled) {
    return (
      <AutoHideShell sidebar={<MainSidebar />} statusBar={statusBar}>
        <Outlet />
      </AutoHideShell>
    );
  }
  return (
    <div className="vr-shell">
      <MainSidebar />
      <main>
        <Outlet />
      </main>
      {statusBar}
    </div>
  );
}
