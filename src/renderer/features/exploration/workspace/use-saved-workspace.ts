/*
 * Holds the tabs of one connection in React state and keeps them in step with the store behind the
 * bridge. State and key travel together in one object, so a save goes to the connection that the
 * tabs were loaded for, even while the next one is loading.
 */
import { useCallback, useEffect, useState } from 'react';
import type { WorkspaceState } from '../../../../shared/ipc-contracts/workspace.ts';
import { vandrelBridge } from '../../../lib/bridge.ts';
import { EMPTY_WORKSPACE } from './workspace-state.ts';

const SAVE_DEBOUNCE_MS = 250;

interface ScopedState {
  /** The connection whose workspace this is; null: none is connected, and the tabs live in memory only. */
  loadedKey: string | null;
  state: WorkspaceState;
}

/** The workspace of the connection: loaded when it becomes current, saved after each change. */
export function useSavedWorkspace(storageKey: string | null) {
  const [scoped, setScoped] = useState<ScopedState>({ loadedKey: null, state: EMPTY_WORKSPACE });

  useEffect(() => {
    if (storageKey === null) {
      setScoped({ loadedKey: null, state: EMPTY_WORKSPACE });
      return;
    }
    // Keeps a slow load from replacing the tabs of a connection chosen since.
    let isCurrent = true;
    vandrelBridge()
      .workspaces.get(storageKey)
      .catch((error) => {
        console.error('[workspace] failed to load state', error);
        return null;
      })
      .then((stored) => isCurrent && setScoped({ loadedKey: storageKey, state: stored ?? EMPTY_WORKSPACE }));
    return () => {
      isCurrent = false;
    };
  }, [storageKey]);

  useEffect(() => {
    if (scoped.loadedKey === null) return;
    const { loadedKey, state } = scoped;
    const save = () => {
      vandrelBridge()
        .workspaces.set(loadedKey, state)
        .catch((error) => console.error('[workspace] failed to save state', error));
    };
    // Each further change clears this timer, so a quick series is saved once, 250 ms after its
    // last.
    const timer = setTimeout(save, SAVE_DEBOUNCE_MS);
    return () => clearTimeout(timer);
  }, [scoped]);

  const setState = useCallback((state: WorkspaceState) => {
    // Keeps loadedKey: a change never moves the tabs to another connection.
    setScoped((before) => ({ ...before, state }));
  }, []);
  return { state: scoped.state, setState };
}
