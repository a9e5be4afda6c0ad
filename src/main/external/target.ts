import type { ExternalInstanceRef } from '../../shared/external-state.ts';
import type { UnmanagedProbe } from '../../shared/ipc-contracts/self-run-profiles.ts';
import { hasClientCredentials } from '../../shared/profile-tags.ts';
import { persistence } from '../persistence/index.ts';
import { accountToken } from '../saas/client.ts';
import { clientSecretKey, prepareToStore, readSecretOfOpenKeyring } from '../secrets/secret-store.ts';
import { KeyringClosedError } from '../shell/credential-encryption.ts';
import { clientTokens } from './client-credentials.ts';
import type { InstanceTarget } from './transport.ts';

/** No client secret is stored for the deployment, or none that may go to its token endpoint. */
export class MissingSecretError extends Error {
  override readonly name = 'MissingSecretError';
}

/** The account's token goes to its cloud instances, and never to a deployment of somebody's own. */
export function targetFor({ origin, instanceId, apiUrl }: ExternalInstanceRef): InstanceTarget {
  switch (origin) {
    case 'saas':
    case 'attached':
      return saasTarget(apiUrl);
    case 'unmanaged':
      return unmanagedTarget(instanceId);
    default:
      throw new Error(`unknown external origin ${origin satisfies never}`);
  }
}

export function saasTarget(apiUrl: string): InstanceTarget {
  // The session keeps its token fresh by itself: one that is refused isn't allowed there.
  return { apiUrl, token: async (refused) => (refused === undefined ? accountToken() : undefined) };
}

/** Fails for a deployment that isn't registered any more. */
export function unmanagedTarget(profileId: string): InstanceTarget {
  const profile = persistence.getUnmanagedProfile(profileId);
  if (!profile) throw new Error(`no unmanaged profile ${profileId}`);
  return draftTarget({ ...profile, profileId });
}

/** For a deployment as it is in a form. The secret that is stored for its profile serves where none was typed. */
export function draftTarget({ apiUrl, profileId, clientSecret, ...client }: UnmanagedProbe): InstanceTarget {
  const { tokenUrl, clientId } = client;
  if (!hasClientCredentials(client) || !tokenUrl || !clientId) return { apiUrl, token: async () => undefined };
  const secret = async () => clientSecret ?? storedSecret(tokenUrl, profileId);
  return { apiUrl, token: clientTokens({ tokenUrl, clientId, secret }) };
}

/** A stored secret was given to one token endpoint: another host has to be told it anew. */
export function keepsSecret(stored: { tokenUrl?: string } | null, tokenUrl: string): boolean {
  return stored?.tokenUrl !== undefined && new URL(stored.tokenUrl).origin === new URL(tokenUrl).origin;
}

/** It was closed at the last look. Then it has to be asked again: for reading it is asked once a run. */
let isKeyringClosed = false;

async function storedSecret(tokenUrl: string, profileId = ''): Promise<string> {
  if (keepsSecret(persistence.getUnmanagedProfile(profileId), tokenUrl)) {
    if (isKeyringClosed) await prepareToStore().catch(() => {});
    try {
      const secret = await readSecretOfOpenKeyring(clientSecretKey(profileId));
      isKeyringClosed = false;
      if (secret !== undefined) return secret;
    } catch (error) {
      isKeyringClosed = error instanceof KeyringClosedError;
      throw error;
    }
  }
  throw new MissingSecretError("no client secret is stored for this profile - re-enter it on the profile's edit page");
}
