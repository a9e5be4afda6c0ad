import { closeSync, existsSync, fsyncSync, mkdirSync, openSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { z } from 'zod';
import { messageOf } from '../shared/error-message.ts';
import { isObject } from '../shared/is-object.ts';
import { appDataDir } from './app-data-dir.ts';
import { defaults, type Settings } from './settings.ts';
import { settingsShapes } from './settings-shapes.ts';
import { moveOntoSync, temporaryPath } from './write-atomic.ts';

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

function unusable(problem: string, details = '', options?: ErrorOptions): SettingsFileError {
  const advice =
    'It was left as it is. Repair it, or put back a copy from a backup: it lists your profiles, whose records are still in their folders. If you move it elsewhere, the program starts without any profile; keep it to get them back.';
  return new SettingsFileError([problem, details, advice].filter(Boolean).join('\n\n'), options);
}

function readSettings(file: string): Map<string, unknown> {
  let parsed: unknown;
  try {
    parsed = JSON.parse(readFileSync(file, 'utf8'));
  } catch (cause) {
    throw unusable(`The settings file can't be read: ${file}`, messageOf(cause), { cause });
  }
  if (!isObject(parsed)) throw unusable(`The settings file holds no settings: ${file}`);
  for (const [key, shape] of Object.entries(settingsShapes)) {
    const { error } = Object.hasOwn(parsed, key) ? shape.safeParse(parsed[key]) : {};
    if (error) throw unusable(`"${key}" in the settings file can't be used: ${file}`, z.prettifyError(error));
  }
  return new Map(Object.entries(parsed));
}

/** Nothing is written before the first `set`, so a file that fails to open is never replaced. */
export function openStore(file: string): SettingsStore {
  const existedAtStart = existsSync(file);
  const values = existedAtStart ? readSettings(file) : new Map<string, unknown>();
  // Console histories make some keys large; a change of the window's place need not encode them again.
  const encoded = new Map<string, Buffer>();

  const encode = (key: string): Buffer => {
    let member = encoded.get(key);
    if (!member) {
      member = Buffer.from(`${JSON.stringify(key)}: ${JSON.stringify(values.get(key), null, 1)}`);
      encoded.set(key, member);
    }
    return member;
  };

  const write = (): void => {
    const temporary = temporaryPath(file);
    mkdirSync(dirname(file), { recursive: true });
    try {
      const descriptor = openSync(temporary, 'w', 0o600);
      try {
        let separator = '{\n';
        // One after the other: to join them first takes ten times as long.
        for (const key of values.keys()) {
          writeFileSync(descriptor, separator);
          writeFileSync(descriptor, encode(key));
          separator = ',\n';
        }
        writeFileSync(descriptor, '\n}\n');
        fsyncSync(descriptor);
      } finally {
        closeSync(descriptor);
      }
      moveOntoSync(temporary, file);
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
