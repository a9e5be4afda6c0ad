import { useCallback, useEffect, useSyncExternalStore } from 'react';
import { vandrelBridge } from '../../lib/bridge.ts';

// One height for each kind of diagram, for the whole installation; all cards of the page share them.

let heights: ReadonlyMap<string, number> = new Map();
/** Set by the user since the page was loaded: the stored heights, however late they come, don't undo that. */
const changed = new Set<string>();
let requested = false;
const listeners = new Set<() => void>();

function replaceHeights(next: ReadonlyMap<string, number>): void {
  heights = next;
  for (const listener of listeners) listener();
}

function load(): void {
  if (requested) return;
  requested = true;
  try {
    vandrelBridge()
      .diagramHeights.get()
      .then((stored) => {
        const kept = Object.entries(stored).filter(([id]) => !changed.has(id));
        replaceHeights(new Map([...heights, ...kept]));
      })
      .catch(() => {});
  } catch {
    // Without the program around the page, heights last as long as the page.
  }
}

/** Null gives the diagram its own height back. */
function setHeight(id: string, height: number | null, save: boolean): void {
  changed.add(id);
  if (height !== (heights.get(id) ?? null)) {
    const next = new Map(heights);
    if (height === null) next.delete(id);
    else next.set(id, height);
    replaceHeights(next);
  }
  if (!save) return;
  try {
    vandrelBridge()
      .diagramHeights.set(id, height)
      .catch(() => {});
  } catch {
    // As above.
  }
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

export function useStoredDiagramHeight(
  id: string | undefined,
): [height: number | null, setHeight: (height: number | null, save: boolean) => void] {
  const height = useSyncExternalStore(subscribe, () => (id === undefined ? null : (heights.get(id) ?? null)));
  useEffect(() => {
    if (id !== undefined) load();
  }, [id]);
  const set = useCallback(
    (next: number | null, save: boolean) => {
      if (id !== undefined) setHeight(id, next, save);
    },
    [id],
  );
  return [height, set];
}
