/**
 * For the engine's process. Most of what it makes is garbage at once: with more room from the start, less of it is copied.
 * What lives longer is collected a bit sooner than usual, which takes no more time, but 100 MB less after an import.
 */
export const nodeOptions: readonly string[] = [
  '--disable-warning=ExperimentalWarning',
  '--min-semi-space-size=16',
  '--heap-growing-percent=70',
];
