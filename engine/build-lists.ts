// Lays the reference lists beside the engine, with the one that is made from a package.
import { chmod, mkdir, readdir, readFile, rename, writeFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { plainText } from './src/matching/letters/folding.ts';

export const engineResources = join(import.meta.dirname, '..', 'extra-resources', 'vandrel');
const lists = join(engineResources, 'configs', 'reflists');

/** Gives the folder in which they lie. */
export async function buildLists(): Promise<string> {
  await Promise.all([
    copyFolder(join(import.meta.dirname, 'reflists'), lists),
    replace(join(lists, 'names-and-sexes.txt'), await namesAndSexes()),
  ]);
  return lists;
}

const NAMES = 'gender-detection-from-name';

async function namesAndSexes(): Promise<string> {
  const require = createRequire(import.meta.url);
  const sexes = new Map<string, string>();
  const add = (language: string, sexOf: (name: string, sex: string) => string) => {
    const names: Map<string, string> = require(`${NAMES}/names/${language}.js`);
    for (const [written, sex] of names) {
      // As they are compared, so that an engine needn't read them first.
      const name = plainText(written).replaceAll(' ', '');
      sexes.set(name, sexOf(name, sex === 'male' ? 'men' : 'women'));
    }
  };
  for (const language of ['de', 'en', 'es', 'it', 'tr'])
    add(language, (name, sex) => ((sexes.get(name) ?? sex) === sex ? sex : 'both'));
  // Here a name is a woman's as soon as a few women have it, as Hervé and Thomas.
  add('fr', (name, sex) => sexes.get(name) ?? (sex === 'men' ? sex : 'both'));

  const license = await readFile(join(dirname(require.resolve(NAMES)), 'LICENSE'), 'utf8');
  return [
    `# First names, made from the package ${NAMES} under this license:`,
    ...license
      .trim()
      .split(/\r?\n/)
      .map((line) => `# ${line}`.trim()),
    ...['women', 'men', 'both'].map((sex) => {
      const names = Array.from(sexes).flatMap(([name, ofName]) => (ofName === sex ? name : []));
      return `${sex} = ${names.join(',')}`;
    }),
    '',
  ].join('\n');
}

export async function copyFolder(from: string, to: string): Promise<void> {
  const files = (await readdir(from, { withFileTypes: true })).filter((entry) => entry.isFile());
  await Promise.all(files.map(async ({ name }) => replace(join(to, name), await readFile(join(from, name), 'utf8'))));
}

/** Leaves equal files alone and never shows half of a new one: an engine may be starting from them. */
export async function replace(file: string, content: string, mode = 0o644): Promise<void> {
  if ((await readFile(file, 'utf8').catch(() => null)) === content) return;
  await mkdir(dirname(file), { recursive: true });
  const draft = `${file}.${process.pid}.new`;
  await writeFile(draft, content);
  await chmod(draft, mode);
  await rename(draft, file);
}
