/*
 * Connects both applyFilterToDiagrams calls straight to persistence; the setting is not cached
 * here.
 */
import { persistence } from '../persistence/index.ts';
import type { Registry } from './registry.ts';

export function registerApplyFilterToDiagramsHandlers({ handle }: Registry): void {
  handle('applyFilterToDiagrams.get', persistence.getApplyFilterToDiagrams);
  handle('applyFilterToDiagrams.set', persistence.setApplyFilterToDiagrams);
}
