import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { z } from 'zod';
import type { ConfigSync, SyncInfo } from '../../shared/config-sync.ts';
import { messageOf } from '../../shared/error-message.ts';
import { isObject } from '../../shared/is-object.ts';
import { searchRuleSetNames } from '../../shared/rule-fields.ts';
import type { RuleSummary } from '../../shared/rules.ts';
import { request } from '../internet/request.ts';
import { log } from '../logger.ts';
import { parsedJson } from '../parsed-json.ts';
import { saasField } from '../saas/client.ts';
import { keyedQueue } from '../serial-queue.ts';
import { externalInstanceDir, externalRuleConfigPath } from '../vandrel/profile-dirs.ts';
import { buildDuplicateLinkRules, parseRules } from '../vandrel/rule-config.ts';
import { writeAtomic } from '../write-atomic.ts';

// The cloud account holds the configuration of each of its instances in two halves: the rules, and the schema as
// GraphQL text. A copy of both is kept here: rules have their names without the network, too.

const CONFIG_REFRESH_MS = 3_600_000;

const CONFIG_VERSIONING = `query AmbletConfigVersioning($id: ID!) {
  vandRel { instance(id: $id) { configVersioning { deployed latest } } }
}`;
const INSTANCE_CONFIG = `query AmbletInstanceConfig($id: ID!, $version: Int) {
  vandRel { instance(id: $id) { config(version: $version) { rules { url } schema { url } } } }
}`;

/** What a rule configuration tells. */
export interface RuleInfo {
  readonly rules: readonly RuleSummary[];
  readonly searchRuleSetNames: readonly string[];
  /** The rules that link duplicates, by the name of their group; that of the default group is empty. */
  readonly duplicateLinkRules: Readonly<Record<string, readonly string[]>>;
}

/** What one look at a configuration has brought. */
export interface ConfigChange {
  /** Absent when they couldn't be read: those known so far stay. */
  rules?: RuleInfo;
  /** As it is on disk. */
  sync: ConfigSync;
  /** Why neither half could be read. */
  failure?: string;
}

/** Fails for what is no rule configuration. */
export function deriveRuleInfo(text: string): RuleInfo {
  const config = parsedJson(text);
  if (!isObject(config)) throw new Error('what came is no rule configuration');
  return {
    rules: parseRules(config),
    searchRuleSetNames: searchRuleSetNames(config),
    duplicateLinkRules: buildDuplicateLinkRules(config),
  };
}

const schemaPath = (id: string) => join(externalInstanceDir(id), 'schema.graphql');
const syncPath = (id: string) => join(externalInstanceDir(id), 'config-sync.json');

const syncInfoSchema = z.object({
  syncedAt: z.number(),
  version: z.number().nullable().catch(null),
  versionKind: z.enum(['deployed', 'latest']).catch('latest'),
});

/** When each half was stored last. Never fails. */
export async function readConfigSync(id: string): Promise<ConfigSync> {
  try {
    const stored = parsedJson(await readFile(syncPath(id), 'utf8'));
    const [rules, schema] = ['rules', 'schema'].map(
      (half) => syncInfoSchema.safeParse(isObject(stored) ? stored[half] : undefined).data,
    );
    return { ...(rules && { rules }), ...(schema && { schema }) };
  } catch {
    return {};
  }
}

/** The rules as they were stored last; null before the first time. */
async function readCachedRuleConfig(id: string): Promise<RuleInfo | null> {
  try {
    return deriveRuleInfo(await readFile(externalRuleConfigPath(id), 'utf8'));
  } catch {
    return null;
  }
}

/** The schema as it was stored last; empty before the first time. */
export const readCachedSchema = (id: string): Promise<string> => readFile(schemaPath(id), 'utf8').catch(() => '');

/** The version that the instance runs, or else its newest draft. Instances without versions have one configuration. */
async function resolveConfigVersion(id: string): Promise<Omit<SyncInfo, 'syncedAt'>> {
  type Answer = { configVersioning: { deployed?: number | null; latest?: number | null } | null } | null;
  const { deployed, latest } = (await saasField<Answer>(CONFIG_VERSIONING, { id }))?.configVersioning ?? {};
  return typeof deployed === 'number'
    ? { version: deployed, versionKind: 'deployed' }
    : { version: latest ?? null, versionKind: 'latest' };
}

/** The address carries its own permission: the store refuses the account's token beside it. */
async function download(address: string | null | undefined): Promise<string> {
  if (!address) throw new Error('the API returned no download URL');
  const response = await request(address);
  if (!response.ok) throw new Error(`download failed with HTTP ${response.status}`);
  return response.text();
}

const inTurn = keyedQueue();

/** Stores each half that can be read; of the other one, the last good copy stays. Fails when it can't even ask. */
export function fetchInstanceConfig(id: string): Promise<ConfigChange> {
  return inTurn(id, async () => {
    const version = await resolveConfigVersion(id);
    type Half = { url?: string | null } | null;
    const instance = await saasField<{ config: { rules: Half; schema: Half } | null } | null>(INSTANCE_CONFIG, {
      id,
      ...(version.version !== null && { version: version.version }),
    });

    const sync = await readConfigSync(id);
    const failures: string[] = [];
    let rules: RuleInfo | undefined;
    async function syncHalf(half: keyof ConfigSync, store: (text: string) => Promise<void>): Promise<void> {
      try {
        await store(await download(instance?.config?.[half]?.url));
        sync[half] = { syncedAt: Date.now(), ...version };
      } catch (error) {
        failures.push(messageOf(error));
        const name = half === 'rules' ? 'rule' : 'schema';
        log.warn(`[external] could not sync the ${name} config of ${id}: ${messageOf(error)}`);
      }
    }
    await Promise.all([
      syncHalf('rules', async (text) => {
        const read = deriveRuleInfo(text);
        await writeAtomic(externalRuleConfigPath(id), text);
        rules = read;
        log.info(`[external] synced the ${read.rules.length} rules of ${id}`);
      }),
      syncHalf('schema', async (text) => {
        await writeAtomic(schemaPath(id), text);
        log.info(`[external] synced the schema of ${id}`);
      }),
    ]);
    await writeAtomic(syncPath(id), JSON.stringify(sync, null, 2));
    return { ...(rules && { rules }), sync, ...(failures.length === 2 && { failure: failures[0] }) };
  });
}

/** Tells what is stored at once, then what is new now and each hour, until the signal ends it. Never fails. */
export async function watchInstanceConfig(
  id: string,
  onChange: (change: ConfigChange) => void,
  signal: AbortSignal,
): Promise<void> {
  async function refresh(): Promise<void> {
    try {
      const change = await fetchInstanceConfig(id);
      if (!signal.aborted) onChange(change);
    } catch (error) {
      log.warn(`[external] could not read the config of ${id}: ${messageOf(error)}`);
    }
  }
  const timer = setInterval(refresh, CONFIG_REFRESH_MS);
  signal.addEventListener('abort', () => clearInterval(timer), { once: true });
  const [rules, sync] = await Promise.all([readCachedRuleConfig(id), readConfigSync(id)]);
  if (signal.aborted) return;
  onChange({ ...(rules && { rules }), sync });
  await refresh();
}
