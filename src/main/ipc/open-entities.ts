/*
 * Reads and stores the open entities through persistence, with no logic in between.
 */
import { persistence } from '../persistence/index.ts';
import type { Registry } from './registry.ts';

export function registerOpenEntitiesHandlers({ handle }: Registry): void {
  handle('openEntities.get', persistence.getOpenEntities);
  handle('openEntities.set', persistence.setOpenEntities);
}
