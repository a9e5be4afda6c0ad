import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { Profile } from '../../../shared/ipc-contracts/profiles.ts';
import { vandrelBridge } from '../../lib/bridge.ts';

interface Demo {
  phase: 'off' | 'selecting' | 'active';
  /** The rows that a demo shows. */
  selection: ReadonlySet<string>;
}

const NEXT_PHASE = { off: 'selecting', selecting: 'active', active: 'off' } as const;
const OFF: Demo = { phase: 'off', selection: new Set() };

export type DemoMode = ReturnType<typeof useDemoMode>;

/** Lets an administrator hide all profiles but the chosen ones from who looks on. */
export function useDemoMode(isAdmin: boolean, profiles: readonly Profile[]) {
  /** Null until it is known whether a demo goes on. */
  const [demo, setDemo] = useState<Demo | null>(null);
  useEffect(() => {
    let isWanted = true;
    vandrelBridge()
      .demoMode.get()
      .then(({ active, allowList }): Demo => ({ phase: active ? 'active' : 'off', selection: new Set(allowList) }))
      .catch(() => OFF)
      .then((stored) => isWanted && setDemo(stored));
    return () => {
      isWanted = false;
    };
  }, []);

  const { phase, selection } = demo ?? OFF;
  const change = (next: Demo) => {
    setDemo(next);
    const active = next.phase === 'active';
    // What is only being selected is lost with the page.
    if (!active && phase !== 'active') return;
    vandrelBridge()
      .demoMode.set({ active, allowList: [...next.selection] })
      .catch((error) => console.error('[profiles] the demo mode was not saved', error));
  };
  const inDemo = isAdmin && phase === 'active';

  const knownIds = useRef(profiles.map(({ id }) => id));
  const showNew = useEffectEvent((ids: string[]) => {
    const added = ids.filter((id) => !knownIds.current.includes(id));
    knownIds.current = ids;
    if (inDemo && added.length > 0) change({ phase, selection: new Set([...selection, ...added]) });
  });
  useEffect(() => showNew(profiles.map(({ id }) => id)), [profiles]);

  return {
    phase,
    selection,
    selecting: isAdmin && phase === 'selecting',
    inDemo,
    /** Until then nobody knows what to hide. */
    isKnown: !isAdmin || demo !== null,
    advance: () => demo && change({ phase: NEXT_PHASE[phase], selection }),
    toggle: (rowId: string) => {
      const next = new Set(selection);
      if (!next.delete(rowId)) next.add(rowId);
      change({ phase, selection: next });
    },
  };
}
