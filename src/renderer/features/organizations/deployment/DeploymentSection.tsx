/*
 * Chooses between the full card, nothing at all, and a titled card holding a loading or failure
 * line, going by how far the query has come. All other props pass through to the full card
 * untouched.
 */
import type { UseQueryResult } from '@tanstack/react-query';
import { useTranslation } from 'react-i18next';
import type { InstanceSettings } from '../../../../shared/saas-instance-settings.ts';
import { Card } from '../../../components/Card.tsx';
import { FailureLine } from '../../../components/FailureLine.tsx';
import { ipcErrorMessage } from '../../../lib/ipc-error-message.ts';
import { DeploymentCard, type DeploymentCardProps } from './DeploymentCard.tsx';

export interface DeploymentSectionProps extends Omit<DeploymentCardProps, 'settings'> {
  query: UseQueryResult<InstanceSettings | null>;
}

export function DeploymentSection({ query: { data: settings, error }, ...card }: DeploymentSectionProps) {
  const { t } = useTranslation();
  // Data is checked before the error because a query keeps its last data when a refetch fails, so
  // the card then stays on screen.
  if (settings) return <DeploymentCard settings={settings} {...card} />;
  // Null is an answer and hides the section; undefined means there is no answer yet and falls
  // through to the loading or failure line.
  if (settings === null) return null;
  return (
    <Card title={t('organizations.deployment.title')}>
      {error ? (
        <FailureLine>{t('organizations.deployment.error', { detail: ipcErrorMessage(error) })}</FailureLine>
      ) : (
        <p className="vr-tone-muted">{t('organizations.deployment.loading')}</p>
      )}
    </Card>
  );
}
