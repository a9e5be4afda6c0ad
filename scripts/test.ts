import { spawnSync } from 'node:child_process';

for (const [command, ...args] of [
  ['tsc', '-b'],
  ['biome', 'check'],
  ['vitest', 'run', '--project', 'unit', '--passWithNoTests'],
]) {
  const { status } = spawnSync(`node_modules/.bin/${command}`, args, { stdio: 'inherit' });
  if (status !== 0) process.exit(status ?? 1);
}
