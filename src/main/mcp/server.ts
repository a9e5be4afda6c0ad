import { McpServer, type ServerContext } from '@modelcontextprotocol/server';
import { appVersion } from '../program-files.ts';
import type { ToolCall } from './framework.ts';
import { allTools } from './tools/all-tools.ts';

/** Each session has a server of its own, over the same tools. */
export function createMcpServer(): McpServer {
  const server = new McpServer({ name: 'vandrel-amblet', version: appVersion });
  for (const { name, title, description, inputSchema, call } of allTools) {
    server.registerTool(name, { title, description, inputSchema }, (args, context) =>
      call(args, toolCall(context, server)),
    );
  }
  return server;
}

function toolCall({ sessionId, mcpReq }: ServerContext, { server }: McpServer): ToolCall {
  const progressToken = mcpReq._meta?.progressToken;
  return {
    sessionId,
    clientName: server.getClientVersion()?.name,
    signal: mcpReq.signal,
    notifyProgress(progress) {
      if (progressToken === undefined) return;
      const params = { progressToken, ...progress };
      mcpReq.notify({ method: 'notifications/progress', params }).catch(() => {});
    },
  };
}
