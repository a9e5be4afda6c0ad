/*
 * Builds the header menu for a review as a `HeaderAction` of kind 'menu', whose info is the age of
 * the loaded data. Refreshing is in the menu whatever the props, while the entries for opening
 * entities and for resolving many cases depend on the caller passing the matching object. The hook
 * keeps no state of its own: choosing an entry runs the caller's callback.
 */
import { ExternalLink, ListChecks, RefreshCw } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Menu } from '../../../components/menu/Menu.tsx';
import type { HeaderAction } from '../../../components/page/header-action.ts';
import { RefreshedAge } from '../../../components/RefreshedAge.tsx';

/** What the header of the review offers. */
export function useReviewHeaderMenu({
  loadedAt,
  loading,
  onRefresh,
  entities,
  resolveMany,
}: {
  /**
   * Handed to `RefreshedAge` as it is, null included, when there is no time of loading to tell.
   */
  loadedAt: number | null;
  /**
   * Shows the refresh entry as busy; the other entries don't depend on it.
   */
  loading: boolean;
  onRefresh: () => void;
  /** Those of the case on screen. */
  entities?: { count: number; onOpen: () => void };
  /** The way to decide many cases in one run. */
  resolveMany?: { disabled: boolean; onOpen: () => void };
}): HeaderAction {
  const { t } = useTranslation();
  return {
    kind: 'menu',
    label: t('review.menu.trigger'),
    info: <RefreshedAge at={loadedAt} />,
    menu: (
      <Menu
        items={[
          {
            label: t('review.menu.refresh.label'),
            hint: t('review.menu.refresh.hint'),
            icon: RefreshCw,
            busy: loading,
            onSelect: onRefresh,
          },
          ...(entities
            ? [
                {
                  label: t('review.detail.openInExploration'),
                  hint: t('review.detail.openInExplorationHint', { count: entities.count }),
                  icon: ExternalLink,
                  onSelect: entities.onOpen,
                },
              ]
            : []),
          ...(resolveMany
            ? [
                {
                  label: t('review.menu.autoResolve.label'),
                  hint: t('review.menu.autoResolve.hint'),
                  icon: ListChecks,
                  disabled: resolveMany.disabled,
                  onSelect: resolveMany.onOpen,
                },
              ]
            : []),
        ]}
      />
    ),
  };
}
