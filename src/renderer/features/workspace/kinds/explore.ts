/*
 * Defines the search tab, which may start empty or with the parameters of a search. Each call of
 * the opener makes a new id.
 */
import { Search } from 'lucide-react';
import { asPreview, newTab, plainly, type TabOf, tabKind } from './tab-kind.ts';

export interface NewSearch {
  preview?: boolean;
  params?: TabOf<'explore'>['params'];
  query?: string;
  label?: string;
}

export const exploreTabs = tabKind('explore')({
  // The parameters decide, not the label: a label without params is stored but not shown, and an
  // empty params object already counts as a search.
  present: ({ params, label }, t) =>
    params
      ? plainly(Search, label || t('exploration.tabStrip.newSearch'))
      : plainly(Search, t('exploration.tabStrip.search'), t('exploration.workspace.emptyHeading')),
  openers: (opening) => ({
    openExploreTab: ({ preview, params, query, label }: NewSearch = {}) =>
      opening.open({
        ...newTab('explore'),
        kind: 'explore',
        ...(opening.useCaseId && { useCaseId: opening.useCaseId }),
        ...asPreview(preview),
        ...(params !== undefined && { params }),
        ...(query && { query }),
        ...(label && { label }),
      }),
  }),
});
