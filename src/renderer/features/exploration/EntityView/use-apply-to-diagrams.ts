import { useConnectionStorageKey } from '../../../connection/active-connection.ts';
import { vandrelBridge } from '../../../lib/bridge.ts';
import { useStoredValue } from '../../../lib/use-stored-value.ts';

/** Whether diagrams show only what the records table is filtered to: one switch for all entities of a connection. */
export function useApplyToDiagrams(): [applies: boolean, change: (applies: boolean) => void] {
  const storageKey = useConnectionStorageKey();
  const { applyFilterToDiagrams } = vandrelBridge();
  const store = storageKey !== null && {
    read: () => applyFilterToDiagrams.get(storageKey),
    write: (next: boolean) => applyFilterToDiagrams.set(storageKey, next),
  };
  const [applies = true, change] = useStoredValue(['apply-filter-to-diagrams', storageKey], store || null);
  return [applies, change];
}
