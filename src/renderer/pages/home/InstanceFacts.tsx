/*
 * Lists when an external instance was created, its region and its endpoint. The store's unmanaged
 * profiles tell whether it is self-run; if not, the date and region come from the account's
 * details. A value that is missing or empty shows as a dash without a tooltip.
 */
import { useTranslation } from 'react-i18next';
import { parseDateTime } from '../../../shared/date-time.ts';
import type { ExternalInstanceRef } from '../../../shared/external-state.ts';
import type { InstanceDetails } from '../../../shared/saas-account.ts';
import { shownAddress } from '../../../shared/shown-address.ts';
import { Card } from '../../components/Card.tsx';
import { useVandrel } from '../../connection/VandrelStoreProvider.tsx';
import { useFormatters } from '../../providers/LocaleProvider.tsx';
import './InstanceFacts.css';

interface InstanceFactsProps {
  instance: ExternalInstanceRef | null;
  /** What the cloud account knows of it. */
  details: InstanceDetails | null;
}

export function InstanceFacts({ instance, details }: InstanceFactsProps) {
  const { t } = useTranslation();
  const { formatDateTime } = useFormatters();
  const { unmanagedProfiles } = useVandrel();
  const selfRun = unmanagedProfiles.find(({ id }) => id === instance?.instanceId);
  // The profile's own date wins, and the account's text is parsed just when there is none.
  const createdAt = selfRun?.createdAt ?? parseDateTime(details?.createdAt ?? '');
  // A self-run instance has no region row at all, while a managed one whose details aren't there
  // yet keeps the row with a dash.
  const facts = [
    ['created', createdAt === undefined ? '' : formatDateTime(createdAt, { dateStyle: 'medium' })],
    ...(selfRun ? [] : [['region', details?.awsRegion]]),
    ['endpoint', instance && shownAddress(instance.apiUrl)],
  ];
  return (
    <Card title={instance?.name || t('external.chipLabel')} description={t('home.instance.description')}>
      <dl className="vr-instance-facts">
        {facts.map(([fact, value]) => (
          <div key={fact}>
            <dt>{t(`home.instance.${fact}`)}</dt>
            <dd className="vr-cut" title={value || undefined}>
              {value || '—'}
            </dd>
          </div>
        ))}
      </dl>
    </Card>
  );
}
