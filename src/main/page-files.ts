import { readFile } from 'node:fs/promises';
import { extname, join, resolve, sep } from 'node:path';
import type { Locale } from '../shared/i18n/index.ts';
import type { ThemePreference } from '../shared/ipc-contracts/preferences.ts';
import { pageDir } from './program-files.ts';
import type { ServedResource } from './shell/page-serving.ts';

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.woff2': 'font/woff2',
  '.wasm': 'application/wasm',
};

/** A file of the built page by its path; the page routes behind the "#", so the path alone never names a view. */
export async function pageFile(pathname: string, folder = pageDir): Promise<ServedResource> {
  const notFound = { status: 404, type: 'text/plain', body: 'Not found' };
  let file: string;
  try {
    file = resolve(join(folder, decodeURIComponent(pathname === '/' ? '/index.html' : pathname)));
  } catch {
    return notFound;
  }
  if (!file.startsWith(folder + sep)) return notFound;
  try {
    return { type: TYPES[extname(file)] ?? 'application/octet-stream', body: await readFile(file) };
  } catch {
    return notFound;
  }
}

/** The page itself, in the user's theme and language from the start: its own code learns of them only by asking. */
export async function pageDocument({ theme, language }: { theme: ThemePreference; language: Locale }) {
  const file = await pageFile('/');
  const body = file.body
    .toString()
    .replace('lang="en"', `lang="${language}"`)
    .replace('content="light dark"', `content="${theme === 'system' ? 'light dark' : theme}"`);
  return { ...file, body };
}
