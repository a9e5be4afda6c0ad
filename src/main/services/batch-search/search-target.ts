import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import type { BatchSearchMetadata, RuleConfigVersion, SearchCapabilities } from '../../../shared/batch-search.ts';
import type { SyncInfo } from '../../../shared/config-sync.ts';
import type { ExternalSchema } from '../../../shared/external-schema.ts';
import type { FieldDef, SchemaConfig } from '../../../shared/use-cases.ts';
import { type RuleInfo, readConfigSync } from '../../external/config-sync.ts';
import { externalConnection } from '../../external/external-connection.ts';
import { externalRuleConfigPath } from '../../vandrel/profile-dirs.ts';
import { vandrelRuntime } from '../../vandrel/runtime.ts';
import { connectionInfo, requireReadyConnection } from '../connection.ts';
import type { LocalEngineAddress } from '../engine-access/local-entity-engine.ts';

/** What a file is searched against. It crosses to the thread that searches. */
export interface SearchTarget {
  profile: BatchSearchMetadata['profile'];
  /** What a column may be mapped to. */
  searchFields: FieldDef[];
  /** How the records that are found are read. */
  recordConfig: SchemaConfig;
  capabilities: SearchCapabilities & { searchRules: boolean };
  /** Null when the engine's rules can't be read. */
  ruleConfig: { raw: unknown; version: RuleConfigVersion } | null;
  /** So many searches are under way at once. */
  concurrency: number;
  /** Of the hits of a row: an engine searches them all again for each page. */
  hitPageSize: number;
  engine: LocalEngineAddress | InstanceAddress;
}

/** Its tokens end before a long search does: the searching thread asks for them. */
export interface InstanceAddress {
  apiUrl: string;
  schema: ExternalSchema;
  rules: RuleInfo | undefined;
}

async function readRuleConfig(path: string | null, synced?: SyncInfo): Promise<SearchTarget['ruleConfig']> {
  if (path === null) return null;
  try {
    const bytes = await readFile(path);
    const sha256 = createHash('sha256').update(bytes).digest('hex');
    return { raw: JSON.parse(bytes.toString()), version: { sha256, ...synced } };
  } catch {
    return null;
  }
}

/** Throws when nothing is ready to be searched. */
export async function resolveSearchTarget(): Promise<SearchTarget> {
  const connection = requireReadyConnection();
  const { profileId, name, tags, schema: schemaName } = connectionInfo();
  const profile = { profileId: profileId ?? '', name: name ?? '', tags, schema: schemaName ?? '' };
  if (connection.kind === 'external') {
    const { instance, schema, rules } = externalConnection.connected(connection.instance?.instanceId);
    const { instanceId, apiUrl } = instance;
    const { score, hitScore, hits, totalCount, searchRules } = schema.capabilities;
    return {
      profile,
      searchFields: [...schema.search.fields],
      recordConfig: schema.record,
      capabilities: { score, hitScore, hits, totalCount, searchRules },
      ruleConfig: await readRuleConfig(externalRuleConfigPath(instanceId), (await readConfigSync(instanceId)).rules),
      concurrency: 16,
      hitPageSize: 25,
      engine: { apiUrl, schema, rules },
    };
  }
  const { config, endpointUrl } = connection;
  return {
    profile,
    searchFields: config.fields.filter(({ searchable }) => searchable !== false),
    recordConfig: config,
    capabilities: { score: true, hitScore: true, hits: true, totalCount: true, searchRules: true },
    ruleConfig: await readRuleConfig(vandrelRuntime.getConfigPath()),
    concurrency: 16,
    hitPageSize: 100,
    engine: { endpointUrl, useCaseId: config.id },
  };
}
