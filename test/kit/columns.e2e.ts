/*
 * Checks how table columns are hidden, moved, resized, added and sorted, and how the columns of a
 * file are mapped to fields. Each test starts on the mapping page in a page of its own, and some
 * go on to other gallery pages. Column order is read from the keys on the head cells, never from
 * labels. Layouts are expected to survive a reload and to differ by profile, whereas filters are
 * expected to go.
 */
import type { Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { GalleryServer } from './gallery-server.ts';

let gallery: GalleryServer;
let page: Page;

beforeAll(async () => {
  gallery = await GalleryServer.start();
});
afterAll(() => gallery?.stop());
beforeEach(async () => {
  page = await gallery.newPage();
  await gallery.open('/mapping');
});

const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * Only the first table counts here, whereas head looks through the whole page and so needs a key
 * that occurs once.
 */
const heads = () => page.locator('.vr-table').first().locator('[data-col-key]');
const menu = () => page.getByTitle('Show or hide columns').first();
const shown = () => heads().evaluateAll((cells) => cells.map((cell) => cell.getAttribute('data-col-key')));
const head = (column: string) => page.locator(`[data-col-key="${column}"]`);
const events = () => page.locator('output').textContent();
/**
 * Rounded, since the browser may lay out cells at fractions of a pixel.
 */
const widthOf = async (cell: Locator) => Math.round((await cell.boundingBox())!.width);

async function toggleColumn(name: string) {
  await menu().click();
  await page.getByRole('menuitemcheckbox', { name, exact: true }).click();
  // The menu stays open after a choice, so it is closed here before it can cover the heads.
  await page.keyboard.press('Escape');
}

/** Presses at the left of a label, where neither a picker nor the grip is, and moves in steps as a hand does. */
async function drag(cell: Locator, dx: number, { at = { x: 30, y: 14 }, drop = true } = {}) {
  const { x, y } = (await cell.boundingBox())!;
  await page.mouse.move(x + at.x, y + at.y);
  await page.mouse.down();
  await page.mouse.move(x + at.x + dx, y + at.y, { steps: 8 });
  // With drop set to false the button stays down, and the caller has to release it once it has
  // looked at the drag or cancelled it.
  if (drop) await page.mouse.up();
}

/**
 * The first four of the table's twelve columns, as they stand before anything is arranged.
 */
const FIRST = ['customer', 'firstName', 'lastName', 'email'];

describe('the columns of a table', () => {
  it('stay as they were arranged, for each profile, while filters go', async () => {
    await toggleColumn('firstName');
    // Far enough to the left to pass all columns before it, which makes email the first.
    await drag(head('email'), -400);
    const grip = head('lastName').locator('.vr-resize');
    // The offset is small because the grip is narrow: the default one would miss it.
    await drag(grip, 60, { at: { x: 3, y: 20 } });
    await page.getByPlaceholder('Filter rows…').fill('country=DE');
    await page.keyboard.press('Enter');
    // With firstName hidden, phone moves up into the first four.
    const arranged = ['email', 'customer', 'lastName', 'phone'];
    expect((await shown()).slice(0, 4)).toEqual(arranged);
    expect(await page.locator('.vr-chip').count()).toBe(1);

    await page.reload();
    // Polled, because the stored layout is read asynchronously after the page has loaded.
    await expect.poll(async () => (await shown()).slice(0, 4)).toEqual(arranged);
    // The 172 pixels it starts with and the 60 of the drag.
    expect(await widthOf(head('lastName'))).toBe(232);
    expect(await page.locator('.vr-chip').count()).toBe(0);
    // The other profile must still have the untouched order and width, and coming back must bring
    // the arranged ones.
    await button('Open south').click();
    await expect.poll(async () => (await shown()).slice(0, 4)).toEqual(FIRST);
    expect(await widthOf(head('lastName'))).toBe(172);
    await button('Open north').click();
    await expect.poll(async () => (await shown()).slice(0, 4)).toEqual(arranged);

    await grip.dblclick();
    expect(await widthOf(head('lastName'))).toBe(172);
    await menu().click();
    await button('Reset Order').click();
    expect(await button('Reset Order').isDisabled()).toBe(true);
    await button('Show All').click();
    // Both buttons are needed for this: the first puts email back in its place, the second brings
    // firstName back.
    expect((await shown()).slice(0, 4)).toEqual(FIRST);
  });

  it('are moved by keys, which keep the focus and tell where the column is', async () => {
    const picker = page.getByLabel('Field for column email');
    await picker.focus();
    // Three presses take email from the fourth place to the first. The other two must do nothing,
    // neither wrap round nor lose the focus.
    for (let i = 0; i < 5; i++) await page.keyboard.press('Control+ArrowLeft');
    expect((await shown()).slice(0, 4)).toEqual(['email', 'customer', 'firstName', 'lastName']);
    expect(await picker.evaluate((select) => select === document.activeElement)).toBe(true);
    // Waits for the text to be attached rather than visible, so it may be meant for screen readers
    // alone.
    await page.getByText('email moved to position 1 of 12.').waitFor({ state: 'attached' });
  });

  it('go back to their place on Escape, and scroll the table at its edge', async () => {
    await drag(head('customer'), 400, { drop: false });
    // Makes sure that the drag is under way before Escape, otherwise there would be nothing to
    // cancel.
    await expect.poll(() => head('lastName').getAttribute('data-drop-edge')).toBe('right');
    await page.keyboard.press('Escape');
    // Releasing the button after Escape must not drop the column after all.
    await page.mouse.up();
    expect((await shown()).slice(0, 4)).toEqual(FIRST);

    const box = page.locator('[data-column-scroller]');
    await drag(head('customer'), 1150, { drop: false });
    // The pointer rests at the edge while this polls, so the table has to go on scrolling without
    // further moves.
    await expect.poll(() => box.evaluate((element) => element.scrollLeft)).toBeGreaterThan(600);
    await page.mouse.up();
    expect((await shown()).indexOf('customer')).toBeGreaterThan(6);
  });

  it('are shown as an agent asks', async () => {
    await button('Show two columns').click();
    expect(await shown()).toEqual(['lastName', 'city']);
  });

  it('filter by a bar of their chart, and let go at its second click', async () => {
    const bar = head('country').getByTitle('Filter to DE');
    await bar.click();
    expect(await page.locator('.vr-chip').textContent()).toBe('country=DE');
    expect(await bar.getAttribute('data-pinned')).toBe('true');
    await bar.click();
    expect(await page.locator('.vr-chip').count()).toBe(0);
  });
});

it('fields of golden records are added as columns, and come back to their natural place', async () => {
  await gallery.open('/columns');
  const add = page.getByRole('menuitem', { name: 'Add Field' });
  const addField = async (words: string) => {
    await menu().click();
    await add.click();
    await page.getByPlaceholder('Filter fields…').fill(words);
    await page.keyboard.press('Enter');
    // The focus returns to the menu's row, from where a single Escape closes the menu.
    expect(await add.evaluate((row) => row === document.activeElement)).toBe(true);
    await page.keyboard.press('Escape');
  };
  await addField('birth date');
  await addField('city');
  expect(await shown()).toEqual(['entity', 'score', 'golden.dateOfBirth', 'golden.address.city']);
  // textContent puts the cells together without a gap, so a date directly followed by the city
  // also proves their order.
  expect(await page.locator('.vr-row').first().textContent()).toMatch(/19\d\d-\d\d-\d\dGraz$/);
  await toggleColumn('Date of Birth');
  await drag(head('golden.address.city'), -400);
  await page.reload();
  // The hidden birth date stays hidden after the reload, and the city keeps the place it was
  // dragged to.
  await expect.poll(shown).toEqual(['golden.address.city', 'entity', 'score']);
  await menu().click();
  // A hidden field can be removed as well. Removing forgets both its place and that it was hidden,
  // so the two fields return at the end, in the order of adding.
  await page.getByTitle('Remove Date of Birth').click();
  await page.getByTitle('Remove City').click();
  await page.keyboard.press('Escape');
  await addField('city');
  await addField('birth');
  expect(await shown()).toEqual(['entity', 'score', 'golden.address.city', 'golden.dateOfBirth']);

  await button('Show entities and phones').click();
  // The phone is added although nobody picked it before, and the city, which isn't asked for, is
  // removed and not merely hidden.
  expect(await shown()).toEqual(['entity', 'golden.phone']);
  await menu().click();
  expect(await page.getByTitle('Remove City').count()).toBe(0);
});

it('a short press on a head sorts, a drag only moves', async () => {
  await gallery.open('/records');
  await button('Show 32').click();
  // Five pixels still count as a click and sort. The 20 pixels below are a drag, which doesn't
  // sort even when it is cancelled.
  await drag(head('_source'), 5);
  expect(await head('_source').getAttribute('aria-sort')).toBe('ascending');
  await drag(head('_source'), 20, { drop: false });
  await page.keyboard.press('Escape');
  await page.mouse.up();
  expect(await head('_source').getAttribute('aria-sort')).toBe('ascending');
  await drag(head('_source'), -250);
  expect((await shown()).slice(0, 2)).toEqual(['_source', '_id']);
  expect(await head('_source').getAttribute('aria-sort')).toBe('ascending');
});

describe('the mapping of a file', () => {
  const picker = (column: string) => page.getByLabel(`Field for column ${column}`);
  const templates = () => button('Manage Templates');

  it('is changed by column, by itself and by templates', async () => {
    await picker('customer').selectOption('sourceID');
    await picker('city').selectOption('');
    expect(await events()).toBe('map customer to sourceID, map city to nothing');
    expect(await head('city').getAttribute('data-muted')).toBe('true');

    await templates().click();
    await page.getByRole('menuitem', { name: 'Save Current Mapping' }).click();
    const name = page.getByLabel('Template name, e.g. HR export');
    // The keys typed next go to whatever has the focus, so the input must have it first.
    await page.locator(':focus:is(input)').waitFor();
    await page.keyboard.type('  ');
    // A name of blanks alone can't be saved.
    expect(await button('Save').isDisabled()).toBe(true);
    await name.fill('refused');
    await name.press('Enter');
    // When saving is refused the input stays open with its text, so that the name can be
    // corrected.
    expect(await name.inputValue()).toBe('refused');
    await name.fill(' Loyalty ');
    await name.press('Enter');
    await name.waitFor({ state: 'detached' });

    await button('Auto-Map').click();
    // Auto-Map gives city a field again, so the empty value after applying the template shows that
    // templates also keep what is left unmapped.
    expect(await picker('city').inputValue()).toBe('address.city');
    await templates().click();
    await page.getByRole('menuitem', { name: 'Loyalty' }).click();
    await page.getByRole('menuitem', { name: 'Apply' }).click();
    expect(await picker('city').inputValue()).toBe('');
    await templates().click();
    await page.getByRole('menuitem', { name: 'applied' }).waitFor();
  });

  it('keeps in view what the next step leaves out, with its button, also in a low window', async () => {
    const viewport = { width: 1280, height: 640 };
    // The window's size has to be set from the start, so this test takes a page of its own and
    // must open the gallery itself.
    page = await gallery.newPage({ viewport });
    await gallery.open('/mapping');
    const { y, height } = (await page.getByText('Only 2,000 of 3,000 rows').boundingBox())!;
    expect(y + height).toBeLessThan(viewport.height);
  });

  it('reads typed dates by how they begin, and loads rows near the end of its box', async () => {
    const search = page.getByPlaceholder('Filter rows…');
    await search.fill('dateOfBirth=197');
    await search.press('Enter');
    await search.fill('country=DE');
    await search.press('Enter');
    // Both filters hold together, and "197" matches the start of a date, such as one in 1975.
    expect(await page.locator('.vr-row').first().textContent()).toMatch(/197\d-/);
    await button('Clear All').click();
    const rows = () => page.locator('[data-column-scroller] table').getAttribute('aria-rowcount');
    // In ARIA, -1 says that the total number of rows isn't known.
    expect(await rows()).toBe('-1');
    const more = button('+ 2800 more rows · scroll or click to load');
    expect(await more.count()).toBe(1);
    // Reaching the end loads more rows. The count in the button's name then changes, so the button
    // with the old name disappears.
    await page.locator('[data-column-scroller]').evaluate((box) => box.scrollTo(0, box.scrollHeight));
    await more.waitFor({ state: 'detached' });
    await search.fill('nobody at all');
    await page.getByText('No row matches this filter.').waitFor();
  });
});
