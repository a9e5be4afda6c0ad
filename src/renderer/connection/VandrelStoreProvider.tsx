/*
 * Keeps the profiles and the state of the engine for the whole page and offers the operations on
 * them. On mount the provider subscribes to the bridge's changes first and then asks for the first
 * answers, so that no change falls in between. Both are merged with the pushed values on top, and
 * an idle engine is started for the active profile. Operations go to the bridge and don't touch
 * the state here; what they change comes back as a push.
 */
import { type ReactNode, useEffect, useMemo, useState } from 'react';
import type { Profile, ProfileDraft, RuntimeState } from '../../shared/ipc-contracts/profiles.ts';
import type { UnmanagedProfile } from '../../shared/ipc-contracts/self-run-profiles.ts';
import { vandrelBridge } from '../lib/bridge.ts';
import { createRequiredContext } from '../lib/required-context.ts';

interface StoreState {
  profiles: readonly Profile[];
  unmanagedProfiles: readonly UnmanagedProfile[];
  /** Known from the first change on. */
  attachedInstanceIds: readonly string[];
  activeProfileId: string | null;
  runtimeState: RuntimeState;
  /** The first answers are there. */
  ready: boolean;
}

/** What the user does to profiles; the new state follows from the main process. */
function storeOperations(bridge: ReturnType<typeof vandrelBridge>) {
  return {
    upsertProfile: (draft: ProfileDraft) => bridge.profiles.upsert(draft),
    applyProfile: (draft: ProfileDraft) => bridge.profiles.apply(draft),
    removeProfile: async (id: string) => void (await bridge.profiles.remove(id)),
    removeUnmanagedProfile: async (id: string) => void (await bridge.external.unmanaged.remove(id)),
    detachInstance: async (id: string) => void (await bridge.saas.attached.remove(id)),
    activateProfile: (id: string, options?: { freshPort?: boolean }) => bridge.runtime.activate(id, options),
    deactivateProfile: () => bridge.runtime.deactivate(),
  };
}

type Store = StoreState & { activeProfile: Profile | null } & ReturnType<typeof storeOperations>;

const [StoreContextProvider, useVandrel] = createRequiredContext<Store>('useVandrel', 'VandrelStoreProvider');

export { useVandrel };

const NOTHING_YET: StoreState = {
  profiles: [],
  unmanagedProfiles: [],
  attachedInstanceIds: [],
  activeProfileId: null,
  runtimeState: { status: 'idle' },
  ready: false,
};

/** The first answers, without `attachedInstanceIds`. */
export async function readStore(): Promise<Partial<StoreState>> {
  const { profiles, runtime, external } = vandrelBridge();
  // One failure among the first three rejects the whole read, while a failed list of unmanaged
  // profiles only counts as empty.
  const [list, activeProfileId, runtimeState, unmanagedProfiles] = await Promise.all([
    profiles.list(),
    profiles.activeId(),
    runtime.status(),
    external.unmanaged.list().catch(() => []),
  ]);
  return { profiles: list, activeProfileId, runtimeState, unmanagedProfiles, ready: true };
}

/** `start` is what was known before the first paint. It is read again: a change in between went to nobody. */
export function VandrelStoreProvider({
  start,
  children,
}: {
  start?: Partial<StoreState> | undefined;
  children: ReactNode;
}) {
  // Passed as an initializer, so the bridge is fetched once and stays the same object; the effect
  // and the operations depend on it.
  const [bridge] = useState(vandrelBridge);
  const [state, setState] = useState<StoreState>({ ...NOTHING_YET, ...start });

  useEffect(() => {
    // What is pushed is newer than the first answers, however late they come.
    let pushed: Partial<StoreState> = {};
    // Records each change twice: in the state for the views, and in `pushed` for the merge with
    // first answers that are still on their way.
    const follow = (change: Partial<StoreState>) => {
      pushed = { ...pushed, ...change };
      setState((before) => ({ ...before, ...change }));
    };
    const stopProfiles = bridge.profiles.onChanged((lists) =>
      follow({
        profiles: lists.profiles,
        unmanagedProfiles: lists.unmanagedProfiles ?? [],
        attachedInstanceIds: lists.attachedInstanceIds ?? [],
        activeProfileId: lists.activeProfileId,
      }),
    );
    const stopRuntime = bridge.runtime.onChanged((runtimeState) => follow({ runtimeState }));

    let isMounted = true;
    readStore()
      .then((answers) => {
        if (!isMounted) return;
        // Later spreads win: with `idle` answered but `ready` pushed meanwhile, `first` says
        // `ready` and no engine is started below.
        const first = { ...NOTHING_YET, ...answers, ...pushed };
        setState(first);
        // The main process never starts an engine by itself: opening the page brings the last one back.
        const last = first.profiles.find(({ id }) => id === first.activeProfileId);
        // Any status but `idle` is left alone, also a failed one. An active id without a profile
        // in the list starts nothing.
        if (last && first.runtimeState.status === 'idle') {
          bridge.runtime.activate(last.id).catch((error) => {
            console.error('[vandrel-store] auto-activation failed', error);
          });
        }
      })
      .catch((error) => console.error('[vandrel-store] failed to load initial state', error));

    // The read can't be cancelled, so the flag makes late answers go unused: they neither set
    // state nor start an engine after unmount.
    return () => {
      isMounted = false;
      stopProfiles();
      stopRuntime();
    };
  }, [bridge]);

  const operations = useMemo(() => storeOperations(bridge), [bridge]);
  // `activeProfile` is derived from list and id on each change of state and so can't disagree with
  // them; it is null when the id matches no profile.
  const value = useMemo(
    () => ({
      ...state,
      activeProfile: state.profiles.find(({ id }) => id === state.activeProfileId) ?? null,
      ...operations,
    }),
    [state, operations],
  );
  return <StoreContextProvider value={value}>{children}</StoreContextProvider>;
}
