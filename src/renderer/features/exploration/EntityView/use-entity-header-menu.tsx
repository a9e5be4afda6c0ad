/*
 * Builds the header menu of an entity: refresh, compare, and, where they apply, a review and the
 * way to the field mapping. The lookup supplies the refresh entry and the age of the data; the
 * compared entity is handed on to the submenu. The dialog comes from the review hook and is
 * returned beside the action, so the caller has to render both.
 */
import { useNavigate } from '@tanstack/react-router';
import { GitCompareArrows, RefreshCw, TableProperties } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { isUnmanagedProfileId } from '../../../../shared/profile-ids.ts';
import { Menu } from '../../../components/menu/Menu.tsx';
import type { HeaderAction } from '../../../components/page/header-action.ts';
import { RefreshedAge } from '../../../components/RefreshedAge.tsx';
import { useActiveConnection } from '../../../connection/active-connection.ts';
import type { EntityLookup } from '../../../connection/use-entity-lookup.ts';
import { CompareWithMenu, type CompareWithMenuProps } from '../Compare/menus/CompareWithMenu.tsx';
import { useOpenReview } from '../use-open-review.tsx';

/** What the header of an entity offers, and the dialog that it may open. */
export function useEntityHeaderMenu(
  { fetching, fetchedAt, refetch }: EntityLookup,
  compared: CompareWithMenuProps,
): { action: HeaderAction; dialog: ReactNode } {
  const { t } = useTranslation();
  // Undefined when there is no mapping to edit; the entry is then left out of the menu, not shown
  // disabled.
  const editFieldMapping = useEditFieldMapping();
  const review = useOpenReview({ texts: 'exploration.entityMenu', entityId: compared.entityId });
  // The refresh entry is busy while the lookup fetches, and the age beside it is counted from the
  // same lookup's fetchedAt.
  const action: HeaderAction = {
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
          ...(review.entry ? [review.entry] : []),
          ...(editFieldMapping
            ? [
                {
                  label: t('exploration.entityMenu.fieldMapping.label'),
                  hint: t('exploration.entityMenu.fieldMapping.hint'),
                  icon: TableProperties,
                  onSelect: editFieldMapping,
                },
              ]
            : []),
        ]}
      />
    ),
  };
  return { action, dialog: review.dialog };
}

/** Leads to where the fields of the connected instance are chosen; a local profile has fixed ones. */
function useEditFieldMapping(): (() => void) | undefined {
  const navigate = useNavigate();
  const connection = useActiveConnection();
  // Stays undefined for a connection of another kind, and also for an external one that has no
  // instance yet.
  const id = connection.kind === 'external' ? connection.instance?.instanceId : undefined;
  if (id === undefined) return undefined;
  const hash = 'field-mapping';
  // The two kinds of id are edited on different routes with differently named parameters; the hash
  // is the same on both.
  return isUnmanagedProfileId(id)
    ? () => void navigate({ to: '/profiles/$profileId/edit', params: { profileId: id }, hash })
    : () => void navigate({ to: '/instances/$instanceId/edit', params: { instanceId: id }, hash });
}
