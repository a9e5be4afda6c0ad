/*
 * Defines the tab of screening lists. Its ids begin like those of batch-search tabs, so only the
 * kind field tells the two apart.
 */
import { ListChecks } from 'lucide-react';
import { newTab, plainly, tabKind } from './tab-kind.ts';

/** All screening lists. */
export const screeningTabs = tabKind('screening')({
  present: (_tab, t) => plainly(ListChecks, t('exploration.tabStrip.screening')),
  openers: (opening) => ({
    openScreeningTab: () => opening.openOne({ ...newTab('screening'), kind: 'screening' }),
  }),
});
