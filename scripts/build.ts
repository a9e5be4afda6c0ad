import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { InlineConfig } from 'vite';
import { startScripts } from './start-scripts.ts';

export const root = fileURLToPath(new URL('..', import.meta.url));

export type BuildMode = 'production' | 'development' | 'e2e';

interface Step {
  name: string;
  /** Files and folders whose change makes the result out of date. */
  inputs: string[];
  output: string;
  run(): Promise<unknown>;
}

/** What a browser of the last two years and the bundled Node.js understand; nothing is translated for older ones. */
const target = 'es2023';

async function viteBuild(config: InlineConfig): Promise<void> {
  const { build } = await import('vite');
  await build({ root, configFile: false, logLevel: 'warn', publicDir: false, ...config });
}

/** Users' environments don't decide where data is sent; tests name their own servers at run time. */
function serviceSettings(): Record<string, string> {
  const source = readFileSync(join(root, 'src/main/service-settings.ts'), 'utf8');
  const names = new Set(source.match(/process\.env\.VANDREL_\w+/g));
  return Object.fromEntries(
    Array.from(names, (name) => [name, JSON.stringify(process.env[name.replace('process.env.', '')] ?? '')]),
  );
}

/** The main process, and the threads and processes that work for it: a file each, so that a start reads only its own. */
const mainFiles = {
  main: 'src/main/index.ts',
  'file-reader': 'src/main/reader-thread.ts',
  'data-export': 'src/main/services/data-export/export-thread.ts',
  'batch-search': 'src/main/services/batch-search/search-thread.ts',
  keyring: 'src/main/shell/keyring-process.ts',
};

function mainStep(mode: BuildMode): Step {
  const output = `dist/${mode}`;
  const buildFile = (name: string, source: string) =>
    viteBuild({
      mode,
      define: { 'process.env.VANDREL_BUILD_MODE': JSON.stringify(mode), ...(mode !== 'e2e' && serviceSettings()) },
      // Brings native code, which lies beside its loader in its own package.
      ssr: { noExternal: true, external: ['@napi-rs/keyring'] },
      build: {
        ssr: true,
        target: 'node24',
        outDir: output,
        emptyOutDir: false,
        minify: false,
        sourcemap: true,
        license: { fileName: `${name}-licenses.md` },
        rolldownOptions: {
          input: join(root, source),
          output: { entryFileNames: `${name}.js`, chunkFileNames: '[name]-[hash].js' },
        },
      },
    });
  return {
    name: `main process (${mode})`,
    inputs: ['src/main', 'src/shared'],
    output,
    async run() {
      rmSync(join(root, output), { recursive: true, force: true });
      for (const [name, source] of Object.entries(mainFiles)) await buildFile(name, source);
    },
  };
}

const preloadStep: Step = {
  name: 'bridge',
  inputs: ['src/preload', 'src/shared'],
  output: 'dist/preload',
  run: async () =>
    viteBuild({
      define: { BRIDGE_OUTLINE: JSON.stringify((await import('../src/shared/channels.ts')).bridgeOutline) },
      build: {
        target,
        outDir: 'dist/preload',
        emptyOutDir: true,
        license: { fileName: 'licenses.md' },
        lib: {
          entry: join(root, 'src/preload/index.ts'),
          formats: ['iife'],
          name: 'preload',
          fileName: () => 'preload.js',
        },
      },
    }),
};

const pageStep: Step = {
  name: 'page',
  inputs: ['src/renderer', 'src/shared', 'vite.config.ts'],
  output: 'dist/page',
  run: async () => {
    const { build } = await import('vite');
    await build({ root: join(root, 'src/renderer'), configFile: join(root, 'vite.config.ts'), logLevel: 'warn' });
    console.log(startScripts(join(root, 'dist/page')));
  },
};

/** Every component in its states, for the tests in a browser. */
const galleryStep: Step = {
  name: 'gallery',
  inputs: ['test/kit', 'bench', ...pageStep.inputs],
  output: 'dist/gallery',
  run: async () => {
    const { build } = await import('vite');
    const galleryRoot = join(root, 'test/kit');
    await build({
      root: galleryRoot,
      configFile: join(root, 'vite.config.ts'),
      logLevel: 'error',
      build: { outDir: join(root, 'dist/gallery'), rolldownOptions: { input: join(galleryRoot, 'gallery.html') } },
    });
  },
};

const engineStep: Step = {
  name: 'engine',
  inputs: ['engine'],
  // The executable itself: a virus scanner may take it away.
  output: `extra-resources/vandrel/bin/${process.platform}/vandrel-person${process.platform === 'win32' ? '.exe' : ''}`,
  run: async () => (await import('../engine/build.ts')).buildEngine(),
};

function describe(path: string): string {
  const entry = statSync(path);
  if (!entry.isDirectory()) return `${path} ${entry.size} ${entry.mtimeMs}`;
  return readdirSync(path)
    .filter((name) => name !== 'node_modules' && !/\.(test|e2e)\./.test(name))
    .map((name) => describe(join(path, name)))
    .join('\n');
}

/** Changes whenever a file came, went or was written; nothing is read, so that a start with nothing to build is quick. */
function fingerprint(step: Step): string {
  const pageSettings = Object.entries(process.env).filter(([name]) => name.startsWith('VANDREL_PAGE_'));
  const hash = createHash('sha1').update(JSON.stringify([serviceSettings(), pageSettings]));
  for (const input of [...step.inputs, 'package-lock.json', 'scripts/build.ts'])
    hash.update(describe(join(root, input)));
  return hash.digest('hex');
}

/** Builds what is missing or out of date for this mode, and says so. */
export async function build(mode: BuildMode): Promise<void> {
  const steps = [mainStep(mode), preloadStep, engineStep];
  if (mode !== 'development') steps.push(pageStep);
  if (mode === 'e2e') steps.push(galleryStep);
  for (const step of steps) {
    const stamp = join(root, '.cache/build', step.output.replaceAll('/', '-'));
    const current = fingerprint(step);
    if (existsSync(join(root, step.output)) && existsSync(stamp) && readFileSync(stamp, 'utf8') === current) continue;
    console.log(`Building the ${step.name} …`);
    rmSync(stamp, { force: true });
    await step.run();
    mkdirSync(join(root, '.cache/build'), { recursive: true });
    writeFileSync(stamp, current);
  }
}

if (import.meta.main) await build(process.argv[2] === 'e2e' ? 'e2e' : 'production');
