/*
 * Answers the page's request for the assembly indicator from the monitor service.
 */
import { getAssemblyIndicator } from '../services/assembly-monitor.ts';
import type { Registry } from './registry.ts';

export function registerAssemblyHandlers({ handle }: Registry): void {
  handle('assembly.get', getAssemblyIndicator);
}
