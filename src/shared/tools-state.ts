import type { ToolId } from './ipc-contracts/ai.ts';

/** Which outside AI tools can be used. The keys themselves never leave the main process. */
export interface ToolsState {
  /** False once the system's keyring has refused to keep secrets. */
  secretsAvailable: boolean;
  /** In order of preference. */
  tools: { id: ToolId; configured: boolean }[];
  /** The build names no AI service: no key would help. */
  notInBuild?: true;
}

export type ToolKeyAnswer =
  | { ok: true; state: ToolsState }
  | { ok: false; code: 'no-encryption' | 'invalid-key' | 'unreachable' | 'failed'; detail: string };

/** Whether some tool answers: the same for the review's assessor and the search box's assistant. */
export interface AssistantState {
  available: boolean;
  notInBuild?: true;
}
