import { existsSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { appDataDir } from './app-data-dir.ts';
import { defaults, type Settings } from './settings.ts';
import { temporaryPath } from './write-atomic.ts';

export const STORE_NAME = 'vandrel-amblet';

export class SettingsFileError extends Error {
  override readonly name = 'SettingsFileError';
}

export interface SettingsStore {
  /** Whether the settings file was there before this start. */
  readonly existedAtStart: boolean;
  get<K extends keyof Settings>(key: K): Settings[K];
  /** Returns when the file holds the value. */
  set<K extends keyof Settings>(key: K, value: Settings[K]): void;
}

function parseSettings(file: string): Record<string, unknown> {
  let parsed: unknown;
  try {
    parsed = JSON.parse(readFileSync(file, 'utf8'));
  } catch (error) {
    throw new SettingsFileError(
      `The settings file can't be read: ${file}\n\n${error instanceof Error ? error.message : error}\n\nIt was left as it is. Repair it, or move it elsewhere to start with new settings.`,
      { cause: error },
    );
  }
  if (typeof parsed !== 'object' || parsed === null || Array.isArray(parsed)) {
    throw new SettingsFileError(
      `The settings file holds no settings: ${file}\n\nIt was left as it is. Repair it, or move it elsewhere to start with new settings.`,
    );
  }
  return parsed as Record<string, unknown>;
}

/** Nothing is written before the first `set`, so a file that fails to open is never replaced. */
export function openStore(file: string): SettingsStore {
  const existedAtStart = existsSync(file);
  const values = new Map<string, unknown>(existedAtStart ? Object.entries(parseSettings(file)) : []);
  // Console histories make some keys large; a change of the window's place need not encode them again.
  const encoded = new Map<string, string>();

  const encode = (key: string): string => {
    let text = encoded.get(key);
    if (text === undefined) {
      text = `${JSON.stringify(key)}: ${JSON.stringify(values.get(key), null, 1)}`;
      encoded.set(key, text);
    }
    return text;
  };

  const write = (): void => {
    const temporary = temporaryPath(file);
    mkdirSync(dirname(file), { recursive: true });
    try {
      writeFileSync(temporary, `{\n${[...values.keys()].map(encode).join(',\n')}\n}\n`, { mode: 0o600, flush: true });
      renameSync(temporary, file);
    } catch (error) {
      rmSync(temporary, { force: true });
      throw error;
    }
  };

  return {
    existedAtStart,
    get: <K extends keyof Settings>(key: K) => (values.has(key) ? values.get(key) : defaults[key]) as Settings[K],
    set(key, value) {
      const [hadValue, before] = [values.has(key), values.get(key)];
      values.set(key, value);
      encoded.delete(key);
      try {
        write();
      } catch (error) {
        // A value that the file doesn't hold would look saved until the next start.
        if (hadValue) values.set(key, before);
        else values.delete(key);
        encoded.delete(key);
        throw error;
      }
    },
  };
}

let opened: SettingsStore | undefined;

/** The program's one settings file, opened when it is first asked for. */
export function settingsStore(): SettingsStore {
  opened ??= openStore(join(appDataDir, `${STORE_NAME}.json`));
  return opened;
}
