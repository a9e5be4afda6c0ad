/*
 * Lets the user choose how many days screening lists are kept. The query cache is the only state:
 * a choice is written there first and stored afterwards, and a failed write causes a new read.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useTranslation } from 'react-i18next';
import { Card } from '../../components/Card.tsx';
import { Select } from '../../components/ui/Select.tsx';
import { vandrelBridge } from '../../lib/bridge.ts';
import { ONCE_A_VISIT } from '../../lib/query-options.ts';
import { trackPreference } from './preference-changed.ts';
import { SettingRow } from './SettingRow.tsx';

/** In days. */
const RETENTION_OPTIONS = [0, 7, 30, 90, 365];

const retention = {
  ...ONCE_A_VISIT,
  queryKey: ['screening-retention'],
  queryFn: () => vandrelBridge().screeningLists.getRetention(),
};

export function ScreeningCard() {
  const { t } = useTranslation();
  const queryClient = useQueryClient();
  const { data: days } = useQuery(retention);
  // Without an answer there is no value to select, so the card stays away, also when the read
  // fails.
  if (days === undefined) return null;

  const choose = (chosen: number) => {
    trackPreference('screening-retention', String(chosen));
    // Moves the select at once, without waiting for the main process.
    queryClient.setQueryData(retention.queryKey, chosen);
    vandrelBridge()
      .screeningLists.setRetention(chosen)
      .catch(() => queryClient.invalidateQueries(retention)); // shows what is kept instead
  };
  // A stored value that is not offered still needs an option: 14 gives 0, 7, 14, 30, 90, 365,
  // while 30 adds nothing to the Set. The comparison is by number, since the default sort would
  // put 365 before 7.
  const options = [...new Set([...RETENTION_OPTIONS, days])].sort((a, b) => a - b);
  return (
    <Card title={t('preferences.screening.title')}>
      <SettingRow label={t('preferences.screening.label')} description={t('preferences.screening.body')}>
        <Select
          aria-label={t('preferences.screening.label')}
          value={days}
          onChange={(event) => choose(Number(event.target.value))}
        >
          {options.map((count) => (
            <option key={count} value={count}>
              {count === 0 ? t('preferences.screening.none') : t('preferences.screening.days', { count })}
            </option>
          ))}
        </Select>
      </SettingRow>
    </Card>
  );
}
