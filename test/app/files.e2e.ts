/*
 * Checks how the page gets at files through the bridge: one CSV file is profiled and parsed, and a
 * missing one gives a readable reason. All tests here would share one program, started before them
 * and removed after.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { Program } from './program.ts';

let program: Program;
beforeAll(async () => {
  program = await Program.start();
});
afterAll(() => program?.remove());

it('hands the page all records of a file, and says why it can read none', async () => {
  const file = join(program.userData, 'people.csv');
  // Each city is quoted and contains the separator itself, so a parser that splits at semicolons
  // alone would break the rows.
  const rows = Array.from({ length: 20_000 }, (_, n) => `Ada ${n};"Bern; ${n}"`);
  writeFileSync(file, `name;city\n${rows.join('\n')}`);
  const [profile, parsed, failure] = await program.page.evaluate(async (path) => {
    const { fs } = window.vandrel!;
    const mapping = { name: 'firstName', city: 'address.city' };
    // The expected failure is turned into its message, since one rejection would make Promise.all
    // lose the other two results.
    return Promise.all([
      fs.profileFile(path),
      fs.parseRecords(path, mapping),
      fs.parseRecords(`${path}.gone`, mapping).catch((error: Error) => error.message),
    ]);
  }, file);
  expect(profile).toMatchObject({ columns: ['name', 'city'], totalRows: 20_000 });
  expect(parsed).toMatchObject({ totalRows: 20_000, brokenRows: 0 });
  expect(parsed.records[19_999]).toEqual({ firstName: 'Ada 19999', address: { city: 'Bern; 19999' } });
  expect(failure).toBe(`"people.csv.gone" isn't there.`);
});
