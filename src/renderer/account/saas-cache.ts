import { useAuth } from './AuthProvider.tsx';

/** Begins the key of every cached answer of the cloud account. */
export const SAAS_KEY = 'saas';

/** What was asked: the second part of the keys. Behind it stand the account and the ids of what it was about. */
export type SaasAnswer =
  | 'active-organization'
  | 'instance'
  | 'instance-settings'
  | 'instances'
  | 'organization'
  | 'organization-events'
  | 'organization-instances'
  | 'organizations'
  | 'pending-invitations'
  | 'users';

/** Answers of the cloud account stay on screen while they are read again, at each opening of a view that shows them. */
export const CACHED = { gcTime: Number.POSITIVE_INFINITY, staleTime: 60_000, refetchOnMount: 'always' } as const;

/** Who is signed in: part of every key, so that nobody is shown another account's answers. */
export function useAccountKey(): string | null {
  return useAuth().account?.email ?? null;
}
