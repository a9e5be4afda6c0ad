/*
 * Wraps a workspace and compares the tabs before and after each change by id, then reports the
 * differences to track.
 */
import type { WorkspaceState } from '../../../shared/ipc-contracts/workspace.ts';
import { track } from '../../lib/track.ts';
import type { SavedWorkspace } from './use-saved-workspace.ts';

/** The same workspace, where each change counts the tabs that it opens and closes. */
export function trackedWorkspace(workspace: SavedWorkspace): SavedWorkspace {
  return {
    get state() {
      return workspace.state;
    },
    change(next) {
      // The same object means that nothing changed, so it is neither counted nor passed on.
      if (next === workspace.state) return;
      // Has to come before the change, while workspace.state is still the old state.
      trackTabs(workspace.state, next);
      workspace.change(next);
    },
    isTabLeft: workspace.isTabLeft,
  };
}

function trackTabs(before: WorkspaceState, after: WorkspaceState): void {
  const kinds = (state: WorkspaceState) => new Map(state.tabs.map(({ id, kind }) => [id, kind]));
  const [old, now] = [kinds(before), kinds(after)];
  // Only ids count: a tab replaced by one with another id gives one opened and one closed, a
  // patched tab neither.
  for (const [id, kind] of now) if (!old.has(id)) track('Tab Opened', { kind });
  for (const [id, kind] of old) if (!now.has(id)) track('Tab Closed', { kind });
}
