import { z } from 'zod';
import type { DisabledRules, Profile } from '../../../shared/ipc-contracts/profiles.ts';
import { LOCAL_TAGS } from '../../../shared/profile-tags.ts';
import type { RuleGroup } from '../../../shared/rules.ts';
import { getActiveConnection } from '../../services/connection.ts';
import { loadExternalRuleGroups, loadRuleGroups } from '../../vandrel/profile-rules.ts';
import { defineTool } from '../framework.ts';
import { profileSummary, requireActiveProfile, requireLocalProfile } from '../guards.ts';
import { jsonResult } from '../results.ts';

const getRules = defineTool({
  name: 'vandrel_amblet_get_rules',
  title: 'Get profile rules',
  description:
    'Lists the rules that a profile resolves entities by, with id (such as EMAIL), readable name and whether each is enabled, by role: match links records, search finds them, related finds related entities. ' +
    'Rules can be switched off only for profiles that the program runs; elsewhere all are in effect. ' +
    'No rule sets yet means that the configuration is still to be downloaded: ask again in a moment. ' +
    'No engine needs to run.',
  input: z.object({
    profileId: z
      .string()
      .min(1)
      .optional()
      .describe('Another profile than the active one that the window shows. Only one that the program runs.'),
  }),
  async run({ profileId }) {
    if (profileId !== undefined) {
      const profile = requireLocalProfile(profileId);
      const { id, name, useCaseId } = profile;
      const summary = { profileId: id, name, tags: LOCAL_TAGS, schema: useCaseId, ready: false };
      return jsonResult({ ...summary, ruleSets: await localRuleSets(profile) });
    }
    const connection = getActiveConnection();
    if (connection.kind !== 'external') {
      const profile = requireActiveProfile();
      return jsonResult({ ...profileSummary(), ruleSets: await localRuleSets(profile) });
    }
    if (!connection.instance) throw new Error('No profile is active.');
    const groups = await loadExternalRuleGroups(connection.instance.instanceId);
    return jsonResult({ ...profileSummary(), ruleSets: ruleSets(groups) });
  },
});

const localRuleSets = async ({ useCaseId, disabledRules }: Profile) =>
  ruleSets(await loadRuleGroups(useCaseId), disabledRules);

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
