/*
 * Builds a server whose tools are wrapped so that each call gets its session's context: who calls,
 * when to stop, how to report progress and which profile the agent last knew of.
 */
import { McpServer, type ServerContext } from '@modelcontextprotocol/server';
import { appVersion } from '../program-files.ts';
import { connectionInfo } from '../services/connection.ts';
import type { ToolCall } from './framework.ts';
import type { Presence } from './presence.ts';
import type { ToolResult } from './results.ts';
import { allTools } from './tools/all-tools.ts';

/** Each session has a server of its own, over the same tools. */
export function createMcpServer(agent: Presence): McpServer {
  const server = new McpServer({ name: 'vandrel-amblet', version: appVersion });
  let knownProfileId: string | null = null;
  for (const { name, title, description, inputSchema, call } of allTools) {
    server.registerTool(name, { title, description, inputSchema }, async (args, context) => {
      const result = await call(args, { ...toolCall(context, server, agent), knownProfileId });
      const { profileId } = connectionInfo();
      // Moves on only with the first call or when an answer contains the active profile's id.
      // After a switch that no answer mentioned, the next call still gets the old id and can tell
      // the difference.
      if (knownProfileId === null || names(result, profileId)) knownProfileId = profileId;
      return result;
    });
  }
  return server;
}

const names = ({ content }: ToolResult, profileId: string | null): boolean =>
  profileId !== null && content.some((part) => part.type === 'text' && part.text.includes(profileId));

/**
 * `agent.signal` is read anew for each call, since an aborted one is replaced.
 */
function toolCall({ sessionId, mcpReq }: ServerContext, { server }: McpServer, agent: Presence): ToolCall {
  const progressToken = mcpReq._meta?.progressToken;
  return {
    sessionId,
    clientName: server.getClientVersion()?.name,
    agent,
    signal: AbortSignal.any([mcpReq.signal, agent.signal]),
    notifyProgress(progress) {
      if (progressToken === undefined) return;
      const params = { progressToken, ...progress };
      // A notification that can't be delivered must not fail the call.
      mcpReq.notify({ method: 'notifications/progress', params }).catch(() => {});
    },
  };
}
