import { pause } from '../../shared/pause.ts';
import { vandrelBridge } from '../lib/bridge.ts';
import { type BulkEngine, openBulkEngine } from './bulk-engine.ts';

const LOOK_AGAIN_MS = 500;

/**
 * For a job whose engine has ended: a way to the profile's next one, which may be hours away, as an engine that ended by
 * itself stays down until somebody starts it. Null as soon as something else is connected, or after `withinMs`.
 */
export async function reopenedEngine(profileId: string, withinMs = Infinity): Promise<BulkEngine | null> {
  const { profiles, runtime } = vandrelBridge();
  const start = performance.now();
  while (performance.now() - start < withinMs) {
    // First: the main process may hear of the end later than the job.
    await pause(LOOK_AGAIN_MS);
    const [activeId, state] = await Promise.all([profiles.activeId(), runtime.status()]);
    if (activeId !== profileId) return null;
    if (state.status === 'ready' && state.profileId === profileId) return openBulkEngine(state.endpointUrl);
  }
  return null;
}
