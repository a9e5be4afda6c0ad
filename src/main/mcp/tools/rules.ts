/*
 * Answers which rules a profile resolves entities by, grouped by role, with the state of each.
 * inspectedProfile picks the profile, the rule groups are loaded by its use case or, for an
 * external one, by its id, and ruleSets marks those that are switched off.
 */
import { z } from 'zod';
import type { DisabledRules } from '../../../shared/ipc-contracts/profiles.ts';
import type { RuleGroup } from '../../../shared/rules.ts';
import { loadExternalRuleGroups, loadRuleGroups } from '../../vandrel/profile-rules.ts';
import { defineTool } from '../framework.ts';
import { inspectedProfile, inspectedProfileArgument } from '../guards.ts';
import { jsonResult } from '../results.ts';

const getRules = defineTool({
  name: 'vandrel_amblet_get_rules',
  title: 'Get profile rules',
  description:
    'Lists the rules that a profile resolves entities by, with id (such as EMAIL), readable name and whether each is enabled, by role: match links records, search finds them, related finds related entities. ' +
    'Rules can be switched off only for profiles that the program runs; elsewhere all are in effect. ' +
    'A cloud profile has no rule sets before its configuration was downloaded: ask again in a moment. A deployment that the user runs tells none. ' +
    'No engine needs to run.',
  input: z.object({ profileId: inspectedProfileArgument }),
  async run({ profileId }) {
    const { profile, summary } = inspectedProfile(profileId);
    // Rules are loaded by id for a profile without a use case, so a null id has to stop here.
    if (summary.profileId === null) throw new Error('No profile is active.');
    const groups = profile ? await loadRuleGroups(profile.useCaseId) : await loadExternalRuleGroups(summary.profileId);
    return jsonResult({ ...summary, ruleSets: ruleSets(groups, profile?.disabledRules) });
  },
});

/**
 * A rule is switched off per role: with {match: ['EMAIL']}, EMAIL is disabled under match and
 * still enabled under search. A role without an entry, or no disabled at all, leaves its rules
 * enabled. A rule without a description goes by its id.
 */
function ruleSets(groups: readonly RuleGroup[], disabled: DisabledRules = {}) {
  return groups.map(({ role, rules }) => ({
    role,
    rules: rules.map(({ id, description }) => ({
      id,
      name: description ?? id,
      enabled: !disabled[role]?.includes(id),
    })),
  }));
}

export const ruleTools = [getRules];
