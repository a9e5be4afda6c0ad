/*
 * Moves a search tab between its steps: upload, opening, mapping, running, results and update. The
 * state of each tab lives in searchTabs, outside React, and a step is taken by putting a new state
 * object there. Work that waits for the bridge remembers the object that was in place when it
 * began and gives up if another has replaced it, so a late answer can't overwrite what the user
 * has gone on to. Runs themselves are handed to runDraft and runList, together with the place they
 * report to.
 */
import { useTranslation } from 'react-i18next';
import { baseName } from '../../../shared/file-names.ts';
import type { FileProfile } from '../../../shared/file-profile.ts';
import type { WorkspaceTab } from '../../../shared/ipc-contracts/workspace.ts';
import { suggestScreening } from '../../../shared/known-formats.ts';
import { proposedMapping } from '../../../shared/proposed-mapping.ts';
import type { ScreeningList } from '../../../shared/screening-list.ts';
import type { SchemaConfig } from '../../../shared/use-cases.ts';
import { useIsExternal } from '../../connection/active-connection.ts';
import { vandrelBridge } from '../../lib/bridge.ts';
import { ipcErrorMessage } from '../../lib/ipc-error-message.ts';
import { useWorkspaceOperations } from '../workspace/ExplorationWorkspaceProvider.tsx';
import { type RunPlace, runDraft, runList } from './run-search.ts';
import {
  type ListUpdateState,
  type SearchDraft,
  type SearchJob,
  type SearchTabState,
  searchTabs,
  showInTab,
  updateOf,
} from './search-tabs.ts';

export type SearchTab = Extract<WorkspaceTab, { kind: 'batch-search' }>;

export const DEFAULT_RULE_SET = 'default';

type ListName = Pick<ScreeningList, 'id' | 'name'>;

/** What leads from one step of a screening to the next. `config` has the fields that can be searched by. */
export function useSearchSteps(tab: SearchTab, config: SchemaConfig) {
  const { t } = useTranslation();
  const { updateTab, isTabOpen } = useWorkspaceOperations();
  const isExternal = useIsExternal();
  const show = (state: SearchTabState) => showInTab(tab.id, state);

  // Without a list id, both listId and listAction are passed as undefined. With one, the action is
  // "open", which lets the tab show the last run of the list when it begins again.
  const nameTab = (fileName: string | undefined, listId?: string) =>
    updateTab(tab.id, { fileName, listId, listAction: listId && 'open' });
  const place: RunPlace = {
    tabId: tab.id,
    connection: isExternal ? 'external' : 'local',
    // A result that belongs to a list gives the tab the name and id of that list; any other gives
    // it the file name.
    onResult: ({ list, input }) => nameTab(list?.name ?? input.fileName, list?.listId),
    t,
  };
  const map = (draft: SearchDraft) => show({ step: 'mapping', draft, error: null, isStarting: false });
  const acceptFile = (file: FileProfile) => {
    nameTab(baseName(file.filePath));
    map(newDraft(file, config));
  };
  /** Shows what has been read, unless the tab has gone on meanwhile. */
  const showWhenRead = async (read: () => Promise<() => void>, runId?: string) => {
    // This very object marks the reading. A second reading of the same run makes an object of its
    // own, so comparing by identity also tells those two apart.
    const opening: SearchTabState = { step: 'opening', runId };
    show(opening);
    const isWanted = () => searchTabs.get(tab.id) === opening;
    try {
      // The reading hands back a function instead of showing anything itself, so that the check
      // comes between the two.
      const showIt = await read();
      if (isWanted()) showIt();
    } catch (error) {
      if (isWanted()) show({ step: 'upload', error: ipcErrorMessage(error) });
    }
  };
  /** Goes on with a list as it is now. Where it was deleted meanwhile, the results in view may be all that is left. */
  const withList = async ({ id, name }: ListName, goOn: (list: ScreeningList) => void) => {
    // Nothing is shown while the list is read; the state in view serves as the mark.
    const before = searchTabs.get(tab.id);
    // A list that can't be read is treated like one that is gone: both give null.
    const list = await vandrelBridge()
      .screeningLists.get(id)
      .catch(() => null);
    if (!isTabOpen(tab.id) || searchTabs.get(tab.id) !== before) return;
    if (list) return goOn(list);
    // The name is empty when the tab had none, and then the id stands in for it.
    const error = t('batchSearch.lists.gone', { name: name || id });
    // Results stay in view with the error beside them. From any other step the tab loses its name
    // and goes back to the upload.
    if (before.step === 'results') return show({ ...before, error, isListGone: true });
    nameTab(undefined);
    show({ step: 'upload', error });
  };
  const openUpdate = (list: ListName) => withList(list, (found) => show(updateOf(found)));
  const compareFile = async (state: ListUpdateState, file: FileProfile) => {
    const comparing = { ...state, isComparing: true, error: null };
    show(comparing);
    // Both outcomes become a part of the next state, so nothing is thrown. After a failure only
    // the error is set, and `newer` stays as it was handed in.
    const answer = await vandrelBridge()
      .screeningLists.previewUpdate(state.list.id, file.filePath)
      .then(
        (preview) => ({ newer: { file, preview } }),
        (error) => ({ error: ipcErrorMessage(error) }),
      );
    if (searchTabs.get(tab.id) === comparing) show({ ...comparing, isComparing: false, ...answer });
  };
  const openList = (listName: ListName, mayShowLastRun: boolean) =>
    withList(listName, (list) => {
      // False when the last run may not be shown and undefined when the list has no runs yet; in
      // both cases the list is run.
      const lastRun = mayShowLastRun && list.runs.at(-1);
      void (lastRun ? openRun(list, lastRun.runId) : runList(place, list));
    });
  const openRun = ({ id: listId, name }: ScreeningList, runId: string) =>
    showWhenRead(async () => {
      // Caught here, because showWhenRead would send the tab to the upload step and lose the way
      // back to the list.
      try {
        const result = await vandrelBridge().screeningLists.openRun(listId, runId);
        return () => show({ step: 'results', result });
      } catch {
        // The list still has its file, which can be run again.
        const job: SearchJob = { kind: 'list', listId, name };
        const error = t('batchSearch.lists.lastRunUnreadable');
        return () => show({ step: 'running', run: { id: runId, job, progress: null, isCanceling: false, error } });
      }
    }, runId);
  const openFile = (filePath: string) =>
    showWhenRead(async () => {
      const file = await vandrelBridge().fs.profileFile(filePath);
      // Thrown so that showWhenRead shows it as the error of the upload step.
      if (file.columns.length === 0) throw new Error(t('ui.fileUpload.emptyFileError'));
      return () => acceptFile(file);
    });

  return {
    /** Where the tab begins. */
    open(file: FileProfile | undefined) {
      const list = tab.listId !== undefined && { id: tab.listId, name: tab.fileName ?? '' };
      // The order decides: a file handed in goes before the list of the tab, and a list before a
      // file path. A list whose action is neither "update" nor "open" is run at once.
      if (file) acceptFile(file);
      else if (list && tab.listAction === 'update') void openUpdate(list);
      else if (list) void openList(list, tab.listAction === 'open');
      else if (tab.filePath) void openFile(tab.filePath);
      else show({ step: 'upload', error: null });
    },
    /** What an agent has asked for is done once. */
    endAutoRun: () => updateTab(tab.id, { autoRun: false }),
    acceptFile,
    map,
    startOver() {
      nameTab(undefined);
      show({ step: 'upload', error: null });
    },
    openUpdate,
    compareFile,
    /** The user has left without using it. */
    forgetComparison() {
      // Read at the time of the call, since the state may have changed after the last render.
      const state = searchTabs.get(tab.id);
      if (state.step === 'update' && state.newer) show({ ...state, newer: null });
    },
    runDraft: (draft: SearchDraft) => void runDraft(place, draft),
    runList(list: ScreeningList) {
      // The call may come after the tab was closed, and then no run is started.
      if (isTabOpen(tab.id)) void runList(place, list);
    },
    runListAgain: (list: ListName) => void openList(list, false),
    show,
  };
}

export type SearchSteps = ReturnType<typeof useSearchSteps>;

/**
 * The mapping of a suggested screening goes first; one is proposed from the file itself only where
 * there is no suggestion or it has no mapping.
 */
function newDraft(file: FileProfile, config: SchemaConfig): SearchDraft {
  const suggestion = suggestScreening(file.columns, config);
  return {
    file,
    suggestion,
    mapping: suggestion?.columnMapping ?? proposedMapping(file, config, 'search'),
    isOwnMapping: false,
    ruleSet: DEFAULT_RULE_SET,
    rowFilter: null,
  };
}
