/*
 * Takes profiles through their life in the real window: created, edited, moved to another port,
 * kept over a restart and deleted, with sample data and a failed activation in tests of their own.
 * Actions mostly go through the page, while the state of the engine is read over the bridge and
 * its starts are counted in the program's output. The engine follows a change with some delay, so
 * its state is polled before the next step builds on it.
 */
import { once } from 'node:events';
import { mkdirSync, rmSync } from 'node:fs';
import { createServer } from 'node:net';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterEach, expect, it } from 'vitest';
import { Program } from './program.ts';

let program: Program | undefined;
afterEach(() => program?.remove());

const engineOf = (page: Page) => page.evaluate(() => window.vandrel!.runtime.status());
const untilReady = (page: Page) => expect.poll(async () => (await engineOf(page)).status).toBe('ready');

async function takenPort() {
  // Port 0 lets the system pick a free one, which stays taken for as long as this server listens.
  const other = createServer().listen(0, 'localhost');
  await once(other, 'listening');
  const address = other.address();
  if (address === null || typeof address === 'string') throw new Error('The server has no port');
  // With using, the server closes when the test's scope ends, also after a failed expectation.
  return { port: address.port, [Symbol.dispose]: () => other.close() };
}

it('leads a new user to a profile with a running engine, which follows its settings and lasts until the profile is deleted', async () => {
  program = await Program.start();
  const { page, output } = program;
  const profile = page.getByRole('row', { name: 'Customer Master' });
  // The output goes on growing, so the lines are filtered anew at each call.
  const starts = () => output.filter((line) => line.includes('[vandrel] spawning'));
  const edit = () => profile.getByRole('button', { name: 'Edit' }).click();
  const save = () => page.getByRole('button', { name: 'Save Changes' }).click();

  await page.getByRole('link', { name: 'Create Profile' }).click();
  await page.getByRole('radio', { name: 'Person Schema' }).check();
  await page.getByLabel('Name', { exact: true }).fill('Customer Master');
  await page.getByLabel('Populate With Sample Data').uncheck();
  await page.getByRole('button', { name: 'Create Profile' }).click();

  // The form is open when the engine finds its port, and must not save the profile without it.
  await edit();
  await page.getByLabel('Description').fill('Refreshed every Monday');
  await expect.poll(() => page.getByLabel('Port').inputValue()).toMatch(/^\d+$/);
  const directory = page.getByLabel('Data Directory');
  // A path outside brings the hint that names the profiles folder. The field is emptied again, so
  // the profile is saved without a directory of its own.
  await directory.fill('/elsewhere');
  await page.getByText(`stay in ${join(program.userData, 'profiles')}`).waitFor();
  await directory.fill('');
  await save();
  await untilReady(page);
  await profile.getByText('Refreshed every Monday').waitFor();
  expect(await engineOf(page)).toMatchObject({ status: 'ready' });
  // A new description is no reason to start the engine again: there is still the one start from
  // the profile's creation.
  await expect.poll(starts).toHaveLength(1);

  await edit();
  await page.getByLabel('Customize Matching Rules').check();
  await page.getByLabel('Matching · Same date of birth').uncheck();
  await save();
  // Waiting for the new start comes first, because the engine from before may still report ready.
  // The rule file in the latest start shows that the changed rules reached it.
  await expect.poll(() => starts().at(-1)).toContain('rule-config.json');
  await untilReady(page);

  using other = await takenPort();
  await edit();
  await page.getByLabel('Port').fill(String(other.port));
  await save();
  await page.getByRole('button', { name: 'Use a Different Port' }).click();
  await untilReady(page);
  const engine = await engineOf(page);
  // The colon and the slash keep a longer number from matching: if the taken port were 4000, an
  // engine on 40001 would still pass.
  expect(engine).toMatchObject({ status: 'ready', endpointUrl: expect.not.stringContaining(`:${other.port}/`) });

  await program.quit();
  program = await Program.start({ userData: program.userData });
  await program.page.getByRole('link', { name: 'Profiles' }).click();
  await untilReady(program.page);
  // The whole status is compared, so the engine has to come back at the same address, on the port
  // it was moved to.
  expect(await engineOf(program.page)).toEqual(engine);

  // A locator searches the page at each use, so this one still works after the row has gone and
  // come back.
  const remove = program.page.getByRole('row', { name: 'Customer Master' }).getByRole('button', { name: 'Delete' });
  await remove.press('3'); // the keys of the sidebar work from a row's buttons, too
  await program.page.getByRole('tab', { name: 'Search' }).waitFor();
  await program.page.getByRole('link', { name: 'Profiles' }).click();
  await remove.click();
  await program.page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await program.page.getByText('No Profiles Yet').waitFor();
  await program.page.locator('main:focus-within').waitFor(); // the button that had it is gone with its row
  // An exact match: nothing but the status may be left, no address of the deleted profile's engine
  // either.
  expect(await engineOf(program.page)).toEqual({ status: 'idle' });
  expect(program.pageErrors).toEqual([]);
});

it('fills the first profile of a schema with sample data, and no later one', async () => {
  program = await Program.start();
  const { page } = program;
  const populate = page.getByLabel('Populate With Sample Data');
  await page.getByRole('link', { name: 'Create Profile' }).click();
  await expect.poll(() => populate.isChecked()).toBe(true);
  await page.getByLabel('Name', { exact: true }).fill('Customers');
  await page.getByRole('button', { name: 'Create Profile' }).click();
  const done = page.getByText('All sample imports are complete.');
  await done.waitFor();

  // Those that have been deleted since are imported again.
  const datasets = () =>
    page.evaluate(async () => {
      const { batches, profiles } = window.vandrel!;
      return batches.list((await profiles.activeId())!);
    });
  // The first dataset is removed behind the page's back, which leaves one sample to import while
  // the others are still there.
  const [newest] = await datasets();
  await page.evaluate(async (id) => {
    const { batches, profiles } = window.vandrel!;
    await batches.remove((await profiles.activeId())!, id);
  }, newest!.id);
  await page.keyboard.press('5');
  await page.getByRole('tabpanel').getByRole('button', { name: 'Sample Data' }).click();
  await page.getByRole('menuitem', { name: 'Import Sample Data' }).click();
  // nth counts from 0, so at least two samples have to be marked as present before the end of the
  // import is awaited.
  await page.getByText('Already Imported').nth(1).waitFor();
  await done.waitFor();
  // The file name is what the new import has in common with the removed dataset.
  expect((await datasets()).map(({ fileName }) => fileName)).toContain(newest!.fileName);

  await page.getByRole('link', { name: 'Profiles' }).click();
  // Two numbers in a row from 1,000 to 9,999, so the row has to count thousands and not the zeros
  // of an empty profile.
  await page.getByRole('row', { name: /Customers .* \d,\d{3} \d,\d{3} / }).waitFor();
  await page.getByRole('button', { name: 'New Profile' }).click();
  await page.getByRole('radio', { name: 'Company Schema' }).check();
  // The person schema has its profile by now, the company schema has none. Switching from one to
  // the other shows that the box follows the chosen schema.
  await expect.poll(() => populate.isChecked()).toBe(true);
  await page.getByRole('radio', { name: 'Person Schema' }).check();
  await expect.poll(() => populate.isChecked()).toBe(false);
  expect(program.pageErrors).toEqual([]);
});

it('says why a click on a profile leads nowhere', async () => {
  program = await Program.start();
  const { page, userData } = program;
  await page.evaluate(async () => {
    for (const name of ['First', 'Second']) await window.vandrel!.profiles.apply({ name, useCaseId: 'person' });
  });
  await untilReady(page);
  await page.keyboard.press('2');
  // What is active can't be stored: a folder has taken the place of the settings.
  const settings = join(userData, 'vandrel-amblet.json');
  rmSync(settings);
  mkdirSync(join(settings, 'taken'), { recursive: true });
  await page.getByRole('row', { name: 'First' }).click();
  // Messages of Node's file system errors begin with a code such as EISDIR, so the E asks for the
  // reason and not just for the news of a failure.
  await page
    .getByRole('alert')
    .getByText(/^The profile could not be activated: E/)
    .waitFor();
  rmSync(settings, { recursive: true });
  await page.getByRole('row', { name: 'First' }).click();
  await page.getByRole('row', { name: 'First' }).getByText('Active').waitFor();
  // The click that succeeds has to take the earlier message away with it.
  expect(await page.getByRole('alert').count()).toBe(0);
});
