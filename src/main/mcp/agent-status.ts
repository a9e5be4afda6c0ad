import type { AgentStatus } from '../../shared/agent-status.ts';
import { broadcast } from '../broadcast.ts';

const MAX_MESSAGE = 200;
const MAX_PREFIX = 40;
const FALLBACK_PREFIX = 'Agent';

interface Shown {
  status: AgentStatus;
  /** Which agent's line it is never leaves the main process. */
  sessionId: string | undefined;
}

/** One line for the whole program: the last agent to say something is shown. */
let shown: Shown | undefined;
let expiry: NodeJS.Timeout | undefined;

export const getAgentStatus = (): AgentStatus | null => shown?.status ?? null;

function publish(next: Shown | undefined): void {
  clearTimeout(expiry);
  shown = next;
  broadcast('mcp.agentStatus.onChanged', getAgentStatus());
  if (next?.status.expiresAt === undefined) return;
  expiry = setTimeout(clearAgentStatus, Math.max(0, next.status.expiresAt - Date.now()));
}

/** A call without the argument leaves the line as it is; a blank message clears it, whoever wrote it. */
export function setAgentStatus(
  wanted: { message: string; timeoutSeconds?: number } | undefined,
  { sessionId, clientName }: { sessionId?: string; clientName?: string },
): void {
  if (!wanted) return;
  const message = wanted.message.trim().slice(0, MAX_MESSAGE);
  if (message === '') {
    publish(undefined);
    return;
  }
  const since = Date.now();
  const prefix = (clientName?.trim() || FALLBACK_PREFIX).slice(0, MAX_PREFIX);
  const expires = wanted.timeoutSeconds ? { expiresAt: since + wanted.timeoutSeconds * 1000 } : {};
  publish({ status: { message, prefix, since, ...expires }, sessionId });
}

export function clearAgentStatus(): void {
  if (shown) publish(undefined);
}

/** When an agent's session ends, only its own line goes with it. */
export function clearAgentStatusFor(sessionId: string | undefined): void {
  if (sessionId !== undefined && shown?.sessionId === sessionId) publish(undefined);
}
