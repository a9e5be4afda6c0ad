/*
 * Tells which profile the program works against, and switches to another. A stored profile is
 * activated directly; any other id must be known as an unmanaged profile or to the signed-in
 * account, and is then connected to. Both paths call `refuseToEndWork` right before the switch.
 * The answer is read from the connection afterwards, so a failed start comes back as a status,
 * while a refusal is thrown.
 */
import { z } from 'zod';
import { filledText } from '../../../shared/ipc-contracts/common.ts';
import { isDeployed, type SaasInstance } from '../../../shared/saas-account.ts';
import { persistence } from '../../persistence/index.ts';
import { resolveSaasInstance } from '../../saas/instances.ts';
import { connectionInfo } from '../../services/connection.ts';
import { connectExternalInstance } from '../../services/external.ts';
import { activateProfile } from '../../services/profiles.ts';
import { refuseToEndWork } from '../begun-work.ts';
import { defineTool } from '../framework.ts';
import { jsonResult } from '../results.ts';

const engineStatus = defineTool({
  name: 'vandrel_amblet_engine_status',
  title: 'Active profile status',
  description:
    'Tells which profile the program works against and its state, as the status bar shows it: ' +
    'profileId (null when none is active), name, tags, schema, status (idle, starting, ready, stopping or failed), ready, endpoint and, after a failure, error.',
  input: z.object({}),
  run: () => jsonResult(connectionInfo()),
});

const activate = defineTool({
  name: 'vandrel_amblet_activate_profile',
  title: 'Activate profile',
  description:
    'Makes a profile the one that the search, entity, import and export tools work against, and answers its status. ' +
    'One tagged `local` is started on this machine, one tagged `external` is connected to over the network. ' +
    'Only one is active at a time: whatever was active before is stopped or disconnected.',
  input: z.object({
    id: filledText.describe('A profile id from vandrel_amblet_list_profiles.'),
    freshPort: z
      .boolean()
      .default(false)
      .describe('Takes a new free port in place of the last one, for a profile that the program runs itself.'),
  }),
  async run({ id, freshPort }) {
    // A snapshot from before the switch, which serves to spot that the profile asked for is
    // already active and ready.
    const before = connectionInfo();
    // Its engine would start anew, under whoever works with it.
    if (before.ready && before.profileId === id && !freshPort) return jsonResult(before);
    if (persistence.getProfile(id)) {
      await refuseToEndWork();
      await activateProfile(id, { freshPort });
    } else {
      // Throws for an unknown id. It gives undefined for an unmanaged profile, about which the
      // account has nothing to say, and the deployment check is skipped then.
      const instance = await requireProfile(id);
      if (instance) requireDeployed(instance);
      // Comes after the lookups, so that an unknown or undeployed profile is reported as such, and
      // so that no slow request lies between this check and the switch.
      await refuseToEndWork();
      await connectExternalInstance(id);
    }
    // Read anew, because somebody else can have activated another profile during the awaits.
    // Without the comparison below, the caller would get the status of a profile it never asked
    // for. An id of null is no such conflict and is answered as it is.
    const status = connectionInfo();
    if (status.profileId !== null && status.profileId !== id) {
      throw new Error(
        `The user or another agent has activated "${status.name}" (${status.profileId}) meanwhile, and only one profile is active at a time. Ask the user before you activate ${id} again.`,
      );
    }
    // A start or a connection that failed is a state, which tells why.
    return jsonResult(status);
  },
});

/** Where nobody is signed in, or the account can't be asked, there is none. */
async function findInstance(id: string): Promise<SaasInstance | null> {
  // Any failure becomes null, which `requireProfile` then reports as an unknown id, with a hint
  // about signing in.
  return resolveSaasInstance(id).catch(() => null);
}

/** Gives what the account knows of a cloud profile. */
export async function requireProfile(id: string): Promise<SaasInstance | undefined> {
  // Profiles known on this machine are settled without asking the account, so they work while
  // nobody is signed in. Undefined means that the profile exists but isn't looked up there; an id
  // that is found nowhere throws.
  if (persistence.getProfile(id) || persistence.getUnmanagedProfile(id)) return undefined;
  const instance = await findInstance(id);
  if (instance) return instance;
  throw new Error(
    `No profile with id ${id}. Use vandrel_amblet_list_profiles to see them (cloud profiles are listed only while an account is signed in).`,
  );
}

/**
 * An empty state is told as "unknown", so the message never ends in empty brackets.
 */
function requireDeployed(instance: SaasInstance): void {
  if (isDeployed(instance)) return;
  throw new Error(
    `"${instance.name}" is still being provisioned (state: ${instance.state || 'unknown'}), so there is nothing to connect to yet.`,
  );
}

export const engineTools = [engineStatus, activate];
