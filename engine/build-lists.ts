// Lays the reference lists beside the engine, with the one that is made from a package.
import { chmod, mkdir, readdir, readFile, rename, writeFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { plainText } from './src/matching/letters/folding.ts';

export const engineResources = join(import.meta.dirname, '..', 'extra-resources', 'vandrel');
const lists = join(engineResources, 'configs', 'reflists');

/** Gives the folder in which they lie. */
export async function buildLists(): Promise<string> {
  await copyFolder(join(import.meta.dirname, 'reflists'), lists, {
    'nicknames.txt': (text) => asCompared(text).map(([name, others]) => `${name} = ${others.join(',')}`),
    'first-names.txt': withSexes,
  });
  return lists;
}

const inOneWord = (name: string) => plainText(name).replaceAll(' ', '');

/** Thousands of names are written as they are compared, so that an engine needn't read them first. */
const asCompared = (text: string): [key: string, names: string[]][] =>
  text
    .split('\n')
    .filter((line) => /^[^#]*=/.test(line))
    .map((line) => {
      const [key, names] = line.split('=') as [string, string];
      return [inOneWord(key), names.split(',').map(inOneWord)];
    });

const NAMES = 'gender-detection-from-name';

/** Our own list has the last word on who bears a name, and a package knows the rest of the world. */
async function withSexes(ownList: string): Promise<string[]> {
  const require = createRequire(import.meta.url);
  const own = new Map<string, string>();
  const others = new Map<string, string>();
  const both = (sex: string, other = sex) => (sex === other ? sex : 'both');
  for (const [sex, names] of asCompared(ownList)) for (const name of names) own.set(name, both(sex, own.get(name)));
  const read = (language: string, sexOf: (sex: string, known?: string) => string) => {
    const names: Map<string, string> = require(`${NAMES}/names/${language}.js`);
    for (const [written, sex] of names) {
      const name = inOneWord(written);
      others.set(name, sexOf(sex === 'male' ? 'men' : 'women', others.get(name)));
    }
  };
  for (const language of ['de', 'en', 'es', 'it', 'tr']) read(language, both);
  // Here a name is a woman's as soon as a few women have it, as Hervé and Thomas.
  read('fr', (sex, known) => known ?? (sex === 'men' ? sex : 'both'));

  const license = await readFile(join(dirname(require.resolve(NAMES)), 'LICENSE'), 'utf8');
  const all = Array.from(new Map([...others, ...own]));
  return [
    `# Most of these names come from the package ${NAMES} under this license:`,
    ...license.split(/\r?\n/).map((line) => `# ${line}`),
    ...['women', 'men', 'both'].map(
      (sex) => `${sex} = ,${all.flatMap(([name, ofName]) => (ofName === sex ? name : [])).join(',')},`,
    ),
  ];
}

type Rewrite = (text: string) => string[] | Promise<string[]>;

export async function copyFolder(from: string, to: string, rewrites: Record<string, Rewrite> = {}): Promise<void> {
  const files = (await readdir(from, { withFileTypes: true })).filter((entry) => entry.isFile());
  await Promise.all(
    files.map(async ({ name }) => {
      const text = await readFile(join(from, name), 'utf8');
      const lines = await rewrites[name]?.(text);
      await replace(join(to, name), lines ? `${lines.join('\n')}\n` : text);
    }),
  );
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
