import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import type { BatchSearchMetadata, RuleConfigVersion, SearchCapabilities } from '../../../shared/batch-search.ts';
import type { FieldDef, SchemaConfig } from '../../../shared/use-cases.ts';
import { vandrelRuntime } from '../../vandrel/runtime.ts';
import { connectionInfo, requireReadyConnection } from '../connection.ts';
import type { LocalEngineAddress } from '../engine-access/entity-engine.ts';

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
  engine: LocalEngineAddress;
}

async function readRuleConfig(path: string | null): Promise<SearchTarget['ruleConfig']> {
  if (path === null) return null;
  try {
    const bytes = await readFile(path);
    const sha256 = createHash('sha256').update(bytes).digest('hex');
    return { raw: JSON.parse(bytes.toString()), version: { sha256 } };
  } catch {
    return null;
  }
}

/** Throws when nothing is ready to be searched. */
export async function resolveSearchTarget(): Promise<SearchTarget> {
  const connection = requireReadyConnection();
  if (connection.kind === 'external') throw new Error('An external instance cannot be screened against yet.');
  const { profileId, name, tags, schema } = connectionInfo();
  const { config, endpointUrl } = connection;
  return {
    profile: { profileId: profileId ?? '', name: name ?? '', tags, schema: schema ?? '' },
    searchFields: config.fields.filter(({ searchable }) => searchable !== false),
    recordConfig: config,
    capabilities: { score: true, hitScore: true, hits: true, totalCount: true, searchRules: true },
    ruleConfig: await readRuleConfig(vandrelRuntime.getConfigPath()),
    concurrency: 16,
    hitPageSize: 100,
    engine: { endpointUrl, useCaseId: config.id },
  };
}
