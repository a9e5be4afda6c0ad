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

export interface SaasOrganizationMember {
  id: string;
  email: string | null;
  name: string | null;
  lastActive: string | null;
  role: string;
  assignedInstanceCount: number | null;
  assignedInstances: { instanceId: string; role: string; roleSource: string }[] | null;
  /** Belongs to none of the organization's domains. */
  external: boolean;
  joined: string;
}

export interface SaasInvitation {
  id: string;
  email: string | null;
  invited: string;
}

export interface SaasOrganizationWithPeople extends SaasOrganization {
  members: SaasOrganizationMember[];
  invitations: SaasInvitation[] | null;
}

interface EventReference {
  id: string;
  name: string;
  type: string;
}

/** The newest events first. */
export interface OrganizationEventPage {
  /** Asks for the next, older page; null when there is none. */
  cursor: string | null;
  events: {
    id: string;
    time: string;
    action: string;
    actor: EventReference;
    targets: EventReference[];
    context: { field: string; value: string; previousValue: string | null }[];
  }[];
}

/** An account found by its e-mail address. */
export interface SaasUser {
  id: string;
  email: string;
  name: string;
}
