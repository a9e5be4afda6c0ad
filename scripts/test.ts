// The whole check: types and lint beside each other, then unit tests and the built program itself.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { delimiter, join } from 'node:path';
import { ensureBrowser } from './browser.ts';
import { root } from './build.ts';

process.chdir(root);

async function run(command: string, ...args: string[]): Promise<void> {
  const bin = join(root, 'node_modules', '.bin');
  const file = join(bin, command);
  // The tools start with the first "node" there is, which has to be the one that the packages bring along.
  const env = { ...process.env, PATH: bin + delimiter + process.env.PATH };
  // On Windows the tools are scripts, which only a shell starts; it ends a path at its first space.
  const child =
    process.platform === 'win32'
      ? spawn([`"${file}"`, ...args].join(' '), { stdio: 'inherit', env, shell: true })
      : spawn(file, args, { stdio: 'inherit', env });
  const [status] = await once(child, 'exit');
  if (status !== 0) process.exit(status ?? 1);
}

const wanted = process.argv.slice(2);
const checks = wanted.length === 0 ? [run('tsc', '-b'), run('biome', 'check')] : [];
ensureBrowser();
await Promise.all(checks);
await run('vitest', 'run', ...wanted);
