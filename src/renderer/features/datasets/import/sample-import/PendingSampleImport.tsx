/*
 * Remembers which new profile is waiting for its sample import, and opens the import's tab once
 * that profile is active and its engine ready. The provider holds a single id, so a later
 * setPending replaces the earlier one. The trigger renders nothing; it needs to be mounted inside
 * the provider and either opens the tab or gives up after a timeout, clearing the id both times.
 */
import { type ReactNode, useEffect, useMemo, useState } from 'react';
import { useVandrel } from '../../../../connection/VandrelStoreProvider.tsx';
import { createRequiredContext } from '../../../../lib/required-context.ts';
import { useOpenAndShow } from '../../../workspace/use-open-and-show.ts';

interface PendingSampleImport {
  /** The new profile that is to be filled as soon as its engine is ready. */
  pendingProfileId: string | null;
  setPending: (profileId: string) => void;
  clear: () => void;
}

const [PendingProvider, usePendingSampleImport] = createRequiredContext<PendingSampleImport>(
  'usePendingSampleImport',
  'PendingSampleImportProvider',
);

export { usePendingSampleImport };

export function PendingSampleImportProvider({ children }: { children: ReactNode }) {
  const [pendingProfileId, setPending] = useState<string | null>(null);
  // Memoized so that clear stays the same function while the id does. The trigger's effects depend
  // on it, and a new one on each render would start the timeout over.
  const pending = useMemo(() => ({ pendingProfileId, setPending, clear: () => setPending(null) }), [pendingProfileId]);
  return <PendingProvider value={pending}>{children}</PendingProvider>;
}

const TIMEOUT_MS = 30_000;

/** Opens the sample import of a new profile. Nobody who waited so long expects it any more. */
export function PendingSampleImportTrigger() {
  const { pendingProfileId, clear } = usePendingSampleImport();
  const { runtimeState, activeProfileId } = useVandrel();
  const openAndShow = useOpenAndShow();

  // The time runs from when the id is set; another id, clearing or unmounting cancels the timer.
  useEffect(() => {
    if (pendingProfileId === null) return;
    const timer = setTimeout(() => {
      console.warn("[PendingSampleImportTrigger] profile didn't reach Ready within 30s — dropping pending flag");
      clear();
    }, TIMEOUT_MS);
    return () => clearTimeout(timer);
  }, [pendingProfileId, clear]);

  const readyProfileId = runtimeState.status === 'ready' ? runtimeState.profileId : null;
  // All three ids have to agree, as the ready engine may still be that of the profile before. The
  // null check matters because two missing ids would be equal too.
  const isReady =
    pendingProfileId !== null && pendingProfileId === readyProfileId && readyProfileId === activeProfileId;
  useEffect(() => {
    if (!isReady) return;
    // Clearing makes isReady false and stops the timer, so one request opens the tab once.
    clear();
    openAndShow(({ openSampleImportTab }) => openSampleImportTab());
  }, [isReady, clear, openAndShow]);
  return null;
}
