import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';

const LIMIT_KB = 400;

/** How much script the built page loads before its first paint: all that its document names, and one language's texts. */
export function startScripts(pageFolder: string): string {
  const packedSize = (file: string) => gzipSync(readFileSync(join(pageFolder, file)), { level: 9 }).length;
  const named = readFileSync(join(pageFolder, 'index.html'), 'utf8').match(/assets\/[^"]+\.js/g) ?? [];
  const texts = readdirSync(join(pageFolder, 'assets')).filter((file) => /^(en|de)-.*\.js$/.test(file));
  const bytes = [...named.map(packedSize), Math.max(...texts.map((file) => packedSize(join('assets', file))))];
  const kb = Math.ceil(bytes.reduce((sum, size) => sum + size) / 1000);
  return `${kb} KB of scripts before the first paint (gzip -9), at most ${LIMIT_KB} KB${kb > LIMIT_KB ? '   TOO MUCH' : ''}`;
}
