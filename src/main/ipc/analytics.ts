/*
 * Hands the page's tracking calls to the main process's analytics module.
 */
import { trackUnchecked } from '../analytics.ts';
import type { Registry } from './registry.ts';

export function registerAnalyticsHandlers({ handle }: Registry): void {
  handle('analytics.track', trackUnchecked);
}
