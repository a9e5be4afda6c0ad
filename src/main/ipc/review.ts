/*
 * Connects the page's calls about review locks and the installation id directly to `persistence`,
 * whose functions run detached from their object.
 */
import { persistence } from '../persistence/index.ts';
import type { Registry } from './registry.ts';

export function registerReviewHandlers({ handle }: Registry): void {
  handle('review.listLocks', persistence.listReviewLocks);
  handle('review.addLock', persistence.addReviewLock);
  handle('review.removeLock', persistence.removeReviewLock);
  handle('review.installationId', persistence.getInstallationId);
}
