import type { DisabledRules } from '../../shared/ipc-contracts/profiles.ts';
import { ROLE_KEYS, type RuleGroup, type RuleRole, type RuleSummary } from '../../shared/rules.ts';

interface RuleSet {
  readonly id: string;
  readonly ruleIDs?: readonly string[];
}

/** What is read of an engine's configuration, the shipped one or that of an external instance; it holds much more. */
export interface RuleConfig {
  readonly rules?: readonly { readonly id?: unknown; readonly description?: unknown }[];
  readonly ruleSets?: readonly RuleSet[];
  readonly mutationRuleSetGroups?: {
    readonly [group: string]: { readonly linkRuleSetID?: string; readonly indexRuleSetID?: string };
  };
  readonly searchRuleSetIDs?: { readonly default?: string; readonly related?: string };
  readonly review?: { readonly joinStrategy?: string };
}

type RoleSetIds = { readonly [role in RuleRole | 'index']: string | undefined };

export function resolveRoleSetIds({ mutationRuleSetGroups: groups = {}, searchRuleSetIDs }: RuleConfig): RoleSetIds {
  const group = groups.default ?? Object.values(groups)[0];
  return {
    match: group?.linkRuleSetID,
    search: searchRuleSetIDs?.default,
    related: searchRuleSetIDs?.related,
    index: group?.indexRuleSetID,
  };
}

function ruleIdsOf(config: RuleConfig, setId: string | undefined): readonly string[] | undefined {
  return config.ruleSets?.find(({ id }) => id === setId)?.ruleIDs;
}

export function parseRules({ rules }: RuleConfig): RuleSummary[] {
  return (rules ?? []).flatMap(({ id, description }) => {
    if (typeof id !== 'string' || id === '') return [];
    return [{ id, ...(typeof description === 'string' && description.trim() !== '' && { description }) }];
  });
}

export function buildRuleGroups(config: RuleConfig): RuleGroup[] {
  const known = new Map(parseRules(config).map((rule) => [rule.id, rule]));
  const setIds = resolveRoleSetIds(config);
  return ROLE_KEYS.flatMap((role) => {
    const ruleIds = ruleIdsOf(config, setIds[role]);
    return ruleIds ? [{ role, rules: ruleIds.map((id) => known.get(id) ?? { id }) }] : [];
  });
}

/** The rules that an engine links the duplicates of a group by; it reports those of the default group without a name. */
export function buildDuplicateLinkRules(config: RuleConfig): Record<string, readonly string[]> {
  return Object.fromEntries(
    Object.entries(config.mutationRuleSetGroups ?? {}).flatMap(([name, { linkRuleSetID }]) => {
      const ruleIds = ruleIdsOf(config, linkRuleSetID) ?? [];
      return ruleIds.length > 0 ? [[name === 'default' ? '' : name, ruleIds]] : [];
    }),
  );
}

/** Takes rules out of the sets of their roles, and out of the index once no role uses them any more. */
export function applyDisabledRules<Config extends RuleConfig>(config: Config, disabled: DisabledRules): Config {
  if (!Array.isArray(config.ruleSets)) return config;
  const setIds = resolveRoleSetIds(config);
  const survivors = new Set(
    ROLE_KEYS.flatMap((role) => ruleIdsOf(config, setIds[role])?.filter((id) => !disabled[role]?.includes(id)) ?? []),
  );
  const survives = (set: RuleSet) => {
    if (set.id === setIds.index) return (id: string) => survivors.has(id);
    const owner = ROLE_KEYS.findLast((role) => setIds[role] === set.id);
    return (id: string) => !owner || !disabled[owner]?.includes(id);
  };
  return {
    ...config,
    ruleSets: config.ruleSets.map((set: RuleSet) =>
      Array.isArray(set.ruleIDs) ? { ...set, ruleIDs: set.ruleIDs.filter(survives(set)) } : set,
    ),
  };
}

/** A strategy alone doesn't turn reviewing on. */
export function applyJoinStrategy<Config extends RuleConfig>(config: Config, strategy: 'defer' | undefined): Config {
  return strategy && config.review ? { ...config, review: { ...config.review, joinStrategy: strategy } } : config;
}
