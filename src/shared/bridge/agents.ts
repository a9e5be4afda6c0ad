/*
 * Declares the calls and events through which agents, tool keys and two AI assistants are reached.
 * A signature gives callers their types, and the schemas beside it describe the arguments. Where
 * `packed` is used, a function first joins the arguments into one object, which a single schema
 * covers. State is read with `getState` and followed with `onChanged`, which carries the same
 * type.
 */
import type { AgentStatus } from '../agent-status.ts';
import { type CommandReply, commandReplySchema } from '../ipc-contracts/agent-commands.ts';
import {
  type AiOutcome,
  type AssessmentPayload,
  type AssessmentRequest,
  type AssessmentResult,
  aiRunIdSchema,
  assessmentRequestSchema,
  type FieldAssignmentPayload,
  type FieldAssignmentRequest,
  type FieldAssignmentResult,
  fieldAssignmentRequestSchema,
  type ToolApiKey,
  type ToolId,
  toolApiKeySchema,
  toolIdSchema,
} from '../ipc-contracts/ai.ts';
import { flag, number } from '../ipc-contracts/coerced.ts';
import type { McpState } from '../mcp-state.ts';
import type { PageCommand } from '../page-commands.ts';
import type { AssistantState, ToolKeyAnswer, ToolsState } from '../tools-state.ts';
import { event, oneWay, packed, request } from './members.ts';

/**
 * Both setters answer with the whole state, so a caller need not ask again after a change.
 */
export const mcp = {
  getState: request<() => McpState>(),
  setEnabled: request<(enabled: boolean) => McpState>(flag),
  setPort: request<(port: number) => McpState>(number),
  onChanged: event<McpState>(),

  /** The line in which an agent says what it does. */
  agentStatus: {
    get: request<() => AgentStatus | null>(),
    clear: request<() => void>(),
    onChanged: event<AgentStatus | null>(),
  },
};

/** What agents do in the visible window. */
export const mcpCommand = {
  onRequest: event<PageCommand>(),
  reply: oneWay<(reply: CommandReply) => void>(commandReplySchema),
};

/**
 * `setApiKey` has an answer type of its own, while `clearApiKey` gives the new state. The packed
 * names `tool` and `apiKey` have to fit `toolApiKeySchema`.
 */
export const tools = {
  getState: request<() => ToolsState>(),
  setApiKey: packed<(tool: ToolId, apiKey: string) => ToolKeyAnswer, ToolApiKey>(toolApiKeySchema, (tool, apiKey) => ({
    tool,
    apiKey,
  })),
  clearApiKey: request<(tool: ToolId) => ToolsState>(toolIdSchema),
  onChanged: event<ToolsState>(),
};

/**
 * The caller chooses `runId` and passes it to `assess`, so it can name the run to `cancel` while
 * the answer is still pending.
 */
export const reviewAssessor = {
  getState: request<() => AssistantState>(),
  assess: packed<(runId: string, request: AssessmentRequest) => AiOutcome<AssessmentResult>, AssessmentPayload>(
    assessmentRequestSchema,
    (runId, request) => ({ runId, request }),
  ),
  cancel: request<(runId: string) => void>(aiRunIdSchema),
  onChanged: event<AssistantState>(),
};

/**
 * Runs are named by the caller as in `reviewAssessor`, and `cancel` uses the same id schema.
 */
export const searchAssistant = {
  getState: request<() => AssistantState>(),
  assignFields: packed<
    (runId: string, request: FieldAssignmentRequest) => AiOutcome<FieldAssignmentResult>,
    FieldAssignmentPayload
  >(fieldAssignmentRequestSchema, (runId, request) => ({ runId, request })),
  cancel: request<(runId: string) => void>(aiRunIdSchema),
  onChanged: event<AssistantState>(),
};
