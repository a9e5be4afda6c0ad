/*
 * Asks the main process whether a stored list belongs to the file and, if so, draws a button that
 * passes the match to onUpdate. The button itself changes nothing; its tooltip tells what an
 * update would bring.
 */
import { useQuery } from '@tanstack/react-query';
import { RefreshCw } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { FileProfile } from '../../../shared/file-profile.ts';
import type { ScreeningListMatch } from '../../../shared/screening-list.ts';
import { Button } from '../../components/ui/Button.tsx';
import { vandrelBridge } from '../../lib/bridge.ts';
import { EACH_VISIT } from '../../lib/query-options.ts';
import { useFormatters } from '../../providers/LocaleProvider.tsx';
import { useCountText } from '../../providers/use-count-text.ts';

/** Offers to update the list that the file belongs to, when there is one. */
export function UpdateMatchButton({
  file: { filePath },
  onUpdate,
}: {
  file: FileProfile;
  onUpdate: (match: ScreeningListMatch) => void;
}) {
  const { t } = useTranslation();
  const { formatNumber } = useFormatters();
  const countText = useCountText();
  const { data: match } = useQuery({
    queryKey: ['list-for-file', filePath],
    // The answer is cached under the file path, so another path is a query of its own.
    queryFn: () => vandrelBridge().screeningLists.findForFile(filePath),
    ...EACH_VISIT,
    gcTime: 0, // the file may have changed since
  });
  // There is no data while the first query runs or after it failed, so the button appears only
  // once a match is known.
  if (!match) return null;
  const { list, sharedKeys, rows } = match;
  // Gives the tooltip's second line, in this fixed order. Each count is passed twice: formatted
  // for display, and raw so that the wording can follow the number.
  const changes = (['added', 'removed', 'changed', 'unchanged'] as const).map(
    (change) => `${formatNumber(rows[change])} ${countText(`batchSearch.lists.matchedRows.${change}`, rows[change])}`,
  );
  const shared = countText('batchSearch.lists.matchedShared', sharedKeys, { name: list.name });
  return (
    <Button variant="outline" size="sm" title={`${shared}\n${changes.join(' · ')}`} onClick={() => onUpdate(match)}>
      <RefreshCw aria-hidden />
      {t('batchSearch.lists.matchedAction', { name: list.name })}
    </Button>
  );
}
