/** The one role that the account service knows: it opens every cloud instance, also those of others. */
export const ADMIN_ROLE = 'ADMIN';

export function isAdminAccount(account: { readonly role?: string | null } | null | undefined): boolean {
  return account?.role === ADMIN_ROLE;
}

interface Instance {
  /** As the account service names it; empty when it reports none. */
  readonly state: string;
}

/** A cloud instance that the account reaches. */
export interface SaasInstance extends Instance {
  readonly id: string;
  readonly name: string;
  /** Left out where the service doesn't tell. */
  readonly hosting?: string;
  /** Empty while it has none. */
  readonly apiUrl: string;
  /** Of the organization that owns it; a user's own has none. */
  readonly organizationId?: string;
  /** Belongs to another account, and was attached by its id. */
  readonly attached?: boolean;
  /** The account's own, and attached by its id all the same. */
  readonly alsoAttached?: boolean;
  /** Attached, and nothing but its id is known. */
  readonly unreadable?: boolean;
}

/** The account's own instances, then the attached ones. What is both is the account's own, and can be detached. */
export function mergeInstances(owned: readonly SaasInstance[], attached: readonly SaasInstance[]): SaasInstance[] {
  const ownIds = new Set(owned.map(({ id }) => id));
  const attachedIds = new Set(attached.map(({ id }) => id));
  return [
    ...owned.map((instance) => (attachedIds.has(instance.id) ? { ...instance, alsoAttached: true } : instance)),
    ...attached.filter(({ id }) => !ownIds.has(id)),
  ];
}

export const SAAS_STATE_READY = 'READY';

/** Only a deployed instance has an endpoint and data. */
export function isDeployed({ state }: Instance): boolean {
  return state === SAAS_STATE_READY;
}

/** Holds no cloud resources, so it can still move to another region or account. Not the opposite of `isDeployed`. */
export function isUndeployed({ state }: Instance): boolean {
  return state === 'CREATED' || state === 'DESTROYED';
}

export type InstanceTone = 'ready' | 'busy' | 'error' | 'neutral';

export function instanceTone({ state }: Instance): InstanceTone {
  switch (state) {
    case SAAS_STATE_READY:
      return 'ready';
    case 'PENDING':
    case 'IN_PROGRESS':
      return 'busy';
    case 'ERROR':
      return 'error';
    default:
      return 'neutral';
  }
}

/** How much an instance holds. */
export interface InstanceMetrics {
  readonly records: number;
  readonly entities: number;
}

export interface InstanceDetails {
  /** A date and time as the account service writes it. */
  readonly createdAt: string | null;
  readonly awsRegion: string | null;
}
