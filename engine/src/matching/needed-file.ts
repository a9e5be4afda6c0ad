import { readFile } from 'node:fs/promises';
import { basename } from 'node:path';

/** A configuration that can't be used; the message names the file and the place in it. */
export class ConfigurationError extends Error {
  override readonly name = 'ConfigurationError';
}

/** The text of a file that the engine can't start without. */
export async function readNeededFile(file: string): Promise<string> {
  try {
    return await readFile(file, 'utf8');
  } catch (cause) {
    throw new ConfigurationError(`${basename(file)}: can't be read: ${(cause as Error).message}`, { cause });
  }
}
