/*
 * Exposes the updater's state, check and installation as channels, passing each function on
 * unchanged.
 */
import { checkForUpdates, getUpdateState, installUpdate } from '../updater.ts';
import type { Registry } from './registry.ts';

export function registerUpdatesHandlers({ handle }: Registry): void {
  handle('updates.getState', getUpdateState);
  handle('updates.check', checkForUpdates);
  handle('updates.install', installUpdate);
}
