import { messageOf } from '../../shared/error-message.ts';
import type { FeatureFlagChange, InstanceLocation } from '../../shared/ipc-contracts/cloud-account.ts';
import type { InstanceDetails, InstanceMetrics, SaasInstance } from '../../shared/saas-account.ts';
import type { FeatureFlag, InstanceSettings } from '../../shared/saas-instance-settings.ts';
import { log } from '../logger.ts';
import { persistence } from '../persistence/index.ts';
import { saasField } from './client.ts';
import { allPages, askAbout, unlessUnavailable } from './reads.ts';

const INSTANCE = 'id name ownerID apiURL status { state }';

const LIST_INSTANCES = `query AmbletListInstances($page: Int!, $pageSize: Int) {
  vandRel { listInstances(page: $page, pageSize: $pageSize) { instances { ${INSTANCE} } total } }
}`;
const READ_INSTANCE = `query AmbletInstance($id: ID!) { vandRel { instance(id: $id) { ${INSTANCE} } } }`;
const READ_METRICS = `query AmbletInstanceMetrics($id: ID!) {
  vandRel { instance(id: $id) { metrics { totalRecords totalEntities } } }
}`;
const READ_DETAILS = `query AmbletInstanceDetails($id: ID!) {
  vandRel { instance(id: $id) { creationTime awsRegion } }
}`;
// Each member of the union names its fields: they share no type that could be asked for them.
const FLAG = 'key label description editable';
const READ_SETTINGS = `query AmbletInstanceSettings($id: ID!, $language: String) {
  vandRel {
    instance(id: $id) {
      awsAccount
      awsRegion
      awsAccountOptions { account regions }
      featureFlags(language: $language) {
        __typename
        ... on FeatureFlagBool { ${FLAG} boolValue boolDefault }
        ... on FeatureFlagEnum { ${FLAG} enumValue enumDefault enumOptions }
        ... on FeatureFlagInt { ${FLAG} intValue intDefault intMin intMax }
        ... on FeatureFlagString { ${FLAG} stringValue stringDefault stringPattern }
      }
    }
  }
}`;
const RENAME = `mutation AmbletRenameInstance($updateInstanceInput: UpdateInstanceInput!) {
  vandRel { updateInstance(updateInstanceInput: $updateInstanceInput) { ${INSTANCE} } }
}`;
const PROTECT = `mutation AmbletSetInstanceProtection($id: ID!, $protected: Boolean!) {
  vandRel { setInstanceProtection(id: $id, protected: $protected) { id protected } }
}`;
const TRANSFER = `mutation AmbletTransferInstance($id: ID!, $targetID: ID!) {
  vandRel { transferInstance(id: $id, targetID: $targetID) { ${INSTANCE} } }
}`;
const SET_FLAGS = `mutation AmbletSetInstanceFeatureFlags($input: SetInstanceFeatureFlagsInput!) {
  vandRel { setInstanceFeatureFlags(input: $input) { id } }
}`;
const SET_LOCATION = `mutation AmbletSetInstanceLocation($input: SetInstanceLocationInput!) {
  vandRel { setInstanceLocation(input: $input) { id } }
}`;

interface InstanceNode {
  id: string;
  name: string;
  ownerID?: string | null;
  apiURL?: string | null;
  status?: { state?: string | null } | null;
}

interface FlagNode {
  __typename: string;
  key: string;
  label: string;
  description: string;
  editable: boolean;
  boolValue?: boolean | null;
  boolDefault?: boolean | null;
  enumValue?: string | null;
  enumDefault?: string | null;
  enumOptions?: string[] | null;
  intValue?: number | null;
  intDefault?: number | null;
  intMin?: number | null;
  intMax?: number | null;
  stringValue?: string | null;
  stringDefault?: string | null;
  stringPattern?: string | null;
}

function toInstance({ id, name, ownerID, apiURL, status }: InstanceNode): SaasInstance {
  return {
    id,
    name,
    hosting: 'managed',
    state: status?.state ?? '',
    apiUrl: apiURL ?? '',
    // The others belong to a user.
    ...(ownerID?.startsWith('o-') && { organizationId: ownerID }),
  };
}

/** Those that the account reaches. */
export function listInstances(): Promise<SaasInstance[]> {
  return unlessUnavailable('instances', async () => {
    const nodes = await allPages('instances', async (page) => {
      const { instances, total } = await saasField<{ instances: InstanceNode[]; total: number }>(LIST_INSTANCES, page);
      return { entries: instances, total };
    });
    return nodes.map(toInstance);
  });
}

/** Whoever owns it; null when there is none with this id. */
export async function getInstance(id: string): Promise<SaasInstance | null> {
  const instance = await askAbout<InstanceNode>(READ_INSTANCE, id);
  return instance && { ...toInstance(instance), ...(persistence.isAttachedInstance(id) && { attached: true }) };
}

/** One of the account's, or one of others that was attached. */
export async function resolveSaasInstance(id: string): Promise<SaasInstance | null> {
  if (persistence.isAttachedInstance(id)) return getInstance(id);
  return (await listInstances()).find((instance) => instance.id === id) ?? null;
}

/** The service refuses those of an instance that isn't deployed: nobody is shown that as a failure. */
export async function getInstanceMetrics(id: string): Promise<InstanceMetrics | null> {
  const instance = await unlessItFails('metrics', id, () =>
    askAbout<{ metrics: { totalRecords: number; totalEntities: number } | null }>(READ_METRICS, id),
  );
  return instance?.metrics
    ? { records: instance.metrics.totalRecords, entities: instance.metrics.totalEntities }
    : null;
}

export async function getInstanceDetails(id: string): Promise<InstanceDetails | null> {
  const instance = await unlessItFails('details', id, () =>
    askAbout<{ creationTime: string | null; awsRegion: string | null }>(READ_DETAILS, id),
  );
  return instance && { createdAt: instance.creationTime ?? null, awsRegion: instance.awsRegion ?? null };
}

async function unlessItFails<T>(what: string, id: string, read: () => Promise<T>): Promise<T | null> {
  try {
    return await read();
  } catch (error) {
    log.info(`[saas] no ${what} for instance ${id}:`, messageOf(error));
    return null;
  }
}

/** How it is deployed; the texts of its options in the language, where there are any. */
export async function getInstanceSettings(id: string, language: string): Promise<InstanceSettings | null> {
  const instance = await askAbout<Omit<InstanceSettings, 'featureFlags'> & { featureFlags: FlagNode[] | null }>(
    READ_SETTINGS,
    id,
    { language },
  );
  if (!instance) return null;
  const { awsAccount, awsRegion, awsAccountOptions, featureFlags } = instance;
  return {
    awsAccount: awsAccount ?? null,
    awsRegion: awsRegion ?? null,
    awsAccountOptions: awsAccountOptions ?? null,
    featureFlags: (featureFlags ?? []).flatMap((flag) => featureFlagOf(flag) ?? []),
  };
}

function featureFlagOf({ __typename, key, label, description, editable, ...node }: FlagNode): FeatureFlag | undefined {
  const flag = { key, label, description, editable };
  switch (__typename) {
    case 'FeatureFlagBool':
      return { ...flag, type: 'bool', value: node.boolValue ?? false, defaultValue: node.boolDefault ?? false };
    case 'FeatureFlagEnum': {
      const { enumValue, enumDefault, enumOptions } = node;
      return {
        ...flag,
        type: 'enum',
        value: enumValue ?? '',
        defaultValue: enumDefault ?? '',
        options: enumOptions ?? [],
      };
    }
    case 'FeatureFlagInt': {
      const { intValue, intDefault, intMin, intMax } = node;
      return {
        ...flag,
        type: 'int',
        value: intValue ?? 0,
        defaultValue: intDefault ?? 0,
        min: intMin ?? null,
        max: intMax ?? null,
      };
    }
    case 'FeatureFlagString': {
      const { stringValue, stringDefault, stringPattern } = node;
      return {
        ...flag,
        type: 'string',
        value: stringValue ?? '',
        defaultValue: stringDefault ?? '',
        pattern: stringPattern ?? '',
      };
    }
    default:
      // A newer service: its fields can't be asked for, not even the key.
      log.warn(`[saas] skipping feature flag of unknown type ${__typename}`);
  }
}

export async function renameInstance(id: string, name: string): Promise<SaasInstance> {
  return toInstance(await saasField<InstanceNode>(RENAME, { updateInstanceInput: { id, name } }));
}

/** Gives the flag as it is then. */
export async function setInstanceProtection(id: string, isProtected: boolean): Promise<boolean> {
  return (await saasField<{ protected: boolean }>(PROTECT, { id, protected: isProtected })).protected;
}

/** To an organization or a user. */
export async function transferInstance(id: string, targetId: string): Promise<SaasInstance> {
  return toInstance(await saasField<InstanceNode>(TRANSFER, { id, targetID: targetId }));
}

/** All or none of them. */
export async function setInstanceFeatureFlags(id: string, changes: FeatureFlagChange[]): Promise<void> {
  const flags = changes.map((change) =>
    'reset' in change ? { key: change.key, reset: true } : { key: change.key, [`${change.type}Value`]: change.value },
  );
  await saasField(SET_FLAGS, { input: { id, flags } });
}

/** What the location leaves out stays. */
export async function setInstanceLocation(id: string, location: InstanceLocation): Promise<void> {
  await saasField(SET_LOCATION, { input: { id, ...location } });
}
