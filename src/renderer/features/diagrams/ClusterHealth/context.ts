import { createContext, useContext } from 'react';
import type { ClusterHealthFindings } from './cluster-health.ts';

/** The overlay that marks the links and records on which an entity hangs together. */
export interface ClusterHealthOverlay {
  /** In the diagram shown now. */
  enabled: boolean;
  setEnabled: (on: boolean) => void;
  /** Worked out only while it is enabled. */
  health: ClusterHealthFindings | null;
  /** Whether the diagram shown now offers it at all. */
  available: boolean;
}

const ClusterHealthContext = createContext<ClusterHealthOverlay>({
  enabled: false,
  setEnabled() {},
  health: null,
  available: true,
});

export const ClusterHealthProvider = ClusterHealthContext.Provider;

export function useClusterHealth(): ClusterHealthOverlay {
  return useContext(ClusterHealthContext);
}
