/*
 * Drives the comparison of two entities in the running app: how it is opened, what the tables mark
 * as equal, how filters and rereading act on it, and what appears once a compared entity is gone.
 * Each test takes a program from `shareProgram`, submits people of one name straight to the
 * engine's endpoint and steers the page by the entity ids that come back. Later changes to the
 * records go to the endpoint too, so the page has to learn of them from the engine.
 */
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { httpQueryCore } from '../../src/main/vandrel/http-query.ts';
import { entityByRecordId } from '../../src/main/vandrel/reconcile.ts';
import { DISASSEMBLE_MUTATION_STRING } from '../../src/shared/vandrel-documents.ts';
import { startProfile, submitOnePerson } from './entity-records.ts';
import type { Program } from './program.ts';
import { shareProgram } from './shared-program.ts';

const startProgram = shareProgram();
let program: Program;

const anna = { firstName: 'Anna', lastName: 'Berg', address: { city: 'Kiel' } };
const customer = { ...anna, email: 'anna.berg@example.org', dateOfBirth: '1984-11-07' };
const customerByPhone = { ...customer, phone: '+49 431 5550142' };
/**
 * Shares name and city with the customer but neither email nor date of birth. The two therefore
 * stay separate entities, and yet each is close enough to be offered as related.
 */
const namesake = { ...anna, email: 'a.berg@fjordmail.example', dateOfBirth: '1961-02-03' };

async function startWithNamesakes() {
  program = await startProgram();
  const { page } = program;
  const { endpointUrl } = await startProfile(page, 'Customers');
  const leftId = await submitOnePerson(endpointUrl, [
    { id: 'a1', source: 'crm', ...customer },
    { id: 'a2', source: 'webshop', ...customerByPhone },
  ]);
  const rightId = await submitOnePerson(endpointUrl, [{ id: 'b1', source: 'crm', ...namesake }]);
  return { page, endpointUrl, leftId, rightId };
}

/**
 * Setting the hash navigates inside the loaded page, so open tabs stay as they are.
 */
const show = (page: Page, entityId: string) =>
  page.evaluate((id) => (location.hash = `#/exploration?id=${id}`), entityId);
const openSubmenu = async (page: Page, trigger: string, label: string) => {
  await page.getByRole('button', { name: trigger }).click();
  await page.getByRole('menuitem', { name: label }).click();
};
const comparison = (page: Page) => page.getByRole('heading', { name: /^Comparing Anna Berg.* With Anna Berg/ });
/**
 * First cells of the visible rows of both panes, in the order of the document: ids of the left
 * entity come before those of the right one.
 */
const recordIds = (page: Page) =>
  page.locator('.vr-dual-pane tbody tr > :first-child').filter({ visible: true }).allTextContents();
const footer = (page: Page) => page.getByText(/ records in A/).textContent();

it('puts an entity beside a related one, filters the records of both, and keeps them while they are read again', async () => {
  const { page, endpointUrl, leftId, rightId } = await startWithNamesakes();
  await show(page, leftId);
  await openSubmenu(page, 'Entity actions', 'Compare With');
  const idBox = page.getByRole('textbox', { name: 'Entity ID' });
  // The spaces around the id must be ignored, or the box would not recognize the entity that is
  // open already.
  await idBox.fill(` ${leftId} `);
  await idBox.press('Enter');
  await page.getByText('That is this entity. Pick a different one.').waitFor();
  await idBox.fill('nobody');
  await idBox.press('Enter');
  await page.getByText('No entity found for nobody.').waitFor();
  await idBox.press('Escape');
  // Escape has to give the focus back to the menu item that opened the box; the selector waits for
  // just that, and ArrowRight then opens the submenu again.
  await page.locator('[role=menuitem]:focus', { hasText: 'Compare With' }).press('ArrowRight');
  await page.getByRole('group', { name: 'Related Entities' }).getByRole('menuitem', { name: rightId }).click();
  await comparison(page).waitFor();

  const goldenLine = (label: string) => page.locator('.vr-comparison-table tr', { hasText: label });
  await expect.poll(() => goldenLine('Last Name').locator('mark').allTextContents()).toEqual(['Berg', 'Berg']);
  // Marks stand for equal values: "Berg" is marked on both sides, while 1984-11-07 and 1961-02-03
  // get none. Of the sources only "crm" is marked, as the right entity has no "webshop".
  expect(await goldenLine('Date of Birth').locator('mark').count()).toBe(0);
  // The golden value has lost the spaces of "+49 431 5550142", and the namesake, who has no phone,
  // shows null.
  expect(await goldenLine('Phone').locator('td').allTextContents()).toEqual(['Phone', '+494315550142', 'null']);
  expect(await goldenLine('Sources').locator('mark').allTextContents()).toEqual(['crm', 'crm']);

  expect(await recordIds(page)).toEqual(['a1', 'a2', 'b1']);
  const filter = (detail: object) =>
    page.evaluate((detail) => document.dispatchEvent(new CustomEvent('linkedrecords:add-filter', { detail })), {
      field: 'source',
      values: 'webshop',
      ...detail,
    } as never);
  // Neither event may narrow the comparison. Were "webshop" applied to the left entity alone, the
  // diagram below would count 1+1 records, and applied to both 1+0, instead of 2+1.
  await filter({});
  await filter({ entityId: leftId });
  await page.getByRole('button', { name: 'Golden Records' }).click();
  await page.getByRole('menuitemradio', { name: 'Attribute Overlap' }).click();
  // The argument becomes part of a regular expression, which is why the callers escape the plus
  // sign.
  const drawn = (records: string) =>
    page
      .getByText(new RegExp(`attributes · ${records} records`))
      .filter({ visible: true })
      .waitFor();
  await drawn('2\\+1');
  await page.getByPlaceholder('Filter records in both blocks…').fill('source=crm');
  await page.keyboard.press('Enter');
  await drawn('1\\+1');
  // The switch is on at first, so the diagram has just followed the filter to 1+1. Turned off, it
  // returns to 2+1 while the table keeps only a1 and b1.
  await page.getByRole('button', { name: 'Apply to Diagrams' }).click();
  await drawn('2\\+1');
  await expect.poll(() => recordIds(page)).toEqual(['a1', 'b1']);
  expect(await footer(page)).toBe('1 records in A · 1 in B · filtered from 3');

  // The waits have to be set up before the click, since a request sent earlier would be missed.
  // There is one for each entity, recognized by its id in the posted body.
  const readAgain = [leftId, rightId].map((id) => page.waitForRequest((request) => !!request.postData()?.includes(id)));
  await page.getByRole('button', { name: 'Comparison actions' }).click();
  await page.getByRole('menuitem', { name: 'Refresh Entities' }).click();
  await Promise.all(readAgain);
  // The filter would go with the view, were that taken away meanwhile.
  await submitOnePerson(endpointUrl, [{ id: 'a3', source: 'crm', ...customer }]);
  // The new a3 comes from "crm" and passes the filter that is still set; a2 stays hidden by it.
  await expect.poll(() => recordIds(page)).toEqual(['a1', 'a3', 'b1']);

  await openSubmenu(page, 'Comparison actions', 'Open Entity');
  await page.getByRole('menuitem', { name: rightId }).click();
  await page.getByText('1 record across 1 source').filter({ visible: true }).waitFor();
  expect(page.url()).toContain(`id=${rightId}`);
  expect(program.pageErrors).toEqual([]);
});

it('says so when a compared entity merges away or is deleted', async () => {
  const { page, endpointUrl, leftId, rightId } = await startWithNamesakes();
  const byPhone = { firstName: 'Anna', lastName: 'Berg', phone: '+49 431 5550199' };
  const thirdId = await submitOnePerson(endpointUrl, [{ id: 'c1', source: 'crm', ...byPhone }]);
  const compareWith = async (entityId: string) => {
    await show(page, leftId);
    await openSubmenu(page, 'Entity actions', 'Compare With');
    await page.getByRole('textbox', { name: 'Entity ID' }).fill(entityId);
    await page.getByRole('button', { name: 'Open comparison' }).click();
    await comparison(page).waitFor();
  };
  await compareWith(rightId);
  // b1 is the namesake's only record, so its entity disappears while the comparison with it is
  // open.
  await httpQueryCore(endpointUrl, DISASSEMBLE_MUTATION_STRING, { input: { recordIDs: ['b1'] } });
  await page.getByText(`No entity found for ${rightId}.`).waitFor();

  await compareWith(thirdId);
  // a4 has the customer's email and date of birth together with the phone of c1, which ties a1, a2
  // and c1 into one entity. Which of the two old ids is given up is left open, so the message
  // below may name either.
  await submitOnePerson(endpointUrl, [
    { id: 'a4', source: 'crm', ...customer, ...byPhone },
    { id: 'c1', source: 'crm', ...byPhone },
  ]);
  await page
    .getByText(new RegExp(`^No entity found for (${leftId}|${thirdId})`))
    .filter({ visible: true })
    .waitFor();
  // Both comparisons keep their tabs, although each has lost one of its entities.
  expect(await page.getByRole('tab', { name: /^Anna Berg.* vs/ }).count()).toBe(2);
  await page.getByRole('button', { name: 'Open Anna Berg' }).filter({ visible: true }).waitFor();

  // Its tab closes, and the address no longer leads to it.
  const joined = (await entityByRecordId(endpointUrl, 'a1'))!;
  await show(page, joined.id);
  // The entity must be on display before it is deleted, or there would be no open tab to close.
  await page
    .getByText(/^\d records across/)
    .filter({ visible: true })
    .waitFor();
  await httpQueryCore(endpointUrl, DISASSEMBLE_MUTATION_STRING, { input: { recordIDs: joined.recordIds } });
  await expect.poll(() => page.url()).toMatch(/#\/exploration$/);
});
