/** For the engine's process. Most of what it makes is garbage at once: with more room from the start, less of it is copied. */
export const nodeOptions: readonly string[] = ['--disable-warning=ExperimentalWarning', '--min-semi-space-size=16'];
