/*
 * Brings the window to the page that an agent names. Each page has an opener that checks its
 * parameters and describes a destination: the route, what to open there and what to echo. The tab
 * is opened only after unsaved work was looked for, and the route changes last. Diagram modes and
 * review cases are left as requests with controllers, for the views to pick up. Errors thrown on
 * the way become the agent's answer.
 */
import type { NavigateOptions } from '@tanstack/react-router';
import { COMPARE_MODES, ENTITY_DIAGRAM_MODES, OVERLAP_MODES } from '../../../../shared/diagram-modes.ts';
import type { NavigationParams, NavPage } from '../../../../shared/page-commands.ts';
import { nestFields } from '../../../../shared/record-fields.ts';
import { overlapModeController } from '../../../lib/steering/overlap-controllers.ts';
import { searchLabel } from '../../../lib/suggested-search.ts';
import { hasBegunReview, hasUnsavedChanges } from '../../../lib/unsaved-changes.ts';
import { getActiveReviewState, requestReviewCase } from '../../../review/decisions/controller.ts';
import { requestEntityDiagramMode } from '../../diagrams/EntityDiagrams/controllers.ts';
import { requestCompareMode } from '../../exploration/Compare/mode-controller.ts';
import type { NewScreening, ScreeningListTarget } from '../../workspace/kinds/batch-search.ts';
import { compareKey } from '../../workspace/workspace-state.ts';
import type { CommandHostContext } from '../command-context.ts';
import { requestPagePresets } from '../page-presets.ts';
import { requireDataset } from './datasets.ts';
import { requireCase, requireReviewEngine } from './reviews.ts';
import { noteAgentsTab } from './window.ts';

/** Where a page stands, what has to be opened there, and what the answer tells of it. */
interface Destination {
  /**
   * The refusal compares this with the current path before the window moves.
   */
  route: NavigateOptions;
  /**
   * Kept as a function so that the tab can wait until the refusal has passed. The object it
   * returns, such as one with a tabId, is merged into the answer; undefined adds nothing.
   */
  open?: () => object | undefined;
  echo?: object;
}

/**
 * May be asynchronous, since some pages look up a dataset or a case first.
 */
type PageOpener = (params: NavigationParams, context: CommandHostContext) => Destination | Promise<Destination>;

/** Opens a page for an agent. It answers when the route has changed: the page may still be reading its data. */
export async function navigate(params: NavigationParams, context: CommandHostContext): Promise<object> {
  const { page } = params;
  // First, so that views which come with the page find them.
  requestPagePresets(params, context.connection.kind === 'external');
  // An opener that throws ends the command here, with no tab opened and the route unchanged.
  const { route, open, echo } = await PAGES[page](params, context);
  // Must stay between the opener, which gives the route, and open, which changes the workspace.
  refuseToLoseChanges(route, params, context);
  const opened = open?.();
  await context.navigate(route);
  return { navigated: true, page, ...echo, ...opened };
}

/** The user would be asked, and the agent wait for it; or nobody would be, and the user's decision be gone. */
function refuseToLoseChanges(
  { to }: NavigateOptions,
  { page, caseId }: NavigationParams,
  { location }: CommandHostContext,
): void {
  // Only the path counts, not the search. Going from one workspace tab to another therefore
  // doesn't leave the page, and unsaved changes don't prevent it.
  const isLeft = to !== location.pathname;
  if (isLeft && hasUnsavedChanges()) {
    throw new Error(
      `The window stays on ${location.pathname}: it holds changes that the person there has not saved, and they would be lost. ` +
        'Ask the person to save or discard them first.',
    );
  }
  // A begun review blocks two things: leaving the path, and asking for a case while one is shown,
  // even the same one. With case c1 begun in the workspace, page 'datasets' goes through, but page
  // 'review' with c2 is refused. Page 'review' without a caseId goes through too.
  const shownCase = getActiveReviewState()?.caseId;
  const takesItsPlace = page === 'review' && caseId !== undefined && shownCase;
  if (!hasBegunReview() || !(isLeft || takesItsPlace)) return;
  throw new Error(
    `The window stays on the review${shownCase ? ` of case ${shownCase}` : ''}: the person there has begun to decide, and that would be lost. ` +
      'Wait until they are done, or ask them.',
  );
}

/**
 * The empty search leaves out the id that the route of page 'entity' carries.
 */
const toWorkspace = { to: '/exploration', search: {} } satisfies NavigateOptions;

/**
 * The type demands an opener for each page. The plain routes below have nothing to open or to
 * echo.
 */
const PAGES: { readonly [Page in NavPage]: PageOpener } = {
  home: () => ({ route: { to: '/' } }),
  profiles: () => ({ route: { to: '/profiles' } }),
  new_profile: () => ({ route: { to: '/profiles/new' } }),
  preferences: () => ({ route: { to: '/preferences' } }),
  graphql_console: () => ({ route: { to: '/graphql-console' } }),

  edit_profile(params, { profileIds }) {
    const profileId = required(params, 'profileId', 'edit_profile');
    // An id that isn't among the local profiles is taken for that of an instance. With the
    // profiles p1 and p2, 'p2' leads to the profile's form and 'x9' to the instance form. An
    // unknown id is not refused here.
    const route: NavigateOptions = profileIds().includes(profileId)
      ? { to: '/profiles/$profileId/edit', params: { profileId } }
      : { to: '/instances/$instanceId/edit', params: { instanceId: profileId } };
    return { route, echo: { profileId } };
  },

  search({ searchParams = {} }, { workspace, connection }) {
    // Without search fields this does the same as page 'explore'.
    if (Object.keys(searchParams).length === 0) {
      return inWorkspace(() => workspace.openExploreTab());
    }
    // The tab gets the nested fields, while the echo repeats them as the agent sent them.
    const params = nestFields(searchParams);
    const config = connection.kind === 'none' ? null : connection.config;
    // The label is made with the schema, so it stays empty while there is no connection or no
    // config.
    const label = config ? searchLabel(params, config) : '';
    return inWorkspace(() => workspace.openExploreTab({ params, label }), { searchParams });
  },
  explore: (_params, { workspace }) => inWorkspace(() => workspace.openExploreTab()),
  import: (_params, { workspace }) => inWorkspace(() => workspace.openBatchImportTab()),

  // A listId wins over a filePath, and with neither the bare screening tab opens. In each case the
  // answer has the tabId, which the pages that go through inWorkspace don't give. Only the tabs
  // opened for a list or a file are passed to noteAgentsTab.
  screening(params, { workspace }) {
    const { filePath, listId, runSearch = false } = params;
    if (listId) {
      const list = screeningList(listId, params);
      const open = () => ({ tabId: noteAgentsTab(workspace.openBatchSearchTab({ list })) });
      // Read from the built target, so the agent is told 'open' when it gave no action.
      return { route: toWorkspace, open, echo: { listId, listAction: list.action } };
    }
    if (!filePath) return { route: toWorkspace, open: () => ({ tabId: workspace.openScreeningTab() }) };
    const screening: NewScreening = { filePath, autoRun: runSearch };
    const open = () => ({ tabId: noteAgentsTab(workspace.openBatchSearchTab(screening)) });
    return { route: toWorkspace, open, echo: { filePath, runSearch } };
  },

  async batch(params, { workspace, connection }) {
    if (connection.kind === 'external') {
      throw new Error(
        "The 'batch' page shows one imported dataset, and the Amblet keeps no import history for an external instance's data. Use page 'datasets' for its entities and source overlap.",
      );
    }
    // Asked for after the external case, so that an agent on an instance reads why the page can't
    // be had, not that a parameter is missing.
    const batchId = required(params, 'batchId', 'batch');
    if (connection.kind === 'none') throw new Error('No profile is active.');
    // An unknown batch is refused here, before a tab is opened for it.
    const { useCaseId, fileName } = await requireDataset(connection.profile.id, batchId);
    return inWorkspace(() => workspace.openBatchTab(batchId, { useCaseId, fileName }), { batchId });
  },

  entity(params, { workspace }) {
    const entityId = required(params, 'entityId', 'entity');
    const mode = givenMode(params, ENTITY_DIAGRAM_MODES);
    // Requested before the tab is opened, so the request is already there when the view comes.
    if (mode) requestEntityDiagramMode(entityId, mode);
    return {
      route: { to: '/exploration', search: { id: entityId } },
      // The result is dropped, so the answer has no tabId for this page.
      open: () => void workspace.openEntity(entityId, 'mcp'),
      echo: { entityId, ...(mode && { diagramMode: mode }) },
    };
  },

  compare(params, { workspace }) {
    const { entityId: a, compareWithEntityId: b } = params;
    if (!a || !b) throw new Error("page 'compare' needs entityId (side A) and compareWithEntityId (side B)");
    // Checked before compareKey is built, so a key is made only for two different entities.
    if (a === b) throw new Error("page 'compare' needs two different entities");
    const mode = givenMode(params, COMPARE_MODES);
    if (mode) requestCompareMode(compareKey(a, b), mode);
    const echo = { entityId: a, compareWithEntityId: b, ...(mode && { diagramMode: mode }) };
    return inWorkspace(() => workspace.openCompareTab(a, b), echo);
  },

  /** The review tab claims the case for the person at the window, who decides on what is proposed. */
  async review(params, context) {
    // The engine and the case are both checked before the tab is opened, so a case that is no
    // longer in the queue leaves the workspace as it was.
    const engine = requireReviewEngine(context);
    const { caseId, verdicts, note } = params;
    if (caseId) await requireCase(engine, caseId);
    const open = () => {
      // The request precedes the tab that is to show it. Verdicts and a note given without a
      // caseId are not used.
      if (caseId) requestReviewCase({ caseId, verdicts, note });
      return context.workspace.openReviewTab();
    };
    return inWorkspace(open, caseId ? { caseId } : {});
  },

  datasets(params, { workspace }) {
    // Unlike the other pages with diagrams, this one falls back to a mode and requests it. The
    // default is the one that 'export.overlapDiagram' uses, so opening and then exporting without
    // a mode mean the same diagram.
    const mode = givenMode(params, OVERLAP_MODES) ?? 'venn';
    overlapModeController.request(mode);
    return inWorkspace(() => workspace.openDatasetsTab(), { diagramMode: mode });
  },
};

/** A tab of the workspace, which stays in front there. */
function inWorkspace(openTab: () => string, echo?: object): Destination {
  // The tab's id is dropped, so nothing of it gets into the answer.
  return { route: toWorkspace, open: () => void openTab(), echo };
}

/**
 * An empty string counts as missing.
 */
function required(params: NavigationParams, name: 'profileId' | 'batchId' | 'entityId', page: NavPage): string {
  const value = params[name];
  if (!value) throw new Error(`${name} is required for page '${page}'`);
  return value;
}

/**
 * A mode that the page doesn't have gives undefined and isn't refused. Pages 'entity' and
 * 'compare' then leave diagramMode out of the answer, by which the agent can tell.
 */
function givenMode<Mode extends string>({ diagramMode }: NavigationParams, modes: readonly Mode[]): Mode | undefined {
  return modes.find((mode) => mode === diagramMode);
}

function screeningList(
  id: string,
  { listAction = 'open', diagramMode, changesOnly }: NavigationParams,
): ScreeningListTarget {
  // Only the two modes named here are passed on as a diagram. With others the key is left out
  // entirely.
  return {
    id,
    name: '',
    action: listAction,
    ...((diagramMode === 'overview' || diagramMode === 'shared') && { diagram: diagramMode }),
    changesOnly,
  };
}
