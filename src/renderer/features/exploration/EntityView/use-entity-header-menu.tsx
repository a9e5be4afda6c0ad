import { GitCompareArrows, RefreshCw } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Menu } from '../../../components/menu/Menu.tsx';
import type { HeaderAction } from '../../../components/page/header-action.ts';
import { RefreshedAge } from '../../../components/RefreshedAge.tsx';
import { CompareWithMenu, type CompareWithMenuProps } from '../Compare/menus/CompareWithMenu.tsx';
import type { EntityLookup } from '../use-entity-lookup.ts';

/** What the header of an entity offers. */
export function useEntityHeaderMenu(
  { fetching, fetchedAt, refetch }: EntityLookup,
  compared: CompareWithMenuProps,
): HeaderAction {
  const { t } = useTranslation();
  return {
    kind: 'menu',
    label: t('exploration.entityMenu.trigger'),
    info: <RefreshedAge at={fetchedAt} />,
    menu: (
      <Menu
        items={[
          {
            label: t('exploration.entityMenu.refresh.label'),
            hint: t('exploration.entityMenu.refresh.hint'),
            icon: RefreshCw,
            busy: fetching,
            onSelect: refetch,
          },
          {
            label: t('exploration.compare.menu.label'),
            hint: t('exploration.compare.menu.hint'),
            icon: GitCompareArrows,
            submenu: <CompareWithMenu {...compared} />,
          },
        ]}
      />
    ),
  };
}
