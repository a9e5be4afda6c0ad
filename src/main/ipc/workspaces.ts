/*
 * Connects the workspace channels directly to persistence, for reading and for writing.
 */
import { persistence } from '../persistence/index.ts';
import type { Registry } from './registry.ts';

export function registerWorkspacesHandlers({ handle }: Registry): void {
  handle('workspaces.get', persistence.getWorkspace);
  handle('workspaces.set', persistence.setWorkspace);
}
