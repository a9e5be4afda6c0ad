/*
 * Keeps the list of recent searches in persistence.
 */
import { persistence } from '../persistence/index.ts';
import type { Registry } from './registry.ts';

export function registerRecentsHandlers({ handle }: Registry): void {
  handle('recents.list', persistence.listRecents);
  // Each save offers a fresh id, but a search already stored keeps its first one.
  handle('recents.save', (key, search) => persistence.saveRecent(key, search, crypto.randomUUID()));
  handle('recents.setResultCount', persistence.setRecentResultCount);
  handle('recents.clear', persistence.clearRecents);
}
