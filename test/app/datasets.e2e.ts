import type { Page } from 'playwright-core';
import { afterEach, expect, it } from 'vitest';
import { entityByRecordId } from '../../src/main/vandrel/reconcile.ts';
import { toRecordInput } from '../../src/shared/vandrel-adapters.ts';
import { importRecords } from './import-records.ts';
import { Program } from './program.ts';

let program: Program | undefined;
afterEach(() => program?.remove());

/** Records whose ids begin with the same letter tell of one person. */
const person = (id: string) =>
  toRecordInput(
    { id, firstName: 'Anna', lastName: `Berg${id[0]!.repeat(4)}`, email: `${id[0]}@example.org`, city: 'Ulm' },
    'person',
  );

async function startWithProfile(): Promise<Page> {
  program = await Program.start();
  const { page } = program;
  await page.evaluate(async () => {
    const { profile } = await window.vandrel!.profiles.apply({ name: 'Customers', useCaseId: 'person' });
    await window.vandrel!.runtime.activate(profile.id);
  });
  await page.locator('.vr-status-bar').getByText('Customers').waitFor();
  return page;
}

/** From now on the engine refuses to remove the record, since the page asks for more than it can say. */
const refuseRemovalOf = (page: Page, recordId: string) =>
  page.evaluate((refused) => {
    const { send } = WebSocket.prototype;
    WebSocket.prototype.send = function (data) {
      const isRefused = String(data).includes(`"recordIDs":["${refused}"]`);
      send.call(this, isRefused ? String(data).replace('{ triggered }', '{ unheardOf }') : data);
    };
    Object.assign(window, { acceptRemovals: () => Object.assign(WebSocket.prototype, { send }) });
  }, recordId);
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
  const records = page.getByRole('tabpanel').getByRole('row');
  // Sorted by its id, "b1" comes last; "b2" of the other dataset belongs to the same entity.
  await expect.poll(() => records.nth(3).innerText()).toMatch(/^\S+\s+2\s+b1\s/);

  await refuseRemovalOf(page, 'a2');
  await page.getByRole('button', { name: 'Dataset actions' }).click();
  await page.getByRole('menuitem', { name: 'Delete Dataset' }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByRole('button', { name: 'Delete Dataset' }).click();
  await dialog.getByText(/^Disassemble failed at record 2\/3 after 3 attempts: .*unheardOf/).waitFor();
  await acceptRemovals(page);
  await dialog.getByRole('button', { name: 'Retry From Record 2' }).click();

  // Its tab closes, and the list behind it has heard of it.
  await page.getByText('1 dataset · 2 records').waitFor();
  expect(await page.getByRole('tab').allTextContents()).toEqual(['Datasets']);
  const { endpointUrl } = (await page.evaluate(() => window.vandrel!.runtime.status())) as { endpointUrl: string };
  const held = await Promise.all(['a1', 'a2', 'b1', 'b2'].map((id) => entityByRecordId(endpointUrl, id)));
  expect(held).toEqual([null, null, null, expect.objectContaining({ recordIds: ['b2'] })]);
  expect(program!.pageErrors).toEqual([expect.stringContaining('[batches] could not delete the dataset')]);
});
