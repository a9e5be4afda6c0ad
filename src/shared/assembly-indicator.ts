/** What the status bar tells about an engine that joins records into entities. */
export type AssemblyIndicator =
  | { phase: 'idle' }
  | { phase: 'assembling'; etaMinutes: number | null }
  | { phase: 'finalizing' }
  | { phase: 'disk-full' };
