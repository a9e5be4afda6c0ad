import type { AgentStatus } from '../agent-status.ts';
import { type CommandReply, commandReplySchema } from '../ipc-contracts/agent-commands.ts';
import {
  type AssessmentPayload,
  type AssessmentRequest,
  aiRunIdSchema,
  assessmentRequestSchema,
  type FieldAssignmentPayload,
  type FieldAssignmentRequest,
  fieldAssignmentRequestSchema,
  type ToolApiKey,
  type ToolId,
  toolApiKeySchema,
  toolIdSchema,
} from '../ipc-contracts/ai.ts';
import { flag, number } from '../ipc-contracts/coerced.ts';
import { event, oneWay, packed, request } from './members.ts';

export const mcp = {
  getState: request<() => unknown>(),
  setEnabled: request<(enabled: boolean) => unknown>(flag),
  setPort: request<(port: number) => unknown>(number),
  onChanged: event<unknown>(),

  /** The line in which an agent says what it does. */
  agentStatus: {
    get: request<() => AgentStatus | null>(),
    clear: request<() => void>(),
    onChanged: event<AgentStatus | null>(),
  },
};

/** What agents do in the visible window. */
export const mcpCommand = {
  onRequest: event<unknown>(),
  reply: oneWay<(reply: CommandReply) => void>(commandReplySchema),
};

export const tools = {
  getState: request<() => unknown>(),
  setApiKey: packed<(tool: ToolId, apiKey: string) => unknown, ToolApiKey>(toolApiKeySchema, (tool, apiKey) => ({
    tool,
    apiKey,
  })),
  clearApiKey: request<(tool: ToolId) => unknown>(toolIdSchema),
  onChanged: event<unknown>(),
};

export const reviewAssessor = {
  getState: request<() => { available: boolean }>(),
  assess: packed<(runId: string, request: AssessmentRequest) => unknown, AssessmentPayload>(
    assessmentRequestSchema,
    (runId, request) => ({ runId, request }),
  ),
  cancel: request<(runId: string) => void>(aiRunIdSchema),
  onChanged: event<{ available: boolean }>(),
};

export const searchAssistant = {
  getState: request<() => { available: boolean }>(),
  assignFields: packed<(runId: string, request: FieldAssignmentRequest) => unknown, FieldAssignmentPayload>(
    fieldAssignmentRequestSchema,
    (runId, request) => ({ runId, request }),
  ),
  cancel: request<(runId: string) => void>(aiRunIdSchema),
  onChanged: event<{ available: boolean }>(),
};
