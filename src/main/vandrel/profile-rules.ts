import { existsSync } from 'node:fs';
import { readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { messageOf } from '../../shared/error-message.ts';
import type { DisabledRules, Profile } from '../../shared/ipc-contracts/profiles.ts';
import type { RuleGroup, RuleSummary } from '../../shared/rules.ts';
import { USE_CASE_IDS, type UseCaseId } from '../../shared/use-cases.ts';
import { log } from '../logger.ts';
import { writeAtomic } from '../write-atomic.ts';
import { shippedConfigPath } from './launch-paths.ts';
import { defaultDataDir, externalRuleConfigPath } from './profile-dirs.ts';
import { applyDisabledRules, applyJoinStrategy, buildRuleGroups, parseRules, type RuleConfig } from './rule-config.ts';

const FILE_NAME = 'rule-config.json';

const readConfig = async (file: string): Promise<RuleConfig> => JSON.parse(await readFile(file, 'utf8'));

export function hasAnyDisabledRules(disabled: DisabledRules = {}): boolean {
  return Object.values(disabled).some((ruleIds) => ruleIds.length > 0);
}

export function customizesConfig({ disabledRules, joinStrategy }: Profile): boolean {
  return hasAnyDisabledRules(disabledRules) || joinStrategy !== undefined;
}

/**
 * The configuration that a profile's engine starts with. A profile's own copy follows the shipped one, so that it gets
 * the rules which an update of the program brought. Without it, as on a full disk, the engine must not start: it would
 * join records by rules that are switched off, for good.
 */
export async function resolveConfigForProfile(profile: Profile): Promise<string> {
  const shipped = shippedConfigPath(profile.useCaseId);
  const copy = join(defaultDataDir(profile.id), FILE_NAME);
  if (!customizesConfig(profile)) {
    await rm(copy, { force: true }).catch(() => {});
    return shipped;
  }
  try {
    const config = applyDisabledRules(await readConfig(shipped), profile.disabledRules ?? {});
    const text = JSON.stringify(applyJoinStrategy(config, profile.joinStrategy), null, 2);
    const lastText = await readFile(copy, 'utf8').catch(() => null);
    if (text !== lastText) await writeAtomic(copy, text);
    return copy;
  } catch (error) {
    log.error(`[rule-config] failed to generate per-profile config for ${profile.id}: ${messageOf(error)}`);
    throw error;
  }
}

/** Reads something of the shipped configurations, each once; what can't be read is an empty list. */
function shippedReader<T>(what: string, read: (config: RuleConfig) => T[]): (useCaseId: string) => Promise<T[]> {
  const known = new Map<string, Promise<T[]>>();
  const load = async (useCaseId: UseCaseId): Promise<T[]> => {
    const file = shippedConfigPath(useCaseId);
    if (!existsSync(file)) return [];
    try {
      return read(await readConfig(file));
    } catch (error) {
      log.warn(`[rules] failed to read ${what}${file}:`, error);
      return [];
    }
  };
  return async (useCaseId) => {
    const id = USE_CASE_IDS.find((known) => known === useCaseId);
    if (!id) return [];
    const rules = known.get(id) ?? load(id);
    known.set(id, rules);
    return rules;
  };
}

export const loadRules: (useCaseId: string) => Promise<RuleSummary[]> = shippedReader('', parseRules);
export const loadRuleGroups: (useCaseId: string) => Promise<RuleGroup[]> = shippedReader(
  'groups from ',
  buildRuleGroups,
);

/** The rules of an external instance, once its configuration was fetched. */
export async function loadExternalRuleGroups(instanceId: string): Promise<RuleGroup[]> {
  try {
    return buildRuleGroups(await readConfig(externalRuleConfigPath(instanceId)));
  } catch {
    return [];
  }
}
