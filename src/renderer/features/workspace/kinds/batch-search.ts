/*
 * Defines the tab that screens a file or a stored list. The opener flattens its target into
 * optional fields of the tab, and the name in the strip is later built from those fields.
 */
import { Search } from 'lucide-react';
import { fileStem, humanizeName } from '../../../../shared/file-names.ts';
import { newTab, plainly, type TabOf, tabKind } from './tab-kind.ts';

type SearchTab = TabOf<'batch-search'>;

export interface ScreeningListTarget {
  id: string;
  action: NonNullable<SearchTab['listAction']>;
  name: string;
  diagram?: SearchTab['listDiagram'];
  /**
   * False is stored as well; only undefined is left out.
   */
  changesOnly?: boolean;
}

export interface NewScreening {
  filePath?: string;
  /**
   * Counts only together with filePath, and is dropped without one.
   */
  autoRun?: boolean;
  list?: ScreeningListTarget;
}

/** One file that is screened. */
export const batchSearchTabs = tabKind('batch-search')({
  present({ fileName, listId }, t) {
    // A tab opened with just a path has no fileName yet, so it is shown as a new screening.
    if (!fileName) return plainly(Search, t('exploration.tabStrip.newScreening'));
    // A list's name has no extension: what follows a dot in it belongs to it.
    const name = humanizeName(listId ? fileName : fileStem(fileName));
    // For a file /in/watch_list.csv the name says "Watch List", while the title keeps the whole
    // path.
    return plainly(Search, t('exploration.tabStrip.screeningName', { name }), fileName);
  },
  openers: (opening) => ({
    openBatchSearchTab: ({ filePath, autoRun, list }: NewScreening = {}) =>
      opening.open({
        ...newTab('screening'),
        kind: 'batch-search',
        ...(filePath !== undefined && { filePath, ...(autoRun && { autoRun }) }),
        ...(list && {
          listId: list.id,
          listAction: list.action,
          fileName: list.name,
          ...(list.diagram && { listDiagram: list.diagram }),
          ...(list.changesOnly !== undefined && { listChangesOnly: list.changesOnly }),
        }),
      }),
  }),
});
