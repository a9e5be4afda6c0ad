/*
 * Joins all kinds of tabs behind two functions: one looks up a tab's kind to present it, the other
 * merges the openers of all kinds into one object. The openers share one opening object, through
 * which they reach the workspace and the connection. Opening computes a new state with isTabAtWork
 * at hand, then passes it to workspace.change.
 */
import type { TFunction } from 'i18next';
import type { WorkspaceTab } from '../../../shared/ipc-contracts/workspace.ts';
import type { ActiveConnection } from '../../connection/active-connection.ts';
import { batchTabs } from './kinds/batch.ts';
import { batchImportTabs } from './kinds/batch-import.ts';
import { batchSearchTabs } from './kinds/batch-search.ts';
import { compareTabs } from './kinds/compare.ts';
import { dataTabs, externalDatasetsTabs } from './kinds/datasets.ts';
import { entityTabs } from './kinds/entity.ts';
import { exploreTabs } from './kinds/explore.ts';
import { reviewTabs } from './kinds/review.ts';
import { sampleImportTabs } from './kinds/sample-import.ts';
import { screeningTabs } from './kinds/screening.ts';
import type { TabKind, TabOpening, TabPresentation } from './kinds/tab-kind.ts';
import { isTabAtWork } from './tabs-at-work.ts';
import type { SavedWorkspace } from './use-saved-workspace.ts';
import { openSingleton, openTab } from './workspace-state.ts';

/**
 * The mapped type demands an entry for each kind, so a new one doesn't compile until it is listed
 * here. Its openers must also be spread in tabOpeners, which no type enforces.
 */
const TAB_KINDS: { [Kind in WorkspaceTab['kind']]: TabKind<Kind, object> } = {
  entity: entityTabs,
  explore: exploreTabs,
  compare: compareTabs,
  batch: batchTabs,
  'batch-import': batchImportTabs,
  'sample-import': sampleImportTabs,
  data: dataTabs,
  'external-datasets': externalDatasetsTabs,
  screening: screeningTabs,
  'batch-search': batchSearchTabs,
  review: reviewTabs,
};

export function presentTab<Kind extends WorkspaceTab['kind']>(
  tab: Extract<WorkspaceTab, { kind: Kind }>,
  t: TFunction,
): TabPresentation {
  // The cast tells the compiler that the definition found belongs to the same kind as the tab.
  return TAB_KINDS[tab.kind as Kind].present(tab, t);
}

/** What opens each kind of tab. */
export function tabOpeners(workspace: SavedWorkspace, connection: { readonly current: ActiveConnection }) {
  const opening: TabOpening = {
    workspace,
    open(tab) {
      workspace.change(openTab(workspace.state, tab, isTabAtWork));
      return tab.id;
    },
    openOne(tab) {
      workspace.change(openSingleton(workspace.state, tab, isTabAtWork));
      // The tab shown may be an older one of the same kind, so its id comes from the state after
      // the change and not from the tab passed in.
      return workspace.state.activeTabId ?? '';
    },
    // A getter, because the connection can change after the openers are made; each call sees the
    // current one.
    get connection() {
      return connection.current;
    },
    // Undefined unless the connection is local; openers then leave the use case out or fall back
    // to person.
    get useCaseId() {
      return connection.current.kind === 'local' ? connection.current.profile.useCaseId : undefined;
    },
  };
  // Opener names must differ between kinds, as a later spread replaces an earlier one of the same
  // name.
  return {
    ...entityTabs.openers(opening),
    ...exploreTabs.openers(opening),
    ...compareTabs.openers(opening),
    ...batchTabs.openers(opening),
    ...batchImportTabs.openers(opening),
    ...sampleImportTabs.openers(opening),
    ...dataTabs.openers(opening),
    ...externalDatasetsTabs.openers(opening),
    ...screeningTabs.openers(opening),
    ...batchSearchTabs.openers(opening),
    ...reviewTabs.openers(opening),
  };
}
