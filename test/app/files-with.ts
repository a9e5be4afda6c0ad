import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

/** Of all that the program and its browser have written, what holds the secret. */
export function filesWith(folder: string, secret: string): string[] {
  const forms = [Buffer.from(secret), Buffer.from(secret, 'utf16le')];
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name))
    .filter((path) => forms.some((form) => readFileSync(path).includes(form)));
}
