import { notFound, useParams } from '@tanstack/react-router';
import { useTranslation } from 'react-i18next';
import { isDeployed } from '../../../shared/saas-account.ts';
import { ViewState } from '../../components/ui/ViewState.tsx';
import { ExportPage } from '../../features/profiles/export/ExportPage.tsx';
import { useExternalInstance } from '../../features/profiles/queries.ts';

export function ExportInstancePage() {
  const { t } = useTranslation();
  const { instanceId } = useParams({ from: '/instances/$instanceId/export' });
  const { data: instance, isPending } = useExternalInstance(instanceId);
  if (isPending) return <ViewState kind="loading">{t('app.loadingProfile')}</ViewState>;
  if (!instance) throw notFound();
  return (
    <ExportPage
      key={instanceId}
      info={{
        subject: { kind: 'instance', instanceId },
        name: instance.name,
        connectInstanceId: instanceId,
        blocked: isDeployed(instance) ? undefined : 'not-deployed',
      }}
    />
  );
}
