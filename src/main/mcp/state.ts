import type { McpState } from '../../shared/mcp-state.ts';
import { broadcast } from '../broadcast.ts';

let state: McpState = { status: 'stopped', enabled: true, port: 4142 };

export const getMcpState = (): McpState => state;

/** Changes what is given, and tells every page the whole. */
export function setMcpState(patch: Partial<McpState>): void {
  state = { ...state, ...patch };
  broadcast('mcp.onChanged', state);
}
