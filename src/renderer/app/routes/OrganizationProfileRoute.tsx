/*
 * Shows the organization's profile for the instance id in the address; the key keeps state of one
 * instance from reaching another.
 */
import { useParams } from '@tanstack/react-router';
import { ORGANIZATION_PROFILE_PATH } from '../../features/organizations/paths.ts';
import { OrganizationProfilePage } from '../../features/organizations/profile/OrganizationProfilePage.tsx';

export function OrganizationProfileRoute() {
  const { instanceId } = useParams({ from: ORGANIZATION_PROFILE_PATH });
  return <OrganizationProfilePage key={instanceId} instanceId={instanceId} />;
}
