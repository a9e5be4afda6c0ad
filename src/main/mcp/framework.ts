import type { StandardSchemaWithJSON } from '@modelcontextprotocol/server';
import { z } from 'zod';
import { setAgentStatus } from './agent-status.ts';
import type { Presence } from './presence.ts';
import { errorResult, type ToolResult } from './results.ts';

/** What a tool knows of the call besides its arguments. */
export interface ToolCall {
  readonly sessionId?: string;
  /** What the agent's program calls itself. */
  readonly clientName?: string;
  /** Whether whoever calls is still there. */
  readonly agent: Presence;
  /** What the agent takes for active: the last one that an answer named, or that it began with. */
  readonly knownProfileId?: string | null;
  /** Aborted when the agent cancels the call or has gone, or its session ends. */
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
  readonly inputSchema: StandardSchemaWithJSON;
  readonly call: (args: unknown, call: ToolCall) => Promise<ToolResult>;
}

const AGENT_STATUS_SCHEMA = z
  .object({ message: z.string().max(200), timeoutSeconds: z.number().positive().max(3600).optional() })
  .optional()
  .describe(
    'Optional, not for lookups: tells the user in the status bar what you do in their window. ' +
      'Give a short action timeoutSeconds; end a long one with an empty message.',
  );

/**
 * Makes a tool of what a family says of it. Every tool takes `agentStatus` besides its own arguments; it is shown before
 * the tool does anything, and the tool never sees it. The schema is made here, once: sessions share it.
 */
export function defineTool<Input extends z.ZodObject>(definition: ToolDefinition<Input>): Tool {
  const { name, title, description } = definition;
  // An argument that was guessed must not be passed over: with "dryRun", records would be deleted. Some clients can't leave
  // the arguments empty, and send a filler.
  const takesNothing = Object.keys(definition.input.shape).length === 0;
  const input = takesNothing ? definition.input : definition.input.strict();
  return {
    name,
    title,
    description,
    inputSchema: toldBriefly(input.safeExtend({ agentStatus: AGENT_STATUS_SCHEMA })),
    async call(args, call) {
      const { agentStatus, ...own } = args as z.output<Input> & { agentStatus?: z.output<typeof AGENT_STATUS_SCHEMA> };
      setAgentStatus(agentStatus, call);
      return runTool(async () => definition.run(own as unknown as z.output<Input>, call));
    },
  };
}

/** Checks as before, and spares each session what no agent needs to read: it would be a tenth of the list of tools. */
function toldBriefly(schema: z.ZodObject): StandardSchemaWithJSON {
  const { $schema: _, ...told } = z.toJSONSchema(schema, {
    io: 'input',
    override({ jsonSchema }) {
      if (jsonSchema.format) delete jsonSchema.pattern;
      if (jsonSchema.maximum === Number.MAX_SAFE_INTEGER) delete jsonSchema.maximum;
      if (jsonSchema.minLength === 1) delete jsonSchema.minLength;
      delete jsonSchema.exclusiveMinimum;
      delete jsonSchema.propertyNames; // they are texts
      if (typeof jsonSchema.additionalProperties !== 'object') delete jsonSchema.additionalProperties;
    },
  });
  const input = () => told;
  return { '~standard': { ...schema['~standard'], jsonSchema: { input, output: input } } };
}

/** A failure is an answer that the agent can read, not an error of the protocol. */
async function runTool(body: () => Promise<ToolResult>): Promise<ToolResult> {
  try {
    return await body();
  } catch (error) {
    return errorResult(error);
  }
}
