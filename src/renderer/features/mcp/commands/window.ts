/*
 * Answers an agent's commands on the window: it reads the page and its tabs, tells what work the
 * person has begun, and closes tabs. Closing is refused for whatever counts as the person's work.
 * Tabs passed to noteAgentsTab are exempt from this until a click or key press lands in their
 * panel.
 */
import type { WorkspaceTab } from '../../../../shared/ipc-contracts/workspace.ts';
import type { BegunWork, ParamsOf } from '../../../../shared/page-commands.ts';
import { hasBegunReview, hasEngineJob } from '../../../lib/unsaved-changes.ts';
import { panelId } from '../../workspace/TabStrip/WorkspaceTabStrip.tsx';
import { isTabAtWork } from '../../workspace/tabs-at-work.ts';
import type { CommandHostContext } from '../command-context.ts';
import { derivePage, summarizeProfile, summarizeTab } from '../page-state.ts';

export function getState(
  _params: ParamsOf<'ui.getState'>,
  { location, workspace, connection }: CommandHostContext,
): object {
  const { pathname, search } = location;
  const { tabs, activeTab } = workspace;
  const tabsMode = pathname === '/exploration';
  // The spread of false adds nothing, so away from /exploration the result has neither activeTab
  // nor openTabs.
  return {
    ...derivePage(pathname, activeTab),
    route: pathname,
    search,
    profile: summarizeProfile(connection),
    tabsMode,
    ...(tabsMode && { activeTab: activeTab && summarizeTab(activeTab), openTabs: tabs.map(summarizeTab) }),
  };
}

export function getBegunWork(): BegunWork | null {
  // A begun review outranks a job: with both under way, the answer is 'decision'.
  if (hasBegunReview()) return 'decision';
  return hasEngineJob() ? 'job' : null;
}

export async function closeTab(params: ParamsOf<'ui.closeTab'>, context: CommandHostContext): Promise<object> {
  const tabId = params.tabId ?? context.workspace.activeTabId;
  if (!tabId) throw new Error('No tab to close (provide tabId; there is no active tab).');
  // Comes before the confirmation, so that begun work is refused without asking the person.
  if (isUsersWork(requireTab(context, tabId))) {
    throw new Error(
      `Tab '${tabId}' was not closed: the person at the window has begun something there, which would be lost.`,
    );
  }
  if (!(await context.workspace.confirmCloseTab(tabId))) {
    throw new Error(
      `Tab '${tabId}' was not closed: it holds unsaved changes, and the person at the window kept it open.`,
    );
  }
  const { workspace, location, navigate } = context.latest(); // the person may have taken a while
  const { tabs, activeTabId } = workspace;
  // The tab may have gone during the wait, so it is looked up again in the latest workspace.
  requireTab({ workspace }, tabId);
  const nextActiveTabId = workspace.closeTabById(tabId);
  // The address follows only if the closed tab was the one shown. An entity tab needs its entityId
  // there, the others an empty search.
  if (tabId === activeTabId && location.pathname === '/exploration') {
    const next = tabs.find(({ id }) => id === nextActiveTabId);
    await navigate({ to: '/exploration', search: next?.kind === 'entity' ? { id: next.entityId } : {} });
  }
  return { closed: true, tabId, nextActiveTabId };
}

/** The screenings that agents have opened: they may close them, too, until the user does something there. */
const agentsTabs = new Set<string>();

export function noteAgentsTab(tabId: string): string {
  agentsTabs.add(tabId);
  // Adding the same listener twice has no effect, so repeated calls don't pile up. Capturing sees
  // the event even if a handler further in stops it.
  for (const type of ['click', 'keydown']) document.addEventListener(type, leaveToUser, { capture: true });
  return tabId;
}

function leaveToUser({ target }: Event): void {
  for (const tabId of agentsTabs) {
    if (document.getElementById(panelId(tabId))?.contains(target as Node)) agentsTabs.delete(tabId);
  }
}

/** Of a case that is claimed in the review tab, an agent's own proposal may go. */
function isUsersWork({ id, kind }: WorkspaceTab): boolean {
  return kind === 'review' ? hasBegunReview() : isTabAtWork(id) && !agentsTabs.has(id);
}

function requireTab({ workspace }: Pick<CommandHostContext, 'workspace'>, tabId: string): WorkspaceTab {
  const tab = workspace.tabs.find(({ id }) => id === tabId);
  if (!tab) throw new Error(`No open tab with id '${tabId}'.`);
  return tab;
}
