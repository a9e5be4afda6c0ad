/** The server through which agents on this computer use the program. */
export interface McpState {
  /** `stopped` with the switch on, `disabled` with the switch off. */
  status: 'stopped' | 'disabled' | 'starting' | 'running' | 'port-conflict' | 'error';
  enabled: boolean;
  port: number;
  /** What an agent connects to; only while it runs. */
  endpoint?: string;
  error?: string;
}
