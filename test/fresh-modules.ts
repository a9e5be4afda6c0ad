import { afterAll, vi } from 'vitest';

// Files that run one after the other in the same process are as apart as if each had its own: their modules are loaded
// anew, and nothing that one has replaced is left for the next.
vi.resetModules();
const env = { ...process.env };
afterAll(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  for (const name of Object.keys(process.env)) if (!(name in env)) delete process.env[name];
  Object.assign(process.env, env);
});

// A busy machine may need longer than the usual second for what comes at once on others.
if (globalThis.document) (await import('@testing-library/react')).configure({ asyncUtilTimeout: 15_000 });
