/*
 * Binds the page's calls for AI tools, review assessment and search assistance to one service. The
 * two assistants share one function for getState and one for cancel, so a change to either reaches
 * both.
 */
import {
  assess,
  assignFields,
  cancelRun,
  clearToolApiKey,
  getAssistantState,
  getToolsState,
  setToolApiKey,
} from '../ai-tools/service.ts';
import type { Registry } from './registry.ts';

export function registerAiToolsHandlers({ handle }: Registry): void {
  handle('tools.getState', getToolsState);
  handle('tools.setApiKey', setToolApiKey);
  handle('tools.clearApiKey', clearToolApiKey);
  handle('reviewAssessor.getState', getAssistantState);
  handle('reviewAssessor.assess', assess);
  handle('reviewAssessor.cancel', cancelRun);
  handle('searchAssistant.getState', getAssistantState);
  handle('searchAssistant.assignFields', assignFields);
  handle('searchAssistant.cancel', cancelRun);
}
