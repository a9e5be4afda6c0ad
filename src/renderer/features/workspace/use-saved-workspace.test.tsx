// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { type WorkspaceState, workspaceStateSchema } from '../../../shared/ipc-contracts/workspace.ts';
import { tellTabsAtWork } from './tabs-at-work.ts';
import { useSavedWorkspace } from './use-saved-workspace.ts';
import { openTab } from './workspace-state.ts';

/**
 * Takes the place of the stored settings, by storage key. A test that fills or empties it acts on
 * what the next load finds, not on the state the hook already holds.
 */
const stored = new Map<string, WorkspaceState>();
let isReadable = true;

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  stored.clear();
  isReadable = true;
  const get = async (key: string) => {
    if (!isReadable) throw new Error('The settings can’t be read');
    return stored.get(key) ?? null;
  };
  // The schema refuses a state that breaks its limits. The function is async, so that becomes a
  // rejected promise: the hook logs it and the entry stays as it was.
  const set = async (key: string, state: WorkspaceState) => void stored.set(key, workspaceStateSchema.parse(state));
  vi.stubGlobal('vandrel', { workspaces: { get, set } });
});
afterEach(() => {
  // Unmounting leaves the connection and may save at once, so it comes while the fake clock that
  // made the pending timer is still in place.
  cleanup();
  vi.useRealTimers();
});

const search = (label: string): WorkspaceState =>
  openTab({ tabs: [], activeTabId: null }, { id: 'explore:1', kind: 'explore', openedAt: 1, label });

async function workspaceOf(key: string) {
  const hook = renderHook(useSavedWorkspace, { initialProps: key });
  // Lets the load settle. A change made before that would be replaced by what the load brings.
  await act(async () => {});
  return hook;
}

it('saves what was opened just before another profile is activated, but for what is too long', async () => {
  const { result, rerender } = await workspaceOf('north');
  // With "entity:" in front, the tab id has 207 characters, over the limit of 200, so the whole
  // tab is left out. The label of 500 characters is only cut.
  const entityId = 'x'.repeat(200);
  const entity = { id: `entity:${entityId}`, kind: 'entity' as const, openedAt: 1, entityId };
  act(() => result.current.workspace.change(openTab(search('long '.repeat(100)), entity)));
  // No time passes on the fake clock, so the save can't come from the 250 ms timer: leaving north
  // has to write what is pending.
  await act(async () => rerender('south'));
  expect(result.current.state.tabs).toEqual([]);
  expect(stored.get('north')?.tabs).toMatchObject([{ id: 'explore:1' }]);
});

it('shows the tabs with a job again when their profile is back, though they are not stored', async () => {
  const forget = tellTabsAtWork((id) => id === 'import:1');
  const { result, rerender } = await workspaceOf('north');
  const tabs = ['import:1', 'import:2'].map((id) => ({ id, kind: 'batch-import' as const, openedAt: 1 }));
  act(() => result.current.workspace.change({ tabs, activeTabId: 'import:1' }));
  await act(async () => rerender('south'));
  const { workspace } = result.current;
  expect(result.current.state.tabs).toEqual([]);
  expect(workspace.isTabLeft('import:1')).toBe(true);
  // With nothing stored, import:1 can only come back from what the hook kept in memory. import:2
  // isn't at work and stays away.
  stored.delete('north');
  await act(async () => rerender('north'));
  expect(result.current.state).toEqual({ tabs: [tabs[0]], activeTabId: 'import:1' });
  act(() => workspace.change({ tabs: [], activeTabId: null }));
  expect(workspace.isTabLeft('import:1')).toBe(false);
  forget();
});

it('never shows the tabs of one profile with another', async () => {
  // Notes every render, also the one with the new key that runs before the effect loads it. The
  // final result alone wouldn't show that one.
  const shown: [string, number][] = [];
  const { result, rerender } = renderHook(
    (key: string) => {
      const saved = useSavedWorkspace(key);
      shown.push([key, saved.state.tabs.length]);
      return saved;
    },
    { initialProps: 'north' },
  );
  await act(async () => {});
  act(() => result.current.workspace.change(search('Hartmann')));
  await act(async () => rerender('south'));
  // Proves that the tab was rendered at all; without this the next check could pass on an empty
  // list.
  expect(shown).toContainEqual(['north', 1]);
  expect(shown).not.toContainEqual(['south', 1]);
});

it('keeps the stored tabs when they can’t be read, until something is opened', async () => {
  stored.set('north', search('Hartmann'));
  isReadable = false;
  const { result } = await workspaceOf('north');
  // A failed load marks the key as loaded but starts no timer, so running all timers writes
  // nothing over the stored tabs.
  await act(async () => vi.runAllTimers());
  expect(stored.get('north')).toEqual(search('Hartmann'));
  act(() => result.current.workspace.change(search('Lindqvist')));
  await act(async () => vi.runAllTimers());
  expect(stored.get('north')).toEqual(search('Lindqvist'));
});
