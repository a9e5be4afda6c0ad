/*
 * Answers both diagram height calls from persistence, without a copy of its own.
 */
import { persistence } from '../persistence/index.ts';
import type { Registry } from './registry.ts';

export function registerDiagramHeightsHandlers({ handle }: Registry): void {
  handle('diagramHeights.get', persistence.getDiagramHeights);
  handle('diagramHeights.set', persistence.setDiagramHeight);
}
