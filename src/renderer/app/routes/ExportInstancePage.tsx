/*
 * Shows the export page for the cloud instance in the address, blocked as 'not-deployed' while it
 * isn't deployed.
 */
import { useParams } from '@tanstack/react-router';
import { isDeployed } from '../../../shared/saas-account.ts';
import { ExportPage } from '../../features/profiles/export/ExportPage.tsx';
import { CloudInstance } from './CloudInstance.tsx';

/**
 * The one id serves twice, as the subject of the export and as the instance to connect.
 */
export function ExportInstancePage() {
  const { instanceId } = useParams({ from: '/instances/$instanceId/export' });
  return (
    <CloudInstance key={instanceId} id={instanceId}>
      {(instance) => (
        <ExportPage
          info={{
            subject: { kind: 'instance', instanceId },
            name: instance.name,
            connectInstanceId: instanceId,
            blocked: isDeployed(instance) ? undefined : 'not-deployed',
          }}
        />
      )}
    </CloudInstance>
  );
}
