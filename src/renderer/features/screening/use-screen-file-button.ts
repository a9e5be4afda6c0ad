import { Upload } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { ActionButton } from '../../components/page/header-action.ts';
import { useSimpleUi } from '../../providers/simple-ui/SimpleUiProvider.tsx';
import { useOpenAndShow } from '../workspace/use-open-and-show.ts';

/** Leads from a search to the screening of a whole file; the simple interface has none. */
export function useScreenFileButton():
  | Required<Pick<ActionButton, 'label' | 'title' | 'icon' | 'onClick'>>
  | undefined {
  const { t } = useTranslation();
  const { simple } = useSimpleUi();
  const openAndShow = useOpenAndShow();
  if (simple) return undefined;
  return {
    label: t('batchSearch.screenFile'),
    title: t('batchSearch.screenFileTitle'),
    icon: Upload,
    onClick: () => openAndShow(({ openScreeningTab }) => openScreeningTab()),
  };
}
