/**
 * An empty export makes this a module; it does nothing else.
 */
export {};
