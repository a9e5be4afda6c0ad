import type { AssemblyStatus } from '../../shared/assembly-wait.ts';
import type { ExternalState } from '../../shared/external-state.ts';

/** The connection to an instance that runs elsewhere. None can be made yet, so it is always idle. */
export const externalConnection = {
  getState: (): ExternalState => ({ status: 'idle' }),

  /** Harmless when nothing is connected. */
  disconnect: (): ExternalState => externalConnection.getState(),

  /** Gives back how to stop listening. */
  onStateChange: (_listener: (state: ExternalState) => void) => (): void => {},

  async assemblyStatus(): Promise<AssemblyStatus> {
    throw new Error('no external instance is connected');
  },
};
