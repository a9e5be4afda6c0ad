/*
 * Answers two read-only channels with the profile rules and their groups.
 */
import { loadRuleGroups, loadRules } from '../vandrel/profile-rules.ts';
import type { Registry } from './registry.ts';

export function registerUseCaseRulesHandlers({ handle }: Registry): void {
  handle('useCaseRules.get', loadRules);
  handle('useCaseRules.getGroups', loadRuleGroups);
}
