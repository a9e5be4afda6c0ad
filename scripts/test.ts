// The whole check: types, lint, unit tests, then the built program itself.
import { type SpawnSyncOptions, spawnSync } from 'node:child_process';
import { delimiter, join } from 'node:path';
import { ensureBrowser } from './browser.ts';
import { build, root } from './build.ts';

process.chdir(root);

function run(command: string, ...args: string[]): void {
  const bin = join(root, 'node_modules', '.bin');
  const file = join(bin, command);
  const options: SpawnSyncOptions = {
    stdio: 'inherit',
    // The tools start with the first "node" there is, which has to be the one that the packages bring along.
    // And the build before has made this process a production one, in which React can't be tested.
    env: { ...process.env, PATH: bin + delimiter + process.env.PATH, NODE_ENV: 'test' },
  };
  // On Windows the tools are scripts, which only a shell starts; it ends a path at its first space.
  const { status } =
    process.platform === 'win32'
      ? spawnSync([`"${file}"`, ...args].join(' '), { ...options, shell: true })
      : spawnSync(file, args, options);
  if (status !== 0) process.exit(status ?? 1);
}

const wanted = process.argv.slice(2);
ensureBrowser();
await build('e2e');
if (wanted.length === 0) {
  run('tsc', '-b');
  run('biome', 'check');
}
run('vitest', 'run', ...wanted);
