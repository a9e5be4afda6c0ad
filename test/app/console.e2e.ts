/*
 * Tests the GraphQL console of the running app: running and saving queries, keeping them over a
 * restart, a run that is answered after a change of profile, help from the schema while typing,
 * and when the editor's code is loaded. Two tests borrow a program from `shareProgram`; the one
 * that quits and restarts has its own, which the hook after each test removes. The last test
 * starts nothing and reads the built page from disk.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterEach, expect, it } from 'vitest';
import { importRecords } from './import-records.ts';
import { mainFile, Program } from './program.ts';
import { shareProgram } from './shared-program.ts';
import { startProfile } from './steps.ts';

const startProgram = shareProgram();
/** Of a test that ends it. */
let program: Program | undefined;
// Tests with a shared program declare a constant of the same name, which hides this variable; the
// shared program is therefore not removed here.
afterEach(async () => {
  await program?.remove();
  program = undefined;
});

const BENJAMIN = {
  source: 'crm',
  firstName: 'Benjamin',
  lastName: 'Clearwood',
  email: 'benjamin_clearwood@mail.example',
  address: { city: 'Austin', country: 'US' },
};

const editorOf = (page: Page) => page.getByRole('textbox', { name: 'GraphQL query editor' });
/**
 * An outer section contains the headings of the sections inside it, so where they nest, the last
 * match is the innermost one.
 */
const groupOf = (page: Page, name: string) =>
  page
    .locator('section')
    .filter({ has: page.getByRole('heading', { name }) })
    .last();

it('runs an example, opens an entity of its answer, and has the run and a saved query after a restart', async () => {
  program = await Program.start();
  const { page } = program;
  await startProfile(program);
  await importRecords(page, 'crm.csv', [
    { id: 'a', ...BENJAMIN },
    { id: 'b', ...BENJAMIN },
  ]);

  await page.keyboard.press('8');
  await page.getByRole('button', { name: 'Search people' }).click();
  await page.getByRole('button', { name: 'Run', exact: true }).click();
  await page.getByText('200OK').waitFor();
  await page.getByRole('button', { name: 'Save' }).click();
  await groupOf(page, 'Saved').getByRole('button', { name: 'Query 1' }).waitFor();
  const link = page.getByRole('link', { name: /^"/ });
  // The link shows the id as a JSON string, quotes included; parsing it gives the bare id that the
  // address has to contain.
  const id = JSON.parse((await link.textContent())!);
  await link.press('Enter');
  await page.getByRole('tab', { name: 'Benjamin Clearwood', selected: true }).waitFor();
  expect(page.url()).toContain(id);
  expect(program.pageErrors).toEqual([]);

  // The program quits normally and starts again on the same user data, so what is found afterwards
  // must have been stored there.
  expect(await program.quit()).toBe(0);
  program = await Program.start({ userData: program.userData });
  const again = program.page;
  await again.getByText('http://localhost').waitFor();
  await again.keyboard.press('8');
  await groupOf(again, 'Saved').getByRole('button', { name: 'Query 1' }).waitFor();
  // Run is not pressed again: choosing the entry in the history is enough to get the answer with
  // its link, and the query back in the editor.
  await groupOf(again, 'History').getByRole('button', { name: 'SearchPeople' }).first().click();
  await again.getByRole('link', { name: id }).waitFor();
  expect(await editorOf(again).textContent()).toContain('query SearchPeople');
});

it('keeps a run as it was sent, with the connection that it was sent to', async () => {
  const program = await startProgram();
  const { page } = program;
  await startProfile(program);
  await page.keyboard.press('8');

  // Two gates put the timing in the test's hands. `answered` opens once the engine's response is
  // held in the route, and `released` lets it through to the page. Whatever happens between them
  // happens while the run is still pending.
  const answered = Promise.withResolvers<void>();
  const released = Promise.withResolvers<void>();
  await page.route('**/graphql', async (route) => {
    // Other queries to the same address pass, so that the rest of the app goes on working while
    // this one is held.
    if (!route.request().postData()?.includes('EntityById')) return route.continue();
    const response = await route.fetch();
    answered.resolve();
    await released.promise;
    await route.fulfill({ response });
  });
  await page.getByRole('button', { name: 'Run', exact: true }).click();
  await answered.promise;
  await editorOf(page).press('Control+a');
  await page.keyboard.type('{ other }');
  // Makes a second profile active while the answer is held back, and returns the id of the first
  // one for the way back.
  const first = await page.evaluate(async () => {
    const [active] = await window.vandrel!.profiles.list();
    const { profile } = await window.vandrel!.profiles.apply({ name: 'Others', useCaseId: 'person' });
    await window.vandrel!.runtime.activate(profile.id);
    return active!.id;
  });
  await page.getByText('Executing on Customers').waitFor();
  // The answer now arrives under "Others". Neither it nor an entry in the history may appear
  // there, since the run was sent to "Customers".
  released.resolve();
  await page.getByText('No Response Yet').waitFor();
  await page.getByText('No queries run yet.').waitFor();

  await page.evaluate((id) => window.vandrel!.runtime.activate(id), first);
  await groupOf(page, 'History').getByRole('button', { name: 'EntityById' }).first().click();
  await page.getByText('200OK').waitFor();
  // The entry brings back the query as it was sent, not the "{ other }" typed while it was
  // running.
  expect(await editorOf(page).textContent()).toContain('query EntityById');
  // What stood there is one step away.
  await editorOf(page).press('Control+z');
  expect(await editorOf(page).textContent()).toBe('{ other }');
});

it('knows the schema while a query is written', async () => {
  const program = await startProgram();
  const { page } = program;
  await startProfile(program);
  await page.keyboard.press('8');
  await page.getByRole('button', { name: 'Record insights' }).click();
  const editor = editorOf(page);
  await editor.press('Control+a');
  // The text breaks off inside a string, where field paths have to be suggested: "cit" leads to
  // `address.city`.
  await page.keyboard.type('{ entity(input: {id: 1}) { entity { recordInsights { frequencyDistribution(field: "cit');
  await page.getByRole('option', { name: 'address.city' }).first().waitFor();
  await page.keyboard.press('Tab');
  await page.keyboard.press('ArrowRight'); // over the closing quote and the bracket
  await page.keyboard.press('ArrowRight');
  await page.keyboard.type(' { ');
  // No letter of a field is typed yet, so completion is asked for by key. Escape then closes the
  // list, lest it interfere with the misspelled word that follows.
  await page.keyboard.press('Control+Space');
  await page.getByRole('option', { name: 'percentage' }).waitFor();
  await page.keyboard.press('Escape');
  await page.keyboard.type('freqency');
  await page.locator('.cm-lintRange-error', { hasText: 'freqency' }).hover();
  await page.getByText('Did you mean "frequency"?').waitFor();

  await page.getByRole('tab', { name: 'Schema' }).click();
  await page.getByRole('button', { name: 'Query', exact: true }).click();
  // The filter ignores case, so "SEARCH" finds `SearchOutput`. It stays in force inside that type,
  // where no field matches, until Escape clears it.
  await page.getByPlaceholder('Filter fields…').fill('SEARCH');
  await page.getByRole('button', { name: 'SearchOutput' }).click();
  await page.getByText('No fields match “SEARCH”.').waitFor();
  await page.getByPlaceholder('Filter fields…').press('Escape');
  await page.getByText('entities: [Entity!]!').waitFor();

  // In a small window the panel lies over the query, until it is done with.
  await page.setViewportSize({ width: 960, height: 600 });
  const examples = page.getByRole('heading', { name: 'Examples' });
  const library = page.getByRole('tab', { name: 'Library' });
  await library.click();
  await examples.waitFor();
  // The panel has two ways to close: a click beside it, and Escape. Before Escape, the click on
  // the heading shows that a click inside leaves it open.
  await page.getByText('No Response Yet').click();
  await examples.waitFor({ state: 'hidden' });
  await library.click();
  await examples.click();
  await page.keyboard.press('Escape');
  await examples.waitFor({ state: 'hidden' });
});

it('loads its editor with the page and not at the start', () => {
  // The first ".." only drops the file name: "a/b/main.js" leads to "a/page".
  const folder = join(mainFile, '..', '..', 'page');
  const named = readFileSync(join(folder, 'index.html'), 'utf8').match(/assets\/[^"]+\.js/g) ?? [];
  // Without a single script the loop below would check nothing and the test would pass for no
  // reason.
  expect(named).not.toEqual([]);
  for (const file of named) expect(readFileSync(join(folder, file), 'utf8')).not.toContain('cm-editor');
});
