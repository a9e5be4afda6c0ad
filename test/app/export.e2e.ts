/*
 * Exports records to files and compares what lies on disk with what the page reports. The first
 * test works on a local profile and covers splitting, replacing, a running import and a refused
 * folder; the second uses a cloud instance and covers queries that are given up, CSV and a later
 * record. The export folder is mostly preset through localStorage, which the page has to read
 * afresh, hence the reloads after a change.
 */
import { mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, expect, it } from 'vitest';
import { startCloudProgram } from './cloud-program.ts';
import { fillProfile } from './import-records.ts';
import { Program } from './program.ts';

let program: Program | undefined;
afterEach(() => program?.remove());

it('exports a profile into a chosen folder, in parts, and says what it replaces there', async () => {
  program = await Program.start();
  const { page, userData } = program;
  const folder = join(userData, 'exports', 'monthly');
  mkdirSync(folder, { recursive: true });
  // Five records in files of two make 2 + 2 + 1, hence the three files expected below.
  const people = Array.from({ length: 5 }, (_, n) => ({ id: `r${n}`, source: 'crm', firstName: `Ada ${n}` }));
  await fillProfile(page, 'Customers', people.length, people);
  await page.evaluate((dir) => localStorage.setItem('vr.data-export.dir', dir), join(userData, 'exports'));

  await page.getByRole('link', { name: 'Profiles' }).click();
  await page.getByRole('button', { name: 'Export data' }).click();
  await page.getByText('5 records').waitFor();
  await page.getByRole('button', { name: 'Choose Folder' }).click();
  await page.getByRole('option', { name: 'monthly' }).dblclick();
  await page.getByRole('dialog').getByRole('button', { name: 'Choose Folder' }).click();
  await page.getByLabel('Files', { exact: true }).selectOption('Split Every');
  await page.getByLabel('Files: Split Every').fill('2');
  await page.getByText(/^Writes 3 files: .*-part-001.jsonl/).waitFor();
  await page.getByRole('button', { name: 'Export', exact: true }).click();

  const done = page.getByRole('status').filter({ hasText: 'Wrote 5 records to 3 files.' });
  await done.waitFor();
  const files = await done.getByRole('listitem').allTextContents();
  // The parts are joined in the order the page lists them, so the comparison also proves that
  // order. Without trimEnd a final line break would leave an empty line, on which JSON.parse
  // throws.
  const lines = files.flatMap((file) => readFileSync(file, 'utf8').trimEnd().split('\n'));
  expect(lines.map((line) => JSON.parse(line).firstName)).toEqual([0, 1, 2, 3, 4].map((n) => `Ada ${n}`));
  expect(files[0]).toContain(folder);

  const importing = page.getByText('An import is still running.');
  expect(await importing.isVisible()).toBe(false);
  // Saves the existing dataset's entry again as a running import with 4 records so far, which the
  // open page has to notice without a reload.
  await page.evaluate(async (sourceFilePath) => {
    const { profiles, batches } = window.vandrel!;
    const [entry] = await batches.list((await profiles.list())[0]!.id);
    await batches.save({ entry: { ...entry!, importState: 'running', currentRecords: 4 }, sourceFilePath });
  }, userData);
  await importing.waitFor();
  await page.getByText('4 records', { exact: true }).waitFor();

  await page.reload();
  await page.getByLabel('Files', { exact: true }).selectOption('Split Every');
  // Five records in files of three make two files, and both names are already taken by the earlier
  // export of three.
  await page.getByLabel('Files: Split Every').fill('3');
  await page.getByText('2 files in this folder will be replaced.').waitFor();

  await page.evaluate(() => localStorage.setItem('vr.data-export.dir', '/sys')); // nobody may create a file there
  await page.reload();
  await page.getByRole('button', { name: 'Export', exact: true }).click();
  await page.getByText('The system refuses access to /sys.').waitFor();
  expect(program.pageErrors).toEqual([]);
});

it('exports the records of a cloud instance, and ends a query at once that nobody waits for', async () => {
  const cloud = await startCloudProgram();
  try {
    const { page, userData } = cloud.program;
    await page.evaluate((dir) => localStorage.setItem('vr.data-export.dir', dir), userData);
    await page.evaluate(() => {
      location.hash = '#/instances/claimsdb/export';
    });
    const start = () => page.getByRole('button', { name: 'Export', exact: true }).click();
    // A promise that never settles keeps the query queued for good. The export can thus only end
    // because it is canceled or cut off, not because the query finished after all.
    const never = new Promise<'QUEUED'>(() => {});
    cloud.service.analytics.planNext(['QUEUED', never]);
    await start();
    await page.getByText('The query is queued...').waitFor();
    await page.getByRole('button', { name: 'Cancel' }).click();
    await page.getByText('The export was canceled.').waitFor();

    cloud.service.analytics.planNext(['QUEUED', never]);
    await start();
    await page.getByText('The query is queued...').waitFor();
    // The second way to abandon a waiting query: the connection goes away under it. The export
    // that follows has to work all the same.
    await page.evaluate(() => window.vandrel!.external.disconnect());
    await page.getByRole('button', { name: 'Connect Claims Archive' }).click();

    await page.getByText('CSV', { exact: true }).click();
    await start();
    const done = page.getByRole('status').filter({ hasText: /^Wrote [\d,]+ records to 1 file/ });
    await done.waitFor();
    // A single file is expected; the default only satisfies the type, and reading an empty path
    // would throw.
    const [file = ''] = await done.getByRole('listitem').allTextContents();
    const [header, first, ...others] = readFileSync(file, 'utf8').trimEnd().split('\n');
    expect(header).toMatch(/^entity,id,source,.*,recordedAt$/);
    expect(first).toMatch(/^[\w-]{36},[\w-]{36},(crm|newsletter|support),/);
    // The header is already split off, so the first row and the others together have to match the
    // instance's record count.
    expect(others.length + 1).toBe(cloud.service.state.instances.find(({ id }) => id === 'claimsdb')?.records);

    await page.evaluate(() =>
      window.vandrel!.external.submit({ records: [{ id: 'new', firstName: 'Ada' }], source: 'late', importId: 'late' }),
    );
    // The engine has to finish with the new record before the next export, or the file could be
    // written without it.
    await cloud.instance.engine.assembled();
    await start();
    // The export goes to the same path as before, so the old content is there at first. Polling
    // waits until the new row has replaced it.
    await expect.poll(() => readFileSync(file, 'utf8')).toMatch(/,new,late,/);
  } finally {
    await cloud.close();
  }
});
