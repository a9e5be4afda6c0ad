import { logoUrl } from '../../account/avatar-address.ts';
import { useOrganizations } from '../../account/organization-queries.ts';
import { RemoteAvatar } from '../../components/RemoteAvatar.tsx';

/** Nothing until the logo is there, nor without one. */
export function OrganizationLogo({ domains }: { domains: readonly string[] }) {
  return <RemoteAvatar src={logoUrl(domains[0])} />;
}

/** That of the organization which a cloud instance belongs to, as far as the user can see it. */
export function InstanceOrganizationLogo({ organizationId }: { organizationId: string | undefined }) {
  const owner = useOrganizations().data?.find(({ id }) => id === organizationId);
  return owner ? <OrganizationLogo domains={owner.domains} /> : null;
}
