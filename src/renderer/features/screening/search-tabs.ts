import type { BatchSearchProgress, BatchSearchResult } from '../../../shared/batch-search.ts';
import type { FileProfile } from '../../../shared/file-profile.ts';
import type { ColumnMapping } from '../../../shared/ipc-contracts/common.ts';
import type { ScreeningRowFilter } from '../../../shared/ipc-contracts/screening.ts';
import type { FormatSuggestion } from '../../../shared/known-formats.ts';
import type { ScreeningList, ScreeningListUpdatePreview } from '../../../shared/screening-list.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
import { KeyedStore } from '../../lib/keyed-store.ts';
import { tellTabsAtWork } from '../workspace/tabs-at-work.ts';

/** A file on its way into a search, with what the user has chosen for it. */
export interface SearchDraft {
  file: FileProfile;
  /** When the file is of a format that is known. */
  suggestion: FormatSuggestion | undefined;
  mapping: ColumnMapping;
  /** The user has changed or confirmed the mapping: nothing proposes another one. */
  isOwnMapping: boolean;
  ruleSet: string;
  /** Null to screen all rows. */
  rowFilter: ScreeningRowFilter | null;
}

/** What can be run: a file for the first time, or the file that a list keeps. */
export type SearchJob = { kind: 'file'; draft: SearchDraft } | { kind: 'list'; listId: string; name: string };

export interface SearchRun {
  id: string;
  job: SearchJob;
  progress: BatchSearchProgress | null;
  isCanceling: boolean;
  /** Why it couldn't start. */
  error: string | null;
  agentRunId?: string | undefined;
}

/** A file that is to take the place of a list's file. */
export interface NewerFile {
  file: FileProfile;
  preview: ScreeningListUpdatePreview;
}

export interface ListUpdateState {
  step: 'update';
  list: ScreeningList;
  newer: NewerFile | null;
  /** A chosen file is compared with the list's. */
  isComparing: boolean;
  error: string | null;
}

export const updateOf = (list: ScreeningList): ListUpdateState => ({
  step: 'update',
  list,
  newer: null,
  isComparing: false,
  error: null,
});

export type SearchTabState =
  /** With the file that it opens for, when that has been read already. */
  | { step: 'new'; file?: FileProfile }
  /** Something is read that decides where to begin; also the rows of an earlier run, if it has one to show. */
  | { step: 'opening'; runId?: string | undefined }
  | { step: 'upload'; error: string | null }
  | { step: 'mapping'; draft: SearchDraft; error: string | null; isStarting: boolean }
  | ListUpdateState
  | { step: 'running'; run: SearchRun }
  /** The error tells why nothing could follow them; `agentRunId` names the search of an agent that stands in the way. */
  | {
      step: 'results';
      result: BatchSearchResult;
      error?: string;
      agentRunId?: string | undefined;
      isListGone?: boolean;
    };

/** By tab id. The views go away with every visit to another page; the search goes on. */
export const searchTabs = new KeyedStore<SearchTabState>({ step: 'new' });
tellTabsAtWork((tabId) => {
  const state = searchTabs.get(tabId);
  if (state.step === 'results') return !isKept(state.result);
  return ['mapping', 'update', 'running'].includes(state.step);
});

/** Whether the results can be opened again from their list, which keeps none of a run that ended early. */
const isKept = ({ metadata, notKept }: BatchSearchResult): boolean =>
  metadata.list !== undefined && metadata.outcome === 'complete' && notKept === undefined;

function runIdOf(state: SearchTabState): string | undefined {
  switch (state.step) {
    case 'opening':
      return state.runId;
    case 'running':
      return state.run.id;
    case 'results':
      return state.result.metadata.runId;
    default:
      return undefined;
  }
}

/** Several tabs can show the same run of a list. */
export const isRunShown = (runId: string): boolean =>
  searchTabs.keys().some((tabId) => runIdOf(searchTabs.get(tabId)) === runId);

/** Shows something else in a tab. A run that no tab shows any more ends, and its rows are let go. */
export function showInTab(tabId: string, next: SearchTabState): void {
  const before = runIdOf(searchTabs.get(tabId));
  searchTabs.set(tabId, next);
  endUnlessShown(before);
}

/** For tabs that have been closed, whether their views were there or not. */
export function forgetClosedTabs(isKept: (tabId: string) => boolean): void {
  for (const tabId of searchTabs.keys().filter((id) => !isKept(id))) {
    const before = runIdOf(searchTabs.get(tabId));
    searchTabs.forget(tabId);
    endUnlessShown(before);
  }
}

export function endUnlessShown(runId: string | undefined): void {
  if (runId === undefined || isRunShown(runId)) return;
  const { batchSearch } = vandrelBridge();
  Promise.all([batchSearch.cancel(runId), batchSearch.discard(runId)]).catch((error) =>
    console.error('[batch-search] failed to end a run', error),
  );
}
