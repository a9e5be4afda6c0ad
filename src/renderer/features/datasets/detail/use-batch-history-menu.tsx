import { Trash2 } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Menu } from '../../../components/menu/Menu.tsx';
import type { HeaderAction } from '../../../components/page/header-action.ts';
import { UploadedAge } from './UploadedAge.tsx';

interface BatchHistoryMenu {
  /** In milliseconds since 1970. */
  uploadedAt: number;
  canDelete: boolean;
  onDelete: () => void;
}

/** What can be done with a dataset, for the head of its page. */
export function useBatchHistoryMenu({ uploadedAt, canDelete, onDelete }: BatchHistoryMenu): HeaderAction {
  const { t } = useTranslation();
  const remove = {
    icon: Trash2,
    label: t('batch.detail.menu.delete.label'),
    hint: t(canDelete ? 'batch.detail.menu.delete.hint' : 'batch.datasets.backendRequired'),
    disabled: !canDelete,
    onSelect: onDelete,
  };
  return {
    kind: 'menu',
    label: t('batch.detail.menu.trigger'),
    info: <UploadedAge at={uploadedAt} />,
    menu: <Menu items={[remove]} />,
  };
}
