export const LOCAL_TAGS: readonly string[] = ['local'];

export function instanceTags(hosting: string): string[] {
  return [hosting, 'external'];
}

/** Instances attached by id report no hosting when their details can't be read. */
export function attachedTags(hosting: string | undefined): string[] {
  return [hosting || 'managed', 'external', 'attached'];
}

interface Credentials {
  readonly tokenUrl?: string;
  readonly clientId?: string;
}

/** Decides both whether a self-run deployment is sent a token and which badge it wears. */
export function hasClientCredentials({ tokenUrl, clientId }: Credentials): boolean {
  return Boolean(tokenUrl && clientId);
}

export function unmanagedTags(profile: Credentials): string[] {
  return selfRunTags(!hasClientCredentials(profile));
}

function selfRunTags(noAuth: boolean): string[] {
  return noAuth ? ['external', 'no-auth'] : ['external'];
}

interface InstanceRef {
  readonly origin: 'saas' | 'attached' | 'unmanaged';
  readonly hosting?: string;
  readonly noAuth?: boolean;
}

/** The tags of the connected external instance. */
export function externalTags(ref: InstanceRef | null | undefined): string[] {
  switch (ref?.origin) {
    case 'saas':
      return ref.hosting ? instanceTags(ref.hosting) : ['external'];
    case 'attached':
      return attachedTags(ref.hosting);
    case 'unmanaged':
      return selfRunTags(ref.noAuth === true);
    default:
      return ['external'];
  }
}
