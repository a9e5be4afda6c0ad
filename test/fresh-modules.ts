import { vi } from 'vitest';

// Files that run one after the other in the same process are as apart as if each had its own: their modules are loaded
// anew, and nothing that one has replaced is left for the next.
vi.resetModules();
vi.useRealTimers();
vi.unstubAllGlobals();
vi.unstubAllEnvs();
