/** An organization of the cloud account. */
export interface SaasOrganization {
  id: string;
  name: string;
  domains: string[];
  createdAt: string | null;
  memberCount: number;
  adminCount: number;
  /** Null where the service doesn't count them. */
  instanceCount: number | null;
  /** The signed-in user's role in it. */
  viewerRole: string | null;
  viewerRoleSource: string | null;
}

/** A cloud profile of an organization, as its members see it. */
export interface SaasOrganizationInstance {
  id: string;
  name: string;
  owner: { id: string; label: string; type: string } | null;
  state: string;
  apiUrl: string;
  createdAt: string | null;
  protected: boolean;
  assignedMemberCount: number | null;
  viewerRole: string | null;
  viewerRoleSource: string | null;
}
