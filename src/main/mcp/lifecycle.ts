import { portSchema } from '../../shared/ipc-contracts/common.ts';
import type { McpState } from '../../shared/mcp-state.ts';
import { persistence } from '../persistence/index.ts';
import { serialQueue } from '../serial-queue.ts';
import { clearAgentStatus } from './agent-status.ts';
import { isListening, startListener, stopListener } from './http.ts';
import { getMcpState, setMcpState } from './state.ts';

/** A change made while another one still stops the server would else find its listener, and leave the wrong state. */
const inTurn = serialQueue();

/** Before any page asks: what the settings say. */
export function initMcp(): void {
  const enabled = persistence.getMcpEnabled();
  setMcpState({ enabled, port: persistence.getMcpPort(), status: enabled ? 'stopped' : 'disabled' });
}

export function startMcp(): void {
  if (!persistence.getMcpEnabled()) setMcpState({ status: 'disabled', enabled: false, endpoint: undefined });
  else if (!isListening()) startListener(persistence.getMcpPort());
}

async function stop(status: 'stopped' | 'disabled'): Promise<void> {
  await stopListener();
  clearAgentStatus();
  setMcpState({ status, endpoint: undefined, error: undefined });
}

export const stopMcp = (): Promise<void> => inTurn(() => stop('stopped'));

export function setMcpEnabled(enabled: boolean): Promise<McpState> {
  return inTurn(async () => {
    persistence.setMcpEnabled(enabled);
    setMcpState({ enabled });
    if (enabled) startMcp();
    else await stop('disabled');
    return getMcpState();
  });
}

/** A port that can't be one changes nothing; the server starts anew all the same, which ends every agent's session. */
export function setMcpPort(wanted: number): Promise<McpState> {
  return inTurn(async () => {
    const port = clampPort(wanted);
    persistence.setMcpPort(port);
    setMcpState({ port });
    if (persistence.getMcpEnabled()) {
      await stop('stopped');
      startMcp();
    }
    return getMcpState();
  });
}

function clampPort(wanted: number): number {
  const port = Math.trunc(wanted);
  return portSchema.safeParse(port).success ? port : persistence.getMcpPort();
}
