import { persistence } from '../persistence/index.ts';
import type { Registry } from './registry.ts';

export function registerRecentEntityHandlers({ handle }: Registry): void {
  handle('recentEntity.get', persistence.getRecentEntity);
  handle('recentEntity.list', persistence.listRecentEntities);
  handle('recentEntity.set', persistence.setRecentEntity);
}
