/*
 * Opens the form for the cloud instance in the address once CloudInstance has read it.
 */
import { useParams } from '@tanstack/react-router';
import { ExternalInstanceForm } from '../../features/profiles/external-form/ExternalInstanceForm.tsx';
import { CloudInstance } from './CloudInstance.tsx';

/**
 * The key mounts everything afresh for another id, so no form state carries over.
 */
export function EditInstancePage() {
  const { instanceId } = useParams({ from: '/instances/$instanceId/edit' });
  return (
    <CloudInstance key={instanceId} id={instanceId}>
      {(instance) => <ExternalInstanceForm instance={instance} />}
    </CloudInstance>
  );
}
