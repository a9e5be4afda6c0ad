/*
 * Defines the tab that sets two entities side by side. Its opener derives the tab's id from both
 * entity ids, so a repeated request can meet the tab that is already open.
 */
import { GitCompareArrows } from 'lucide-react';
import { nameIn } from '../../../components/EntityLabel.tsx';
import { compareTabId } from '../workspace-state.ts';
import { plainly, shortId, tabKind } from './tab-kind.ts';

export const compareTabs = tabKind('compare')({
  present({ leftId, rightId, leftName, rightName }, t) {
    // The name is short and the title full: without names, e_1 and e_2 appear as 1 and 2 in the
    // name, but unshortened in the title.
    return plainly(
      GitCompareArrows,
      t('exploration.tabStrip.compareName', {
        a: leftName ? nameIn(leftName) : shortId(leftId),
        b: rightName ? nameIn(rightName) : shortId(rightId),
      }),
      t('exploration.tabStrip.compareTitle', { a: leftName || leftId, b: rightName || rightId }),
    );
  },
  openers: (opening) => ({
    openCompareTab(leftId: string, rightId: string, names: { leftName?: string; rightName?: string } = {}): string {
      // A missing id, or the same one twice, opens nothing; the caller gets an empty string
      // instead of a tab id.
      if (leftId === '' || rightId === '' || leftId === rightId) return '';
      return opening.open({
        id: compareTabId(leftId, rightId),
        kind: 'compare',
        openedAt: Date.now(),
        leftId,
        rightId,
        ...(opening.useCaseId && { useCaseId: opening.useCaseId }),
        ...(names.leftName !== undefined && { leftName: names.leftName }),
        ...(names.rightName !== undefined && { rightName: names.rightName }),
      });
    },
  }),
});
