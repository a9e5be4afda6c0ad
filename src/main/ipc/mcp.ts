/*
 * Connects the page to the MCP side of the main process: its state, switch, port and agent status.
 * Through mcpCommand.reply a page hands its reply to the command bus.
 */
import { clearAgentStatus, getAgentStatus } from '../mcp/agent-status.ts';
import { takeReply } from '../mcp/command-bus.ts';
import { setMcpEnabled, setMcpPort } from '../mcp/lifecycle.ts';
import { getMcpState } from '../mcp/state.ts';
import type { Registry } from './registry.ts';

export function registerMcpHandlers({ handle }: Registry): void {
  handle('mcp.getState', getMcpState);
  handle('mcp.setEnabled', setMcpEnabled);
  handle('mcp.setPort', setMcpPort);
  handle('mcp.agentStatus.get', getAgentStatus);
  handle('mcp.agentStatus.clear', clearAgentStatus);
  handle('mcpCommand.reply', takeReply);
}
