import { z } from 'zod';
import { setAgentStatus } from './agent-status.ts';
import { errorResult, type ToolResult } from './results.ts';

/** What a tool knows of the call besides its arguments. */
export interface ToolCall {
  readonly sessionId?: string;
  /** What the agent's program calls itself. */
  readonly clientName?: string;
  /** Aborted when the agent cancels the call, or its session ends. */
  readonly signal: AbortSignal;
  /** Reaches only agents that asked for progress; a notification that fails is lost without a word. */
  readonly notifyProgress: (progress: { progress: number; total?: number; message?: string }) => void;
}

interface ToolDefinition<Input extends z.ZodObject> {
  name: `vandrel_amblet_${string}`;
  title: string;
  /** One short sentence for each point: every session of every agent reads it. */
  description: string;
  /** A tool that takes nothing has an empty object. */
  input: Input;
  /** What it throws reaches the agent as an error result with the message. */
  run(args: z.output<Input>, call: ToolCall): ToolResult | Promise<ToolResult>;
}

export interface Tool {
  readonly name: string;
  readonly title: string;
  readonly description: string;
  readonly inputSchema: z.ZodObject;
  readonly call: (args: unknown, call: ToolCall) => Promise<ToolResult>;
}

const AGENT_STATUS_SCHEMA = z
  .object({ message: z.string().max(200), timeoutSeconds: z.number().positive().max(3600).optional() })
  .optional()
  .describe(
    'Optional: tells the user in the status bar, behind your name, what you are doing in their window; leave it out for a lookup. ' +
      'Give a short action a message with timeoutSeconds, a long one a message without, which later calls update and an empty message clears.',
  );

/**
 * Makes a tool of what a family says of it. Every tool takes `agentStatus` besides its own arguments; it is shown before
 * the tool does anything, and the tool never sees it. The schema is made here, once: sessions share it.
 */
export function defineTool<Input extends z.ZodObject>(definition: ToolDefinition<Input>): Tool {
  const { name, title, description, input } = definition;
  return {
    name,
    title,
    description,
    inputSchema: input.safeExtend({ agentStatus: AGENT_STATUS_SCHEMA }),
    async call(args, call) {
      const { agentStatus, ...own } = args as z.output<Input> & { agentStatus?: z.output<typeof AGENT_STATUS_SCHEMA> };
      setAgentStatus(agentStatus, call);
      return runTool(async () => definition.run(own as unknown as z.output<Input>, call));
    },
  };
}

/** A failure is an answer that the agent can read, not an error of the protocol. */
async function runTool(body: () => Promise<ToolResult>): Promise<ToolResult> {
  try {
    return await body();
  } catch (error) {
    return errorResult(error);
  }
}
