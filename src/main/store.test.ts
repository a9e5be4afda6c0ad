/*
 * Runs the settings store against real files, each in a fresh folder, so that the folder's listing
 * also shows what else was written. Opening the same path a second time plays the part of a
 * restart. Covered are defaults, kept changes and the refusal of unusable content.
 */
import { mkdtempSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { appDataDir } from './app-data-dir.ts';
import { openStore, SettingsFileError } from './store.ts';

/**
 * Gives a path whose folder exists but whose file doesn't; a test that needs content writes it
 * first.
 */
const settingsFile = () => join(mkdtempSync(join(appDataDir, 'settings-')), 'vandrel-amblet.json');

it('reads defaults for what the file lacks and writes nothing before the first change', () => {
  const file = settingsFile();
  const store = openStore(file);
  expect(store.existedAtStart).toBe(false);
  expect([store.get('theme'), store.get('locale'), store.get('mcpPort'), store.get('gqlVarsHeightPct')]).toEqual([
    'light',
    'system',
    4142,
    30,
  ]);
  expect(readdirSync(join(file, '..'))).toEqual([]);
});

it('keeps every change, and the keys of a newer version, over a restart', () => {
  const file = settingsFile();
  writeFileSync(file, '{"theme":"dark","fromTheFuture":[1]}');
  const store = openStore(file);
  expect([store.existedAtStart, store.get('theme'), store.get('locale')]).toEqual([true, 'dark', 'system']);
  store.set('locale', 'de');
  // The second value has to win, and be in the file by the time `set` returns: the next line
  // reopens it without waiting.
  store.set('locale', 'en');
  expect(openStore(file).get('locale')).toBe('en');
  // Compares the whole object, so defaults written out along with the change would fail here too.
  expect(JSON.parse(readFileSync(file, 'utf8'))).toEqual({ theme: 'dark', fromTheFuture: [1], locale: 'en' });
  expect(readdirSync(join(file, '..'))).toEqual(['vandrel-amblet.json']);
});

// The first two aren't JSON, the next two are JSON but no object of settings, and the rest hold
// one setting of the wrong shape.
it.each([
  '{"theme":"dark",',
  '',
  '[]',
  'null',
  '{"profiles":null}',
  '{"batches":{"p1":{}}}',
  '{"workspaces":{"p1":{"activeTabId":null}}}',
])('refuses a file that holds %j and leaves it as it is', (content) => {
  const file = settingsFile();
  writeFileSync(file, content);
  expect(() => openStore(file)).toThrow(SettingsFileError);
  // Given a string, `toThrow` searches the message for it: the error has to name the file's path.
  expect(() => openStore(file)).toThrow(file);
  expect(readFileSync(file, 'utf8')).toBe(content);
});

it('names the setting that is broken', () => {
  const file = settingsFile();
  writeFileSync(file, '{"theme":"dark","profiles":[{"id":"p1","name":"People","useCaseId":"ship"}]}');
  // The `s` flag lets the dot cross line breaks, so `useCaseId` may stand on a later line of the
  // message.
  expect(() => openStore(file)).toThrow(/^"profiles" in the settings file can't be used: .*useCaseId/s);
});
