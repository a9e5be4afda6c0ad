/*
 * Submits four pairs of similar records, lets one automatic run reject links with a limit of two
 * cases, and checks the outcome both in the engine and on the page. The steps build on each other:
 * the filters are tried before the run, and the two cases it leaves over serve to show that a
 * double click starts no second run.
 */
import { afterEach, expect, it } from 'vitest';
import { entityByRecordId } from '../../src/main/vandrel/reconcile.ts';
import { startProfile, submitOnePerson } from './entity-records.ts';
import { Program } from './program.ts';

let program: Program | undefined;
afterEach(() => program?.remove());

it('rejects the links of at most so many cases in one run, and leaves the others to people', async () => {
  program = await Program.start();
  const { page } = program;
  const { endpointUrl } = await startProfile(page, 'Customers');
  // Letter and last digit set the pairs apart: for 2, the records a2 and b2 share the name Anna
  // Bergb and a phone number ending in 0142, and differ in email.
  for (const at of [1, 2, 3, 4]) {
    const person = {
      source: 'crm',
      firstName: 'Anna',
      lastName: `Berg${'abcd'[at - 1]}`,
      phone: `+49 431 555014${at}`,
    };
    const pair = ['a', 'b'].map((side) => ({ ...person, id: `${side}${at}`, email: `${side}${at}@example.org` }));
    await submitOnePerson(endpointUrl, pair);
  }
  await page.getByRole('button', { name: /^Review/ }).click(); // it opens once the engine's queue is known
  await page.getByRole('button', { name: 'Review actions' }).click();
  await page.getByText('Resolve Automatically').click();
  const preview = page.getByRole('row', { name: 'Peels off 1 record' });
  await expect.poll(() => preview.count()).toBe(4);
  await page.getByText('Nothing Comes Apart').click();
  // These two-record cases fail a minimum of 3 and pass one of 2, so the filter is seen to work in
  // both directions before the run relies on it.
  await page.getByRole('textbox', { name: 'Min' }).fill('3');
  await page.getByText('No open case matches these filters.').waitFor();
  await page.getByRole('textbox', { name: 'Min' }).fill('2');
  await page.getByRole('radio', { name: 'Reject All Links' }).check();
  await page.getByRole('textbox', { name: 'Max Cases Handled' }).fill('2');
  await page.getByRole('button', { name: 'Run' }).click();
  await page.getByText('0 kept, 2 rejected, 0 mixed').waitFor();
  await page.getByText('Every case the run handled').waitFor();

  // `Promise.all` keeps the order: a1 and a2 are alone now, a3 and a4 are still with their
  // partners. So the run took the first two cases of the queue.
  const groups = await Promise.all([1, 2, 3, 4].map((at) => entityByRecordId(endpointUrl, `a${at}`)));
  expect(groups.map((entity) => entity?.recordIds.length)).toEqual([1, 1, 2, 2]);
  // What was taken apart has other ids since then.
  await page.getByRole('row', { name: 'Anna Berga' }).click();
  await page.getByRole('tabpanel').getByText('1 record across 1 source').waitFor();
  await page.getByRole('tab', { name: 'Review' }).click();
  await page.getByRole('button', { name: 'Back to Filters' }).click();
  // As when that was a double click: another run would decide the other cases, too.
  await page.getByRole('button', { name: 'Run' }).dispatchEvent('click', { detail: 2 });
  await expect.poll(() => preview.count()).toBe(2);
  await page.getByRole('button', { name: 'Back to Queue' }).click();
  await expect.poll(() => preview.count()).toBe(2);
  // The record id a1 is still valid after the split, unlike the id of the entity that held it.
  await page.evaluate(() => (location.hash = '#/exploration?recordId=a1'));
  const note = 'Automatic resolution: every link rejected (Reject All Links).';
  expect(await page.locator('.vr-row', { hasText: note }).textContent()).toMatch(/This computer.*Rejected/);
  expect(program.pageErrors).toEqual([]);
});
