import { vi } from 'vitest';
import type { ExternalState } from '../../shared/external-state.ts';
import type { RuntimeState } from '../../shared/ipc-contracts/profiles.ts';
import { externalConnection } from '../external/external-connection.ts';
import { persistence } from '../persistence/index.ts';
import { vandrelRuntime } from '../vandrel/runtime.ts';

interface Connected {
  external?: ExternalState;
  runtime?: RuntimeState;
  activeId?: string | null;
}

/** Puts the program into a state of its connections, with one stored profile "p". Restore the mocks after the test. */
export function connect({ external = { status: 'idle' }, runtime = { status: 'idle' }, activeId = 'p' }: Connected) {
  persistence.saveProfiles([{ id: 'p', name: 'People', useCaseId: 'person' }]);
  persistence.setActiveProfileId(activeId);
  vi.spyOn(externalConnection, 'getState').mockReturnValue(external);
  vi.spyOn(vandrelRuntime, 'getState').mockReturnValue(runtime);
}
