import { useTranslation } from 'react-i18next';
import type { RichTableFilterToggle } from '../../../components/rich-table/props.ts';

/** The switch beside the filters of a records table by which its diagrams follow them or don't. */
export function useDiagramsToggle({
  applyToDiagrams = true,
  onApplyToDiagramsChange: onChange,
}: {
  applyToDiagrams?: boolean | undefined;
  onApplyToDiagramsChange?: ((applies: boolean) => void) | undefined;
}): RichTableFilterToggle | undefined {
  const { t } = useTranslation();
  if (!onChange) return undefined;
  return {
    label: t('exploration.records.applyToDiagrams'),
    title: t(`exploration.records.${applyToDiagrams ? 'applyToDiagramsOnTitle' : 'applyToDiagramsOffTitle'}`),
    on: applyToDiagrams,
    onChange,
  };
}
