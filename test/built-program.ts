import { execFileSync } from 'node:child_process';
import { join } from 'node:path';

/** Builds what the tests of the whole need and what is out of date, once before all of them. */
export function setup(): void {
  // A process of its own: this one is for tests, and would give them the development build of React.
  const { NODE_ENV: _, ...env } = process.env;
  execFileSync(process.execPath, [join(import.meta.dirname, '..', 'scripts', 'build.ts'), 'e2e'], {
    stdio: 'inherit',
    env,
  });
}
