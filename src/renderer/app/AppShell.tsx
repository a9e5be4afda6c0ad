import { Outlet } from '@tanstack/react-router';
import './AppShell.css';

/** Sidebar, the routed page and the status bar. */
export function AppShell() {
  return (
    <div className="vr-shell">
      <nav className="vr-shell-side" />
      <main className="vr-shell-main">
        <Outlet />
      </main>
      <footer className="vr-shell-status" />
    </div>
  );
}
