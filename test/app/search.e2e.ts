/*
 * Searches a profile of invented people by keyboard and mouse and checks the rows, the counts and
 * the tabs that come of it. startWith prepares a program with an active profile and the given
 * records, and the numbers expected afterwards follow from how people() spreads names and cities.
 * The tests keep one page throughout, so conditions, tabs and remembered searches from earlier
 * steps are part of what later steps expect.
 */
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import type { RecordInput } from '../../src/shared/vandrel-adapters.ts';
import { importRecords } from './import-records.ts';
import type { Program } from './program.ts';
import { shareProgram } from './shared-program.ts';

const startProgram = shareProgram();
let program: Program;

/**
 * Creates and activates the profile through the page's own interface instead of the form. The
 * status bar has to name it before the import, because the records go into the active profile.
 */
async function startWith(records: readonly RecordInput[]): Promise<Page> {
  program = await startProgram();
  const { page } = program;
  await page.evaluate(async () => {
    const { profile } = await window.vandrel!.profiles.apply({ name: 'Customers', useCaseId: 'person' });
    await window.vandrel!.runtime.activate(profile.id);
  });
  await page.locator('.vr-status-bar').getByText('Customers').waitFor();
  await importRecords(page, 'customers.csv', records);
  return page;
}

/**
 * Five first names and six last names give 30 different pairs. From 30 on the names repeat, and
 * the birth date keeps the people apart.
 */
const FIRST_NAMES = ['Anna', 'Bela', 'Carla', 'Dora', 'Emil'];
const LAST_NAMES = ['Aumann', 'Brandt', 'Cordes', 'Dietz', 'Evers', 'Fricke'];

/** All of them different people. */
const people = (from: number, to: number, city: (at: number) => string): RecordInput[] =>
  Array.from({ length: to - from }, (_, index) => {
    // The number decides everything. For 12 it gives Carla (12 % 5 = 2), Cordes (12 / 5 rounded
    // down is 2) and 1942-04-13 (1930 + 12, and 12 % 9 = 3). Months run from 01 to 09 and days
    // from 10 to 18, so the dates are valid.
    const at = from + index;
    return {
      id: `r${at}`,
      source: 'crm',
      firstName: FIRST_NAMES[at % FIRST_NAMES.length],
      lastName: LAST_NAMES[Math.floor(at / FIRST_NAMES.length) % LAST_NAMES.length],
      dateOfBirth: `${1930 + at}-0${1 + (at % 9)}-1${at % 9}`,
      address: { city: city(at) },
    };
  });

const tabNames = (page: Page) => page.getByRole('tab').allTextContents();
const box = (page: Page) => page.getByRole('combobox');
/**
 * Tabs in the background may have a footer in the page as well, so just the visible one counts.
 */
const footer = (page: Page) => page.getByText(/^Showing .* match/).filter({ visible: true });

/** From wherever the focus is. */
async function tabTo(page: Page, selector: string): Promise<void> {
  // The focus is checked before the key is pressed, so an element that has it already costs no
  // press. The limit ends the search when the focus goes round in circles.
  for (let presses = 0; presses < 30; presses++) {
    if (await page.evaluate((wanted) => document.activeElement?.matches(wanted), selector)) return;
    await page.keyboard.press('Tab');
  }
  throw new Error(`The Tab key doesn't lead to ${selector}`);
}

it('leads from the first key to an entity without the mouse, and remembers both searches', async () => {
  const page = await startWith(people(0, 30, (at) => (at < 25 ? 'Berlin' : 'Kiel')));
  await page.keyboard.press('3');
  await box(page).waitFor();
  await page.keyboard.type('City = Berlin');
  await page.keyboard.press('Enter');
  // Numbers 0 to 24 live in Berlin. The table loads 20 rows at first, while the footer knows the
  // full count.
  await expect.poll(() => footer(page).textContent()).toMatch(/^Showing 20 of 25 matches/);
  expect(await tabNames(page)).toEqual(['Berlin']);

  await tabTo(page, '.vr-row');
  await page.keyboard.press('Enter');
  await expect.poll(() => tabNames(page)).toHaveLength(2);
  // The next keys scroll the entity.
  await page.locator('[role=tabpanel]:focus', { hasText: 'Entity Detail' }).waitFor();
  await page.getByRole('tab').first().click();
  await box(page).click();
  // This adds a second condition to the city. Anna is every fifth person: 0, 5, 10, 15, 20 and 25,
  // and the last lives in Kiel, which leaves 5.
  await page.keyboard.type('first name=anna');
  await page.keyboard.press('Enter');
  await expect.poll(() => footer(page).textContent()).toMatch(/^Showing 5 of 5 matches/);

  // What is imported meanwhile is there on the way back.
  await page.getByRole('tab').nth(1).click();
  await importRecords(
    page,
    'more.csv',
    people(30, 36, () => 'Berlin'),
  );
  await page.getByRole('tab').first().click();
  // Of the six new people in Berlin, 30 and 35 are called Anna, so 5 become 7.
  await expect.poll(() => footer(page).textContent()).toMatch(/^Showing 7 of 7 matches/);

  await page.getByRole('button', { name: 'Search', exact: true }).first().click();
  const searches = page.getByRole('region', { name: 'Recent Searches' });
  // The start page may have suggested one before there were any.
  await expect
    .poll(() => searches.getByRole('button').filter({ hasNotText: 'Suggested' }).allInnerTexts())
    .toEqual([
      expect.stringMatching(/anna\s+2 attributes\s+7 results/),
      expect.stringMatching(/Berlin\s+1 attribute\s+25 results/),
    ]);
  await searches.getByRole('button', { name: 'Berlin' }).click();
  // The remembered search shows the count it had when it ran, 25. Opened again it is searched anew
  // and finds the six later ones too.
  await expect.poll(() => footer(page).textContent()).toMatch(/^Showing 20 of 31 matches/);
  expect(program.pageErrors).toEqual([]);
});

it('takes free text for an id, and outlives whatever else is typed and an engine that stops', async () => {
  const page = await startWith(people(0, 30, (at) => (at % 2 ? 'Köln' : 'Koeln')));
  await page.evaluate(() => (location.hash = '#/exploration'));
  await box(page).waitFor();
  await page.keyboard.type('r1');
  const row = page.locator('.vr-row');
  // No Enter is pressed: an id is found while it is typed. Ids such as r10 begin the same way, but
  // just the exact one counts.
  await expect.poll(() => row.allInnerTexts()).toEqual([expect.stringContaining('Bela Aumann')]);
  // The page became a tab under the typing hands.
  expect(await tabNames(page)).toEqual(['r1']);
  const entityId = /[0-9a-f-]{36}/.exec(await row.innerText())![0];
  await box(page).fill(entityId);
  await expect.poll(() => tabNames(page)).toEqual([entityId]);
  await expect.poll(() => row.allInnerTexts()).toEqual([expect.stringContaining('Bela Aumann')]);

  // Long text full of markup and quotes. It has to come back in the message as typed, with the
  // entity &quot; not turned into a quote.
  await box(page).fill('"<b>&quot;</b>" '.repeat(200));
  await page.keyboard.press('Enter');
  await page.getByText(/^No entity or record has the ID “"<b>&quot;<\/b>"/).waitFor();
  await box(page).fill('dora');
  await page.keyboard.press('Enter');
  await page.getByText(/ID “dora”\./).waitFor();
  // This build names no AI service: nobody is sent to set up a key for one.
  expect(await page.getByText('Preferences page').count()).toBe(0);
  await page.getByRole('button', { name: 'First Name = dora' }).click();
  // Dora is 3, 8, 13, 18, 23 and 28. The text has turned into a condition, so the box is empty
  // again.
  await expect.poll(() => row.count()).toBe(6);
  expect(await box(page).inputValue()).toBe('');
  await page.getByRole('button', { name: 'Remove First Name' }).click();
  await box(page).fill('City = Köln');
  await page.keyboard.press('Enter');
  await expect.poll(() => row.count()).toBe(20);
  // Those that are spelled as typed come first, also from the next page: what is being read stays in view.
  const last = row.filter({ hasText: (await row.last().innerText()).split('\n')[0]! });
  await last.scrollIntoViewIfNeeded();
  await expect.poll(() => row.count()).toBe(30);
  const table = (await page.locator('.vr-table-box').boundingBox())!;
  expect((await last.boundingBox())!.y).toBeLessThan(table.y + table.height);

  await page.evaluate(() => window.vandrel!.runtime.deactivate());
  await expect.poll(() => row.count()).toBe(0);
  await page.evaluate(async () => {
    const [profile] = await window.vandrel!.profiles.list();
    await window.vandrel!.runtime.activate(profile!.id);
  });
  // Both pages return without a further scroll, and the search is still in its tab.
  await expect.poll(() => row.count()).toBe(30);
  expect(await tabNames(page)).toEqual(['Köln']);
});
