import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { Profile } from '../../../shared/ipc-contracts/profiles.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
import { useStoredValue } from '../../lib/use-stored-value.ts';

interface Demo {
  phase: 'off' | 'selecting' | 'active';
  /** The rows that a demo shows. */
  selection: ReadonlySet<string>;
}

const NEXT_PHASE = { off: 'selecting', selecting: 'active', active: 'off' } as const;
const OFF: Demo = { phase: 'off', selection: new Set() };

const store = {
  read: async (): Promise<Demo> => {
    const stored = await vandrelBridge()
      .demoMode.get()
      .catch(() => null);
    return stored ? { phase: stored.active ? 'active' : 'off', selection: new Set(stored.allowList) } : OFF;
  },
  write: ({ phase, selection }: Demo) =>
    vandrelBridge().demoMode.set({ active: phase === 'active', allowList: [...selection] }),
};

export type DemoMode = ReturnType<typeof useDemoMode>;

/** Lets an administrator hide all profiles but the chosen ones from who looks on. */
export function useDemoMode(isAdmin: boolean, profiles: readonly Profile[]) {
  /** Nothing until it is known whether a demo goes on. */
  const [kept, keep] = useStoredValue(['demo-mode'], store);
  const [chosen, setChosen] = useState<Demo>();
  const demo = chosen ?? kept;

  const { phase, selection } = demo ?? OFF;
  const change = (next: Demo) => {
    setChosen(next);
    // What is only being selected is lost with the page.
    if (next.phase === 'active' || phase === 'active') keep(next);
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
    isKnown: !isAdmin || demo !== undefined,
    advance: () => demo && change({ phase: NEXT_PHASE[phase], selection }),
    toggle: (rowId: string) => {
      const next = new Set(selection);
      if (!next.delete(rowId)) next.add(rowId);
      change({ phase, selection: next });
    },
  };
}
