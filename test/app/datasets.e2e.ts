/*
 * Checks the datasets page of the running app: the list and the rows of a dataset, a deletion that
 * fails halfway and is resumed, and the overlap diagram with its table of entities. `person`
 * builds each record from its id alone, so the overlap of the imported files can be worked out
 * from the ids. Each test activates a profile in a program from `shareProgram`, imports its files
 * there and compares what the page shows with that.
 */
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { entityByRecordId } from '../../src/main/vandrel/reconcile.ts';
import { toRecordInput } from '../../src/shared/vandrel-adapters.ts';
import { importRecords } from './import-records.ts';
import type { Program } from './program.ts';
import { shareProgram } from './shared-program.ts';

const startProgram = shareProgram();
let program: Program;

/** Records whose ids begin with the same letter tell of one person. */
const person = (id: string) =>
  toRecordInput(
    { id, firstName: 'Anna', lastName: `Berg${id[0]!.repeat(4)}`, email: `${id[0]}@example.org`, city: 'Ulm' },
    'person',
  );

async function startWithProfile(): Promise<Page> {
  program = await startProgram();
  const { page } = program;
  await page.evaluate(async () => {
    const { profile } = await window.vandrel!.profiles.apply({ name: 'Customers', useCaseId: 'person' });
    await window.vandrel!.runtime.activate(profile.id);
  });
  // The page has taken up the profile once its status bar names it; keys and imports have to wait
  // for that.
  await page.locator('.vr-status-bar').getByText('Customers').waitFor();
  return page;
}

/** From now on the engine refuses to remove the record, since the page asks for more than it can say. */
const refuseRemovalOf = (page: Page, recordId: string) =>
  page.evaluate((refused) => {
    // The change is made on the prototype, so it also reaches sockets that are open already. Only
    // a message that removes just this record is altered: it then asks for a field that the schema
    // lacks, and the engine itself answers with an error.
    const { send } = WebSocket.prototype;
    // This can't be an arrow function, since `this` has to be the socket that sends.
    WebSocket.prototype.send = function (data) {
      const isRefused = String(data).includes(`"recordIDs":["${refused}"]`);
      send.call(this, isRefused ? String(data).replace('{ triggered }', '{ unheardOf }') : data);
    };
    // The original `send` is known only inside this function, so the way back is left on `window`
    // for a later call.
    Object.assign(window, { acceptRemovals: () => Object.assign(WebSocket.prototype, { send }) });
  }, recordId);
/**
 * A string is run as code in the page, which spares declaring the function to TypeScript.
 */
const acceptRemovals = (page: Page) => page.evaluate('acceptRemovals()');

it('shows datasets with their records, and deletes one record by record', async () => {
  const page = await startWithProfile();
  await page.keyboard.press('6');
  await page.getByText('No datasets imported yet').waitFor();
  await importRecords(page, 'web_shop-2026.csv', ['a1', 'a2', 'b1'].map(person));
  await importRecords(page, 'crm.csv', ['b2', 'c1'].map(person));
  await page.getByText('2 datasets · 5 records').waitFor();

  await page.getByRole('row', { name: 'Web Shop 2026' }).click();
  await page.getByRole('heading', { name: 'Rows of Web Shop 2026' }).waitFor();
  // The datasets keep their tab, which was only a preview.
  expect(await page.getByRole('tab').allTextContents()).toEqual(['Datasets', expect.stringContaining('web_shop-2026')]);
  expect(await page.locator('.vr-stat-tile-value').allTextContents()).toEqual(['3', '3', '1', '1', '0']);
  // Row 0 is the header, so the three records are rows 1 to 3.
  const records = page.getByRole('tabpanel').getByRole('row');
  // Sorted by its id, "b1" comes last; "b2" of the other dataset belongs to the same entity.
  await expect.poll(() => records.nth(3).innerText()).toMatch(/^\S+\s+2\s+b1\s/);

  await records.nth(1).click();
  await page.getByRole('tab', { name: 'Anna Bergaaaa', selected: true }).waitFor();
  await page.getByRole('tab', { name: 'web_shop-2026' }).click();

  await refuseRemovalOf(page, 'a2');
  await page.getByRole('button', { name: 'Dataset actions' }).click();
  await page.getByRole('menuitem', { name: 'Delete Dataset' }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByRole('button', { name: 'Delete Dataset' }).click();
  // Records are removed one after the other: a1 is gone, a2 has failed three times, and b1 has not
  // been reached. The retry therefore goes on from record 2, and removals must be accepted again
  // before it.
  await dialog.getByText(/^Disassemble failed at record 2\/3 after 3 attempts: .*unheardOf/).waitFor();
  await acceptRemovals(page);
  await dialog.getByRole('button', { name: 'Retry From Record 2' }).click();

  // Its tab closes, that of its entity too, and the list behind them has heard of it.
  await page.getByText('1 dataset · 2 records').waitFor();
  await expect.poll(() => page.getByRole('tab').allTextContents()).toEqual(['Datasets']);
  // What was looked at is gone: entities of the other dataset are proposed.
  const recent = () =>
    page.evaluate(async () => {
      const { profiles, recentEntity } = window.vandrel!;
      return (await recentEntity.list((await profiles.activeId())!)).map(({ displayLabel }) => displayLabel);
    });
  await expect.poll(recent).toEqual(['Anna Bergbbbb b@example.org', 'Anna Bergcccc c@example.org']);
  const { endpointUrl } = (await page.evaluate(() => window.vandrel!.runtime.status())) as { endpointUrl: string };
  // Asks the engine and not the page: the three deleted records have no entity any more, and b2
  // remains without b1.
  const held = await Promise.all(['a1', 'a2', 'b1', 'b2'].map((id) => entityByRecordId(endpointUrl, id)));
  expect(held).toEqual([null, null, null, expect.objectContaining({ recordIds: ['b2'] })]);
  // The refused removal is the one error expected here; a second one would fail the test.
  expect(program.pageErrors).toEqual([expect.stringContaining('[batches] could not delete the dataset')]);
});

it('lists the entities of a region of the overlap, and follows what happens to the datasets', async () => {
  const page = await startWithProfile();
  const first = await importRecords(page, 'first.csv', ['a1', 'b1', 'c1'].map(person));
  // What another page has read by now isn't all that there is to compare.
  await page.keyboard.press('3');
  await page.getByText('first.csv').waitFor();
  await page.getByRole('link', { name: 'Home' }).click();
  await importRecords(page, 'second.csv', ['a2', 'b2', 'd1'].map(person));
  const third = await importRecords(page, 'third.csv', ['a3', 'e1'].map(person));
  await page.keyboard.press('6');

  // The newest dataset is "A".
  const regions = page.locator('.vr-venn-legend button');
  const counts = () => regions.evaluateAll((buttons) => buttons.map((button) => button.ariaLabel));
  // A is the third file (a, e), B the second (a, b, d) and C the first (a, b, c). Person a is in
  // all three, b in B and C, and e, d and c are in one each. Regions exclude one another, so "A ∩
  // B" is 0 although a is in both.
  await expect
    .poll(counts)
    .toEqual(['A Only: 1', 'B Only: 1', 'C Only: 1', 'A ∩ B: 0', 'A ∩ C: 0', 'B ∩ C: 1', 'A ∩ B ∩ C: 1']);
  const table = page.locator('.vr-table', { hasText: 'click a row to explore its entity' });
  const rows = table.locator('tbody tr');
  // Index 5 is "B ∩ C", which holds b alone. A second click on it lifts the selection, and the
  // table returns to all five entities, a to e.
  await regions.nth(5).click();
  await table.getByText('1 matched entity in this region').waitFor();
  // The `s` flag lets the dot match line breaks, which `innerText` may put within a row.
  await expect.poll(() => rows.allInnerTexts()).toEqual([expect.stringMatching(/Bergbbbb.*2 rec {2}B·1 {2}C·1/s)]);
  await regions.nth(5).click();
  await table.getByText('5 entities in total').waitFor();
  expect(await rows.count()).toBe(5);
  // The datasets keep the letters of the diagram.
  expect(await rows.filter({ hasText: 'Bergbbbb' }).innerText()).toMatch(/B·1 {2}C·1/);

  // The filter ignores case: "BERGD" finds "Bergdddd" and no other name.
  await table.getByPlaceholder('Filter entities…').fill('BERGD');
  await table.getByText('Showing 1 of 1 matched entity · filtered from 5').waitFor();
  await table.getByPlaceholder('Filter entities…').fill('');

  await page.getByRole('button', { name: 'Venn Diagram' }).click();
  await page.getByText('UpSet Plot').click();
  // Unlike the Venn regions, the plot counts whoever is in both datasets, whether or not in C too:
  // person a makes this 1 where the region said 0.
  await page.getByRole('button', { name: 'A ∩ B: 1' }).press('Enter');
  await table.getByText('1 matched entity in this region').waitFor();
  // Back to the Venn diagram, since `counts` reads its legend.
  await page.getByRole('button', { name: 'UpSet Plot' }).click();
  await page.getByText('Venn Diagram').click();

  // Its circle goes to the next dataset.
  await page.evaluate((entry) => window.vandrel!.batches.remove(entry.profileId, entry.id), third);
  // Without the third file, the second becomes A (a, b, d) and the first becomes B (a, b, c): d
  // and c stand alone, a and b are shared.
  await expect.poll(counts).toEqual(['A Only: 1', 'B Only: 1', 'A ∩ B: 2']);
  expect(await page.getByLabel('B', { exact: true }).inputValue()).toBe(first.id);
  expect(program.pageErrors).toEqual([]);
});
