/*
 * Builds the header menu of a comparison from the lookups of both sides: refreshing, opening one
 * side, and a review entry when there is one. The review hook supplies both that entry and the
 * dialog, and the caller has to render the dialog itself, as it is returned beside the menu and
 * not within it.
 */
import { ExternalLink, RefreshCw } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { Both } from '../../../../components/dual-rich-table/DualRichTable.tsx';
import { Menu } from '../../../../components/menu/Menu.tsx';
import type { HeaderAction } from '../../../../components/page/header-action.ts';
import { RefreshedAge } from '../../../../components/RefreshedAge.tsx';
import { useReviewEngine } from '../../../../review/use-review-engine.ts';
import { useOpenReview } from '../../use-open-review.tsx';
import type { ComparedLookup } from '../use-compared-entity.ts';
import { OpenEntityMenu } from './OpenEntityMenu.tsx';

/** What the header of a comparison offers, and the dialog that it may open. */
export function useCompareHeaderMenu({ sides, onRefresh }: { sides: Both<ComparedLookup>; onRefresh: () => void }): {
  action: HeaderAction;
  dialog: ReactNode;
} {
  const { t } = useTranslation();
  const text = (key: string) => t(`exploration.compare.headerMenu.${key}`);
  // A side without a time adds nothing, so the length of this list tells below whether both have
  // one.
  const times = sides.flatMap(({ lookup }) => lookup.fetchedAt ?? []);
  const [a, b] = sides;
  // Both sides must be loaded, and the engine must offer a manual join.
  const canReview = useReviewEngine()?.manualJoin && a.loaded && b.loaded;
  // Hooks must run on each render, so the case without a review is expressed by an undefined id
  // instead of skipping the call.
  const review = useOpenReview({
    texts: 'exploration.compare.headerMenu',
    entityId: canReview ? a.id : undefined,
    otherEntityId: b.id,
  });
  // The age shown is that of the older side: times of 100 and 160 give 100. With one time missing
  // it is null.
  const action: HeaderAction = {
    kind: 'menu',
    label: text('trigger'),
    info: <RefreshedAge at={times.length === sides.length ? Math.min(...times) : null} />,
    menu: (
      <Menu
        items={[
          {
            label: text('refresh.label'),
            hint: text('refresh.hint'),
            icon: RefreshCw,
            busy: sides.some(({ lookup }) => lookup.fetching),
            onSelect: onRefresh,
          },
          {
            label: text('open.label'),
            hint: text('open.hint'),
            icon: ExternalLink,
            submenu: <OpenEntityMenu entities={sides} />,
          },
          ...(review.entry ? [review.entry] : []),
        ]}
      />
    ),
  };
  return { action, dialog: review.dialog };
}
