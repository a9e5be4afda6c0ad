import type { AssistantState } from '../../shared/tools-state.ts';
import { vandrelBridge } from './bridge.ts';
import { usePushedState } from './use-pushed-state.ts';

const assistantState = {
  name: 'search assistant',
  read: (): Promise<AssistantState> =>
    vandrelBridge()
      .searchAssistant.getState()
      .catch((error) => {
        console.error('[search] could not read the assistant state:', error);
        return { available: false };
      }),
  follow: (onChange: (state: AssistantState) => void) => vandrelBridge().searchAssistant.onChanged(onChange),
};

const nothingToRead = { name: 'search assistant', read: async () => null, follow: () => () => {} };

/**
 * Whether an AI tool reads free text into fields; null until that is known. To find out may open the prompt of a locked
 * keyring: only a text is worth that.
 */
export function useSearchAssistant(hasText: boolean): AssistantState | null {
  return usePushedState<AssistantState | null>(hasText ? assistantState : nothingToRead, null);
}
