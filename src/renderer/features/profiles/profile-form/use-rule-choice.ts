/*
 * Holds the state behind the rules card: whether the user is customizing, which groups the use
 * case has and which of them to highlight. The switched-off ids stay with the caller and change
 * only through `onChange`. A save is meant to call `check` first, which marks the groups without a
 * rule; changing such a group takes its mark away.
 */
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import type { RuleGroup, RuleRole } from '../../../../shared/rules.ts';
import { vandrelBridge } from '../../../lib/bridge.ts';
import { NO_RULES_DISABLED } from './profile-form-values.ts';
import { type DisabledByRole, rolesWithoutRule } from './rule-choice.ts';

async function readRuleGroups(useCaseId: string): Promise<RuleGroup[]> {
  try {
    return await vandrelBridge().useCaseRules.getGroups(useCaseId);
  } catch (error) {
    // Logged and turned into an empty list, so the query counts as successful and the card can
    // leave its loading state.
    console.error('[ProfileForm] useCaseRules.getGroups failed', error);
    return [];
  }
}

export type RuleChoice = ReturnType<typeof useRuleChoice>;

/** Which of the engine's rules a profile does without. */
export function useRuleChoice({
  useCaseId,
  disabled,
  onChange,
}: {
  useCaseId: string;
  disabled: DisabledByRole;
  onChange: (disabled: DisabledByRole) => void;
}) {
  // Read on the first render only; later changes to `disabled` don't flip the switch.
  const [isCustomizing, setIsCustomizing] = useState(() => Object.values(disabled).some((ids) => ids.length > 0));
  /** Those that a save found without a rule. */
  const [highlighted, setHighlighted] = useState<RuleRole[]>([]);
  const { data: groups } = useQuery({
    queryKey: ['rule-groups', useCaseId],
    // Runs only while customizing, and again for another use case, since its id is part of the
    // key.
    queryFn: () => readRuleGroups(useCaseId),
    enabled: isCustomizing,
  });

  const enableAll = () => {
    onChange(NO_RULES_DISABLED);
    setHighlighted([]);
  };
  return {
    isCustomizing,
    groups,
    disabled,
    highlighted,
    enableAll,
    customize: (isOn: boolean) => {
      setIsCustomizing(isOn);
      // Hidden choices would otherwise still be saved with the profile.
      if (!isOn) enableAll();
    },
    change: (role: RuleRole, next: DisabledByRole) => {
      onChange(next);
      // The other marked groups keep their highlight until they are changed or checked again.
      setHighlighted(highlighted.filter((other) => other !== role));
    },
    /** Whether each group has a rule left; highlights those that don't. */
    check: (): boolean => {
      // With customizing off or the groups not loaded there is nothing to compare, so the check
      // passes.
      const empty = isCustomizing && groups ? rolesWithoutRule(groups, disabled) : [];
      setHighlighted(empty);
      return empty.length === 0;
    },
  };
}
