/*
 * Arranges the window around the routed page. The path chooses the sidebar, and the auto-hide
 * setting chooses between the fixed layout and sliding panels.
 */
import { Outlet, useLocation } from '@tanstack/react-router';
import { StatusBar } from './status-bar/StatusBar.tsx';
import './AppShell.css';
import { isOrganizationPath } from '../features/organizations/paths.ts';
import { useAutoHideUI } from '../providers/AutoHideUIProvider.tsx';
import { AutoHideShell } from './AutoHideShell.tsx';
import { MainSidebar } from './MainSidebar.tsx';
import { OrganizationSidebar } from './OrganizationSidebar.tsx';
import { PageArea } from './PageArea.tsx';

/** Sidebar, the routed page and the status bar. */
export function AppShell() {
  const { enabled } = useAutoHideUI();
  const isOrganizations = useLocation({ select: ({ pathname }) => isOrganizationPath(pathname) });
  const sidebar = isOrganizations ? <OrganizationSidebar /> : <MainSidebar />;
  // The two layouts have different root elements, so changing the setting mounts the page anew and
  // its local state is lost.
  if (enabled) {
    return (
      <AutoHideShell sidebar={sidebar} statusBar={<StatusBar />}>
        <Outlet />
      </AutoHideShell>
    );
  }
  return (
    <div className="vr-shell">
      {sidebar}
      <PageArea>
        <Outlet />
      </PageArea>
      <StatusBar />
    </div>
  );
}
