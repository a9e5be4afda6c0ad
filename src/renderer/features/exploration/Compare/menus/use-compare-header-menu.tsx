import { ExternalLink, RefreshCw } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { Both } from '../../../../components/dual-rich-table/DualRichTable.tsx';
import { Menu } from '../../../../components/menu/Menu.tsx';
import type { HeaderAction } from '../../../../components/page/header-action.ts';
import { RefreshedAge } from '../../../../components/RefreshedAge.tsx';
import type { ComparedLookup } from '../use-compared-entity.ts';
import { OpenEntityMenu } from './OpenEntityMenu.tsx';

/** What the header of a comparison offers. */
export function useCompareHeaderMenu({
  sides,
  onRefresh,
}: {
  sides: Both<ComparedLookup>;
  onRefresh: () => void;
}): HeaderAction {
  const { t } = useTranslation();
  const text = (key: string) => t(`exploration.compare.headerMenu.${key}`);
  const times = sides.flatMap(({ lookup }) => lookup.fetchedAt ?? []);
  return {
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
        ]}
      />
    ),
  };
}
