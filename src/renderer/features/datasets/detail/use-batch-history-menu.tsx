import { Trash2 } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Menu } from '../../../components/menu/Menu.tsx';
import type { HeaderAction } from '../../../components/page/header-action.ts';
import { UploadedAge } from './UploadedAge.tsx';

interface BatchHistoryMenu {
  /** In milliseconds since 1970. */
  uploadedAt: number;
  /** Why it can't be deleted now: the key of its text. */
  obstacle: string | null;
  onDelete: () => void;
}

/** What can be done with a dataset, for the head of its page. */
export function useBatchHistoryMenu({ uploadedAt, obstacle, onDelete }: BatchHistoryMenu): HeaderAction {
  const { t } = useTranslation();
  const remove = {
    icon: Trash2,
    label: t('batch.detail.menu.delete.label'),
    hint: t(obstacle ?? 'batch.detail.menu.delete.hint'),
    disabled: obstacle !== null,
    onSelect: onDelete,
  };
  return {
    kind: 'menu',
    label: t('batch.detail.menu.trigger'),
    info: <UploadedAge at={uploadedAt} />,
    menu: <Menu items={[remove]} />,
  };
}
