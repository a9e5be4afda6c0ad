import { defineConfig } from 'vitest/config';
import { PATIENCE_MS } from './test/patience.ts';

export default defineConfig({
  test: {
    // What failures log is part of many tests; it tells something only where one fails.
    silent: 'passed-only',
    projects: [
      {
        // Without "development", so that packages which Node loads by itself get the same graphql as our own modules.
        ssr: { resolve: { conditions: ['module', 'node'] } },
        test: {
          name: 'unit',
          include: ['src/**/*.test.ts', 'src/**/*.test.tsx', 'engine/**/*.test.ts', 'scripts/**/*.test.ts'],
          setupFiles: ['test/fresh-modules.ts', 'test/own-data-folder.ts'],
          // Only to end what hangs: a busy machine may need minutes for what takes seconds on others.
          testTimeout: 300_000,
          hookTimeout: 300_000,
          expect: { poll: { timeout: 60_000 } },
          // A process for each file would spend half of its time on starting.
          isolate: false,
          // The first holds the language, so it has to be loaded anew too; the others' `module` files are none that Node loads.
          server: { deps: { inline: [/i18next/, /@modelcontextprotocol/, /@opentelemetry/] } },
        },
      },
      {
        test: {
          // By its name, its files begin first: they take longest, and leave time for the others between their steps.
          name: 'e2e',
          include: ['test/**/*.e2e.ts'],
          globalSetup: ['test/built-program.ts'],
          setupFiles: ['test/own-data-folder.ts'],
          testTimeout: 600_000,
          hookTimeout: 600_000,
          expect: { poll: { timeout: PATIENCE_MS } },
        },
      },
    ],
  },
});
