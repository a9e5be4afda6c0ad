/*
 * Follows one entity through a single long scenario in the exploration view: joined records,
 * filters, tabs, refreshing and a similar entity. Records go to the engine over HTTP, while the
 * checks read what the page shows. The steps build on one another: r1 to r5 pile up in the same
 * entity, and each filter is taken back before the next part counts records again.
 */
import type { Page } from 'playwright-core';
import { afterEach, expect, it } from 'vitest';
import { startProfile, submitOnePerson } from './entity-records.ts';
import { Program } from './program.ts';

let program: Program | undefined;
afterEach(() => program?.remove());

const anna = { firstName: 'Anna', lastName: 'Berg' };
const byMail = { ...anna, email: 'anna.berg@example.org' };
const byPhone = { ...anna, phone: '+49 431 5550142' };

/**
 * Reads the list as it stands without waiting, so a check that follows an action has to poll.
 */
const recordIds = (page: Page) => page.locator('.vr-record-id .vr-cut').allTextContents();
const askFilter = (page: Page, detail: object) =>
  page.evaluate(
    (detail) => document.dispatchEvent(new CustomEvent('linkedrecords:add-filter', { detail })),
    detail as never,
  );

it('shows what resolved, how it hangs together and what resembles it', async () => {
  program = await Program.start();
  const { page, pageErrors } = program;
  const { endpointUrl, profileId } = await startProfile(page, 'Customers');
  // Mail links the first two, the phone number the last two.
  const entityId = await submitOnePerson(endpointUrl, [
    { id: 'r1', source: 'crm', ...byMail },
    { id: 'r2', source: 'webshop', ...byMail, ...byPhone },
    { id: 'r3', source: 'webshop', ...byPhone },
  ]);
  // Opens the entity by one of its records; the address checked below then carries the entity's
  // own id.
  await page.evaluate(() => (location.hash = '#/exploration?recordId=r3'));
  await page.getByRole('heading', { name: /^Anna Berg/ }).waitFor();
  await page.getByText('3 records across 2 sources').waitFor();
  await page.getByText('2 edges', { exact: true }).waitFor(); // however many rules found each
  expect(await recordIds(page)).toEqual(['r1', 'r2', 'r3']);
  expect(page.url()).toContain(`id=${entityId}`);

  // r1 shares its mail with r2 only, and r3 hangs on r2 by phone. Direct neighbors of r1 therefore
  // leave r1 and r2, and r3 drops out.
  await page.getByRole('button', { name: 'Filter to r1 and its direct neighbors' }).click();
  await expect.poll(() => recordIds(page)).toEqual(['r1', 'r2']);
  await page.getByText('Showing 2 of 2 linked records · filtered from 3').waitFor();
  const drawn = page.locator('.vr-diagram-card .vr-diagram-footer > p');
  await expect.poll(() => drawn.textContent()).toMatch(/^2 records/);
  // The diagrams have followed the filter so far and drew 2 records. This click switches that off
  // for the profile, so they draw all 3 again while the list stays filtered.
  await page.getByRole('button', { name: 'Apply to Diagrams' }).click();
  await expect.poll(() => drawn.textContent()).toMatch(/^3 records/);
  await expect
    .poll(() => page.evaluate((key) => window.vandrel!.applyFilterToDiagrams.get(key), profileId))
    .toBe(false);
  await page.getByRole('button', { name: 'Clear linked-records filter' }).click();
  await expect.poll(() => recordIds(page)).toEqual(['r1', 'r2', 'r3']);

  // What a diagram asks for: the second time takes it back, and another entity's filter is none of ours.
  const filter = { entityId, field: 'source', values: ['webshop'], op: '=', toggle: true };
  await askFilter(page, filter);
  await expect.poll(() => recordIds(page)).toEqual(['r2', 'r3']);
  // Were this filter taken as well, the list could not return to all three after the next call,
  // which only takes back the webshop filter.
  await askFilter(page, { ...filter, entityId: 'another', values: ['crm'] });
  await askFilter(page, filter);
  await expect.poll(() => recordIds(page)).toEqual(['r1', 'r2', 'r3']);

  // In a hidden tab the entity is read again when it is shown, in view by itself.
  await page.evaluate(() => (location.hash = '#/exploration?id=nobody'));
  await page.getByText('No entity found for nobody.').waitFor();
  // With a single record this returns as soon as that record has any entity. Whether it has joined
  // the earlier ones is left to the poll on the list.
  await submitOnePerson(endpointUrl, [{ id: 'r4', source: 'crm', ...byMail }]);
  await page.getByRole('tab', { name: 'Anna Berg' }).click();
  await expect.poll(() => recordIds(page)).toEqual(['r1', 'r2', 'r3', 'r4']);
  // Now the tab is in view, so r5 has to appear without a click.
  await submitOnePerson(endpointUrl, [{ id: 'r5', source: 'crm', ...byMail }]);
  await expect.poll(() => recordIds(page)).toEqual(['r1', 'r2', 'r3', 'r4', 'r5']);
  await page.getByRole('button', { name: 'Entity actions' }).click();
  await page.getByRole('menuitem', { name: 'Refresh Entity' }).click();
  await expect
    .poll(() => page.evaluate((key) => window.vandrel!.recentEntity.get(key), profileId))
    .toMatchObject({ entityId, recordCount: 5 });

  // Somebody of the same name, whom nothing else joins to her.
  const namesake = { id: 'n1', source: 'crm', ...anna, email: 'a.berg@fjordmail.example', dateOfBirth: '1961-02-03' };
  const namesakeId = await submitOnePerson(endpointUrl, [namesake]);
  await page.getByText('1 other entity is similar to this one.').waitFor();
  await page.getByRole('row', { name: namesakeId }).click();
  await page.getByText('1 record across 1 source').waitFor();
  expect(page.url()).toContain(`id=${namesakeId}`);
  expect(pageErrors).toEqual([]);
});
