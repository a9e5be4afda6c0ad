import { useTranslation } from 'react-i18next';
import { parseDateTime } from '../../../shared/date-time.ts';
import type { ExternalInstanceRef } from '../../../shared/external-state.ts';
import type { InstanceDetails } from '../../../shared/saas-account.ts';
import { Card } from '../../components/Card.tsx';
import { useFormatters } from '../../providers/LocaleProvider.tsx';
import './InstanceFacts.css';

interface InstanceFactsProps {
  instance: ExternalInstanceRef | null;
  details: InstanceDetails | null;
}

export function InstanceFacts({ instance, details }: InstanceFactsProps) {
  const { t } = useTranslation();
  const { formatDateTime } = useFormatters();
  const createdAt = parseDateTime(details?.createdAt ?? '');
  const facts = [
    ['created', createdAt === undefined ? '' : formatDateTime(createdAt, { dateStyle: 'medium' })],
    ['region', details?.awsRegion],
    ['endpoint', instance?.apiUrl],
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
