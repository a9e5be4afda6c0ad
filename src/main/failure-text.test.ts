/*
 * Checks the text that a user gets to read for a failure: known problems are explained in the
 * user's language, and unknown messages stay as they are. Several errors pass through
 * structuredClone first, which drops their class, so they must be recognized without it.
 */
import { writeFileSync } from 'node:fs';
import { beforeAll, expect, it } from 'vitest';
import { DataExportError } from './data-export-error.ts';
import { failureText } from './failure-text.ts';
import { FileProblem } from './file-reader/file-problem.ts';
import { initMainI18n, syncMainI18nLanguage } from './i18n.ts';

beforeAll(initMainI18n);

it.runIf(process.platform === 'linux')('says that the disk is full, in place of what the system says', () => {
  try {
    // On Linux each write to /dev/full fails as if no space were left, so no real disk has to be
    // filled.
    writeFileSync('/dev/full', 'Ada');
  } catch (error) {
    // As it comes from a thread: with nothing but its message.
    expect(failureText(structuredClone(error))).toBe('The disk is full. Free some space and try again.');
  }
  // Without this the test would also pass if the write didn't throw.
  expect.assertions(1);
});

it('says what went wrong in the language of the user', async () => {
  await syncMainI18nLanguage('de');
  expect(failureText(structuredClone(new FileProblem('gone', { file: 'people.csv' })))).toMatch('nicht vorhanden');
  expect(failureText(new DataExportError('canceled'))).toBe('Der Export wurde abgebrochen.');
  // The language is shared by the whole module, and the cases below expect English.
  await syncMainI18nLanguage('en');
});

// A refusal is reworded only if its message names a path. Codes without one, or merely quoted in a
// sentence, are left alone.
it.each([
  ["EACCES: permission denied, open '/media/stick/people.csv.7.0.tmp'", /refuses access to \/media\/stick\./],
  ["EROFS: read-only file system, mkdir '/media/cd/exports'", /refuses access to \/media\/cd\./],
  ['EACCES: permission denied, read', /^EACCES: permission denied, read$/],
  ["ENOENT: no such file or directory, open '/people.csv'", /^ENOENT: no such file or directory, open '\/people.csv'$/],
  ['unsupported', /^This instance does not have analytics enabled,/],
  ['The note "EACCES" is too long.', /^The note "EACCES" is too long\.$/],
])('%s', (message, text) => {
  expect(failureText(new Error(message))).toMatch(text);
});
