/*
 * Lets the user switch analytics on or off. What is stored is the opposite of what is shown,
 * "disabled", so the value is turned round for the switch.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useTranslation } from 'react-i18next';
import { Card } from '../../components/Card.tsx';
import { SwitchRow } from '../../components/ui/Switch.tsx';
import { vandrelBridge } from '../../lib/bridge.ts';
import { ONCE_A_VISIT } from '../../lib/query-options.ts';
import { onOrOff, trackPreference } from './preference-changed.ts';

const optOut = {
  ...ONCE_A_VISIT,
  queryKey: ['analytics-disabled'],
  queryFn: () => vandrelBridge().analyticsDisabled.get(),
};

export function PrivacyCard() {
  const { t } = useTranslation();
  const queryClient = useQueryClient();
  // Until the read answers, and if it fails, the switch stands at on.
  const { data: isDisabled = false } = useQuery(optOut);

  const toggle = async () => {
    // Before the write: this is the last thing that is counted of who opts out.
    trackPreference('analytics', onOrOff(isDisabled));
    // The cache takes the answer of the write and not the wish, so the switch moves only after
    // storing and stays put when that fails.
    queryClient.setQueryData(optOut.queryKey, await vandrelBridge().analyticsDisabled.set(!isDisabled));
  };
  return (
    <Card title={t('preferences.privacy.title')}>
      <SwitchRow
        label={t('preferences.analytics.label')}
        description={t('preferences.analytics.body')}
        checked={!isDisabled}
        onClick={() => toggle().catch(() => {})}
      />
    </Card>
  );
}
