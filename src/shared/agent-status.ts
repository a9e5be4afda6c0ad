/** What an agent that drives the window says it is doing. */
export interface AgentStatus {
  message: string;
  /** The agent's name. */
  prefix: string;
  since: number;
  expiresAt?: number;
}
