/*
 * Hands `usePushedState` one way to read the assessor's state over the bridge and one to follow
 * its changes, with "not available" as the value to start from.
 */
import type { AssistantState } from '../../../../../../shared/tools-state.ts';
import { vandrelBridge } from '../../../../../lib/bridge.ts';
import { usePushedState } from '../../../../../lib/use-pushed-state.ts';

/**
 * Defined outside the hook, so every render passes the same object.
 */
const assessor = {
  name: 'state of the review assessor',
  read: () => vandrelBridge().reviewAssessor.getState(),
  follow: (onChange: (state: AssistantState) => void) => vandrelBridge().reviewAssessor.onChanged(onChange),
};

/** Whether some AI tool has a key. */
export function useReviewAssessor(): AssistantState {
  return usePushedState(assessor, { available: false });
}
