/*
 * Passes each state change of `vandrelRuntime` on to `broadcast`, and lets the page read that
 * state, activate a profile or deactivate the engine.
 */
import { broadcast } from '../broadcast.ts';
import { activateProfile, deactivateEngine } from '../services/profiles.ts';
import { vandrelRuntime } from '../vandrel/runtime.ts';
import type { Registry } from './registry.ts';

export function registerRuntimeHandlers({ handle }: Registry): void {
  vandrelRuntime.on('change', (state) => broadcast('runtime.onChanged', state));
  handle('runtime.status', () => vandrelRuntime.getState());
  // `id` picks the profile; the rest of the payload goes along as options.
  handle('runtime.activate', ({ id, ...options }) => activateProfile(id, options));
  handle('runtime.deactivate', deactivateEngine);
}
