import { type ComponentType, memo, Suspense, useEffect, useMemo, useRef, useState } from 'react';
import type { WorkspaceTab } from '../../../shared/ipc-contracts/workspace.ts';
import { PlaceholderBars } from '../../components/PlaceholderBars.tsx';
import { useExplorationWorkspace } from '../../features/workspace/ExplorationWorkspaceProvider.tsx';
import { panelId } from '../../features/workspace/TabStrip/WorkspaceTabStrip.tsx';
import { WorkspaceTabProvider } from '../../lib/workspace-tab.ts';
import { TAB_VIEWS } from './tab-views.tsx';

/**
 * One panel for each tab that was active since the page opened. Hidden panels stay: a view keeps its place, its rows and
 * the import that it runs.
 */
export function TabPanels({ onActivate }: { onActivate: (tab: WorkspaceTab) => void }) {
  const { tabs, activeTabId } = useExplorationWorkspace();
  const mountedIds = useMountedIds(tabs, activeTabId);
  return tabs
    .filter(({ id }) => mountedIds.has(id))
    .map((tab) => <TabPanel key={tab.id} tab={tab} isActive={tab.id === activeTabId} onActivate={onActivate} />);
}

function useMountedIds(tabs: readonly WorkspaceTab[], activeTabId: string | null): ReadonlySet<string> {
  const [mounted, setMounted] = useState<ReadonlySet<string>>(new Set());
  const next = tabs.map(({ id }) => id).filter((id) => id === activeTabId || mounted.has(id));
  if (next.length === mounted.size && next.every((id) => mounted.has(id))) return mounted;
  const nextIds = new Set(next);
  setMounted(nextIds);
  return nextIds;
}

function TabPanel({
  tab,
  isActive,
  onActivate,
}: {
  tab: WorkspaceTab;
  isActive: boolean;
  onActivate: (tab: WorkspaceTab) => void;
}) {
  const { registerCloseGuard } = useExplorationWorkspace();
  const handle = useMemo(
    () => ({
      active: isActive,
      activate: () => onActivate(tab),
      guardClose: (guard: () => Promise<boolean>) => registerCloseGuard(tab.id, guard),
    }),
    [tab, isActive, onActivate, registerCloseGuard],
  );
  const panel = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // What had the focus may be in the panel that was just hidden: the keys would lead nowhere.
    const isFocusLost = document.activeElement === document.body || !document.activeElement?.checkVisibility();
    if (isActive && isFocusLost) panel.current?.focus({ preventScroll: true });
  }, [isActive]);
  return (
    <div
      ref={panel}
      id={panelId(tab.id)}
      role="tabpanel"
      className="vr-tab-panel"
      // By their place alone, the router took another tab's panel for this one and scrolled it as far.
      data-scroll-restoration-id={tab.id}
      // The browser scrolls a box by keys only when the focus is in it.
      tabIndex={-1}
      hidden={!isActive}
    >
      <WorkspaceTabProvider value={handle}>
        <Suspense fallback={<PlaceholderBars />}>
          <TabView tab={tab} />
        </Suspense>
      </WorkspaceTabProvider>
    </div>
  );
}

/** A view is drawn anew when its own tab changes, not when another one opens. */
const TabView = memo(function TabView({ tab }: { tab: WorkspaceTab }) {
  const View = TAB_VIEWS[tab.kind] as ComponentType<{ tab: WorkspaceTab }>;
  return <View tab={tab} />;
});
