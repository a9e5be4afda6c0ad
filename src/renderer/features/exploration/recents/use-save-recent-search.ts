import { useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { searchKey } from '../../../../shared/batch-summary.ts';
import type { SearchParams } from '../../../../shared/entity-engine.ts';
import type { WorkspaceTab } from '../../../../shared/ipc-contracts/workspace.ts';
import { vandrelBridge } from '../../../lib/bridge.ts';
import { useLatestCallback } from '../../../lib/use-latest-callback.ts';

/** The recent search that a tab keeps up to date. Once final it stays as it is, and the next search gets its own. */
export type TabSearch = NonNullable<Extract<WorkspaceTab, { kind: 'explore' }>['recentSearch']>;

const MAX_LABEL_LENGTH = 500;

export interface SearchToSave {
  params: SearchParams | null;
  label: string;
  /** How many entities the engine says it found. */
  total: number | undefined;
  /** Null where nothing is to be kept. */
  storageKey: string | null;
  tabSearch: TabSearch | undefined;
  onTabSearchChange: (tabSearch: TabSearch) => void;
}

/** Keeps the tab's search among the recent ones. Gives what marks it as final. */
export function useSaveRecentSearch(search: SearchToSave): () => void {
  const { params, label, total, storageKey, tabSearch } = search;
  const { t } = useTranslation();
  const key = params && searchKey(params);
  const { recents } = vandrelBridge();

  // The steps run one after another, and each goes on from what the one before has stored.
  const own = useRef({ tabSearch, key: tabSearch ? key : null });
  const steps = useRef(Promise.resolve());
  const addStep = useLatestCallback((step: () => unknown) => {
    steps.current = steps.current.then(async () => void (await step())).catch(() => {}); // recent searches are a convenience
  });
  const become = useLatestCallback((next: TabSearch) => {
    own.current.tabSearch = next;
    search.onTabSearchChange(next);
  });

  const save = useLatestCallback(async (newParams: SearchParams) => {
    const newKey = searchKey(newParams);
    const { tabSearch: before, key: savedKey } = own.current;
    if (!storageKey || newKey === savedKey) return;
    const saved = await recents.save(storageKey, {
      ...(before && !before.final && { id: before.id }),
      params: newParams,
      label: label.slice(0, MAX_LABEL_LENGTH) || t('exploration.search.defaultLabel'),
    });
    own.current.key = newKey;
    if (saved.id !== before?.id || before.final) become({ id: saved.id });
  });
  useEffect(() => {
    if (storageKey && params) addStep(() => save(params));
  }, [storageKey, params, save, addStep]);

  useEffect(() => {
    if (!storageKey || key === null || total === undefined) return;
    addStep(() => {
      const { tabSearch: saved, key: savedKey } = own.current;
      return saved && savedKey === key && recents.setResultCount(storageKey, saved.id, total);
    });
  }, [storageKey, key, total, recents, addStep]);

  return useLatestCallback(() =>
    addStep(() => {
      const { tabSearch: saved } = own.current;
      if (saved && !saved.final) become({ ...saved, final: true });
    }),
  );
}
