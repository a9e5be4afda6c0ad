/*
 * Checks the kit's tables in the gallery: tables that hold their rows, one of a remote list, one
 * of two blocks, and long ones that keep only some of their rows in the document. The server is
 * shared, and `page` is set before each test, so locators are built by functions that read it
 * late. What a table reports is read from the `output` log, what it draws from its rows, and what
 * it exports from the downloaded file. Rows are counted as drawn, which is often fewer than the
 * table has, so footers and `aria-rowcount` give the totals.
 */
import { readFile } from 'node:fs/promises';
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
});

const events = () => page.locator('output').textContent();
/**
 * Finds a table by any text in it, so the title must not occur in another table on the page.
 */
const table = (title: string) => page.locator('.vr-table').filter({ hasText: title });

describe('a table that holds its rows', () => {
  const own = () => table('Matched Entities');
  // Names of the drawn rows only, in the order shown.
  const names = () => own().locator('.vr-row b').allTextContents();
  const footer = () => own().locator('footer p').textContent();
  const search = () => own().getByPlaceholder('Filter entities…');
  // Also fits "1 more row", should just one be left.
  const moreRows = () => own().getByRole('button', { name: /more rows?/ });
  const head = (name: string) => own().getByRole('columnheader', { name });

  beforeEach(() => gallery.open('/tables'));

  it('draws its rows page by page, by clicks and by scrolling, and begins anew with another order', async () => {
    expect(await moreRows().textContent()).toBe('+ 12 more rows · scroll or click to load');
    // Rows come 8 at a time: 8 are drawn of 20, which leaves the 12 on the button, and the click
    // makes 16.
    await moreRows().click();
    expect(await names()).toHaveLength(16);
    await head('City').getByRole('button').click();
    // Another order begins again with the first 8, since the 16 drawn before belonged to the old
    // one.
    expect(await names()).toHaveLength(8);
    // Bringing the button into view is enough to draw the rest, without a click.
    await moreRows().evaluate((row) => row.scrollIntoView({ block: 'center' }));
    await expect.poll(names).toHaveLength(20);
    expect(await footer()).toBe('Showing 20 of 20 · click a row to explore its entity');
  });

  it('draws more by the wheel where nothing can be scrolled, too', async () => {
    // So tall that the whole page fits and no scroll event can come. The wheel alone has to ask
    // for more.
    await page.setViewportSize({ width: 1280, height: 6000 });
    // The wheel acts where the pointer is, so it has to be over the table.
    await own().locator('.vr-row').first().hover();
    expect(await names()).toHaveLength(8);
    await page.mouse.wheel(0, 100);
    await expect.poll(names).toHaveLength(20);
  });

  it('sorts by a click on a head, numbers and dates from the largest', async () => {
    await head('Entity Size').getByRole('button').click();
    expect(await head('Entity Size').getAttribute('aria-sort')).toBe('ascending');
    expect((await names())[0]).toBe(await own().locator('.vr-row').first().locator('b').textContent());
    await head('Last Seen').getByRole('button').click();
    // A date column starts with the latest on its first click.
    expect(await head('Last Seen').getAttribute('aria-sort')).toBe('descending');
    // A head without a button can't be sorted by.
    expect(await head('Risk').getByRole('button').count()).toBe(0);
  });

  it('turns typed text into filters, and shows what they leave', async () => {
    await search().fill('entity size >= 40');
    // A condition takes effect with Enter, not while it is typed, so the first 8 rows are still
    // there.
    expect(await names()).toHaveLength(8);
    await search().press('Enter');
    expect(await names()).toHaveLength(6);
    expect(await search().inputValue()).toBe('');
    // Enter empties the field and turns the text into a chip, with the column's own title and no
    // spaces.
    expect(await own().locator('.vr-chip').textContent()).toBe('Entity Size>=40');
    await own().getByRole('button', { name: 'Weak' }).click();
    // Filters add up: of the 6 rows that the size leaves, 2 are left.
    expect(await names()).toHaveLength(2);
    // Plain words, unlike a condition, filter while they are typed.
    await search().fill('nobody');
    await own().getByText('No row matches this filter.').waitFor();
    // Clears the typed word along with the chips. With "nobody" still in the field there would be
    // no rows.
    await own().getByRole('button', { name: 'Clear All' }).click();
    expect(await names()).toHaveLength(8);
    expect(await events()).toBe('left 20, left 6, left 2, left 0');
  });

  it('is used by keys, and its controls aren’t the row', async () => {
    const row = own().locator('.vr-row').first();
    await row.focus();
    await page.keyboard.press('Enter');
    // Enter on a control inside the row must not open the row as well, or the log would hold a
    // second "open".
    await row.getByRole('button', { name: 'Save' }).press('Enter');
    const name = await row.locator('b').textContent();
    expect(await events()).toBe(`open ${name}, save ${name}`);
    expect(await row.getByRole('button', { name: 'Remove' }).isDisabled()).toBe(true);
    expect(await row.getByTitle('Too large to be removed.').count()).toBe(1);
  });

  it('is one stop of the Tab key, and arrows lead to its rows, drawn or not', async () => {
    // The head counts as row 1, so the first row has index 2 and the last of the 20 has 21.
    const rowOf = () => page.evaluate(() => document.activeElement?.closest('.vr-row')?.ariaRowIndex);
    const press = async (...keys: string[]) => {
      for (const key of keys) await page.keyboard.press(key);
    };
    const isFocused = (control: Locator) => control.evaluate((element) => element === document.activeElement);
    const save = own().getByRole('button', { name: 'Save' });
    const exportCsv = own().getByRole('button', { name: 'Export CSV' });
    await own().locator('.vr-row').first().focus();
    await press('Tab');
    // From the row, Tab goes to the row's own controls. The next one skips all other rows, so that
    // a long table doesn't hold up the keyboard.
    expect(await isFocused(save.first())).toBe(true);
    await press('Tab');
    expect(await isFocused(moreRows())).toBe(true);
    await press('Tab');
    expect(await isFocused(exportCsv)).toBe(true);
    // Passing over the button with Tab doesn't load anything.
    expect(await names()).toHaveLength(8);

    await own().locator('.vr-row').first().focus();
    // From index 2 down to 3 and 4, then back up to 3.
    await press('ArrowDown', 'ArrowDown', 'ArrowUp');
    expect(await rowOf()).toBe('3');
    await press('End');
    // Row 21 wasn't drawn before. End draws the rows up to it and then moves the focus there.
    expect(await rowOf()).toBe('21');
    await press('Home', 'ArrowUp');
    // Up from the first row stays there and doesn't enter the head.
    expect(await rowOf()).toBe('2');
    await press('Tab', 'ArrowDown');
    // From a control, an arrow leads to the same control of the next row, not to the row itself.
    expect(await isFocused(save.nth(1))).toBe(true);
    await press('Tab');
    // End has drawn all the rows, so the button for more is gone and Tab goes straight to the
    // export.
    expect(await isFocused(exportCsv)).toBe(true);
  });

  it('hands over two ticked rows in the order ticked', async () => {
    const rows = own().locator('.vr-row');
    const compare = own().getByRole('button', { name: 'Compare', exact: true });
    const [first, second, third] = await names();
    await compare.click();
    // Ticked in the order second, first. A third tick is refused with a reason, so the click on
    // the third row changes nothing.
    await rows.nth(1).click();
    await rows.nth(0).click();
    expect(await rows.nth(2).getAttribute('title')).toBe('Two rows are ticked. Untick one to pick another.');
    await rows.nth(2).click();
    // Unticks the second row, which leaves the first as the earlier tick. With the third ticked
    // next, the pair is first and third.
    await rows.nth(1).click();
    await own().getByText('Tick a second row.').waitFor();
    await rows.nth(2).click();
    // More than one button may have this name while rows are ticked, and the last one hands the
    // pair over.
    await compare.last().click();
    expect(await events()).toBe(`compare ${first} with ${third}`);
    expect(await rows.getByRole('checkbox').count()).toBe(0);

    await compare.click();
    await rows.nth(7).click();
    // Leaves the table only its first two rows, so the ticked eighth is gone. Its tick goes with
    // it, and the hint asks for two rows again.
    await own().getByRole('button', { name: 'Keep Two' }).click();
    await own().getByText('Tick the two rows to compare.').waitFor();
    await rows.nth(0).getByRole('button', { name: 'Remove' }).waitFor();
    expect(await names()).toEqual([first, second]);
  });

  it('exports all rows that its filters leave, drawn or not', async () => {
    await search().fill('in');
    // Waiting starts before the click, so that a quick download isn't missed.
    const [download] = await Promise.all([
      page.waitForEvent('download'),
      own().getByRole('button', { name: 'Export CSV' }).click(),
    ]);
    expect(download.suggestedFilename()).toBe('entities.csv');
    const lines = (await readFile(await download.path(), 'utf8')).split('\n');
    expect(lines[0]).toBe('Entity,Entity Size,City,Last Seen,Risk');
    // The first line holds the heads, hence one less: 13 lines would be 12 rows. Only 8 are drawn,
    // so the file must come from the filtered rows and not from the screen.
    expect(`Showing 8 of ${lines.length - 1} · click a row to explore its entity`).toBe(await footer());
  });
});

it('a table of a remote list hands on what it is asked for, and loads more rows near its end', async () => {
  await gallery.open('/tables');
  const remote = table('Entities of the Instance');
  const rows = remote.locator('.vr-row');
  expect(await rows.count()).toBe(15);
  // Near the end of its own box the table asks for the next 15 rows, which makes 30.
  await remote.locator('.vr-table-box').evaluate((box) => box.scrollTo(0, box.scrollHeight));
  await expect.poll(() => rows.count()).toBe(30);
  await remote.getByRole('columnheader', { name: 'Last Seen' }).getByRole('button').click();
  await remote.getByRole('columnheader', { name: 'Last Seen' }).getByRole('button').click();
  // Each click on the head is handed on as a request. The first asks for the latest, the second
  // turns the order round.
  await expect.poll(events).toBe('sort seen desc, sort seen asc');
  await remote.getByPlaceholder('Filter entities…').fill('size>40');
  // Typing alone asks for nothing. The filter goes out with Enter.
  expect(await rows.count()).toBe(30);
  await page.keyboard.press('Enter');
  expect(await rows.count()).toBe(5);
});

describe('a table of two blocks', () => {
  const dual = () => table('Of both entities');
  const block = (title: string) => dual().getByRole('table', { name: title });
  // The second column holds the size, and only drawn rows have cells to read.
  const sizes = (title: string) => block(title).locator('td:nth-child(2)').allTextContents();
  const footer = () => dual().locator('footer p').textContent();
  const widthOf = (cell: Locator) => cell.evaluate((element) => element.getBoundingClientRect().width);

  beforeEach(() => gallery.open('/tables'));

  it('filters, sorts and draws each of them by itself', async () => {
    // A real click would first scroll the button into view, and scrolling draws rows by itself.
    // The bare event leaves just the click: 8 and 8 make 16.
    await block('Clara Müllinger').getByRole('button', { name: '+ 12 more rows' }).dispatchEvent('click');
    expect(await footer()).toBe('A: 16 of 20 · B: 5 of 5');
    await dual().getByRole('button', { name: 'Entity Size' }).click();
    // Sorting one shared head orders each block on its own: 45 down to 38 is the first 8 of A, and
    // B begins again at 25. The sizes aren't mixed.
    expect(await sizes('Clara Müllinger')).toEqual(['45', '44', '43', '42', '41', '40', '39', '38']);
    expect(await sizes('Ben Waldner')).toEqual(['25', '24', '23', '22', '21']);
    // A's 20 rows begin at 45 and none of them is under 24, while B keeps 23, 22 and 21.
    await dual().getByPlaceholder('Filter both…').fill('size<24');
    await page.keyboard.press('Enter');
    await block('Clara Müllinger').getByText('No row matches this filter.').waitFor();
    expect(await footer()).toBe('A: 0 of 0 · B: 3 of 3');
    // Only the end is compared, because the steps before have reported too.
    expect(await events()).toMatch(/left 0 and 3$/);
    const [download] = await Promise.all([
      page.waitForEvent('download'),
      dual().getByRole('button', { name: 'Export CSV' }).click(),
    ]);
    const lines = (await readFile(await download.path(), 'utf8')).split('\n');
    // The first column names the block. Head and three B rows, and no line for the empty A.
    expect(lines.map((line) => line.split(',')[0])).toEqual(['Side', 'B', 'B', 'B']);
  });

  it('keeps their columns in line while one is resized', async () => {
    const head = dual().getByRole('columnheader', { name: 'Entity Size' });
    await head.scrollIntoViewIfNeeded();
    // The handle is narrow, so the pointer goes a few pixels into it.
    const { x, y } = (await head.locator('.vr-resize').boundingBox())!;
    await page.mouse.move(x + 3, y + 5);
    await page.mouse.down();
    // 40 pixels to the right in four moves, as a hand would drag. The column follows while the
    // button is still down, and ends at 160.
    await page.mouse.move(x + 43, y + 5, { steps: 4 });
    expect(await widthOf(head)).toBe(160);
    // The blocks are tables of their own, so their cells must follow the shared head.
    for (const title of ['Clara Müllinger', 'Ben Waldner']) {
      expect(await widthOf(block(title).locator('td:nth-child(2)').first())).toBe(160);
    }
    await page.mouse.up();
    expect(await widthOf(head)).toBe(160);
  });
});

describe('a table of 100,000 records', () => {
  const rows = () => page.locator('.vr-row');
  const box = () => page.locator('.vr-table-box');
  const firstId = () => rows().first().locator('td').first().textContent();

  beforeEach(async () => {
    await gallery.open('/records');
    await page.getByRole('button', { name: 'Show 100000' }).click();
    await rows().first().waitFor();
  });

  it('keeps only the rows in view in the document, and the one that has the focus', async () => {
    // The head is counted too: 100,000 rows and 1.
    expect(await page.locator('table').getAttribute('aria-rowcount')).toBe('100001');
    await rows().first().focus();
    await box().evaluate((element) => element.scrollTo(0, element.scrollHeight));
    await page.locator('[aria-rowindex="100001"]').waitFor();
    expect(await rows().count()).toBeLessThan(100);
    // The focused row stays in the document although it is far out of view, as the first one
    // there. If it were removed, the focus would be lost and the Enter below would reach nothing.
    expect(await rows().first().getAttribute('aria-rowindex')).toBe('2');
    await page.keyboard.press('Enter');
    expect(await events()).toBe(`open ${await firstId()}`);
  });

  it('leads by keys to rows that aren’t in the document yet, and keeps them under its head', async () => {
    await rows().first().focus();
    await page.keyboard.press('End');
    const last = page.locator('[aria-rowindex="100001"]');
    // Checked without polling: the last row must be in the document and focused once the key press
    // is through.
    expect(await last.evaluate((row) => row === document.activeElement)).toBe(true);
    for (let row = 0; row < 30; row++) await page.keyboard.press('ArrowUp');
    const focused = page.locator('.vr-row:focus');
    // 30 rows up from 100,001 is 99,971.
    expect(await focused.getAttribute('aria-rowindex')).toBe('99971');
    const bottomOfHead = (await page.locator('thead').boundingBox())!;
    // The head covers the top of the box, so a row that is merely scrolled into the box could lie
    // beneath it. One pixel is allowed for rounding.
    expect((await focused.boundingBox())!.y).toBeGreaterThanOrEqual(bottomOfHead.y + bottomOfHead.height - 1);
  });

  it('shows what a search leaves, wherever it was scrolled to', async () => {
    // Halfway down, the single row that the search leaves would be far above the view if the old
    // position still counted.
    await box().evaluate((element) => element.scrollTo(0, element.scrollHeight / 2));
    await page.getByPlaceholder('Filter records…').fill('C-04934117');
    await expect.poll(() => rows().count()).toBe(1);
    expect(await firstId()).toBe('crm:C-04934117-0');
    await page.keyboard.press('Escape');
    await expect.poll(() => rows().count()).toBeGreaterThan(20);
  });
});

it('a table that was scrolled keeps the focus when it is read again, and begins at its top with another sort', async () => {
  await gallery.open('/records');
  const show = page.getByRole('button', { name: 'Show 1500' });
  await show.click();
  const row = page.locator('[aria-rowindex="5"]');
  await row.focus();
  const id = await row.locator('td').first().textContent();
  // A real click would move the focus to the button. The bare event reads the records again while
  // the row keeps it.
  await show.dispatchEvent('click');
  // Rows are on screen from the first reading, so they can't tell when the second has arrived. The
  // page's second timing entry does.
  await page.waitForFunction(() => performance.getEntriesByName('records arrive').length === 2);
  const box = page.locator('.vr-table-box');
  await box.evaluate((element) => element.scrollTo(0, 20_000));
  await page.locator('[aria-rowindex="590"]').waitFor();
  // The fifth row is long out of view, but it still has the focus after the second reading, and
  // Enter opens it.
  await page.keyboard.press('Enter');
  expect(await events()).toBe(`open ${id}`);

  await page.getByTitle('Sort by Email', { exact: true }).click();
  // A new order puts other rows at this depth, so the table goes back to its top.
  expect(await box.evaluate((element) => element.scrollTop)).toBe(0);
});

it('a long table that scrolls with its page keeps only the rows in view too', async () => {
  await gallery.open('/records');
  await page.getByRole('button', { name: 'Scroll With the Page' }).click();
  await page.getByRole('button', { name: 'Show 1500' }).click();
  await page.locator('[aria-rowindex="2"]').waitFor();
  // In this mode the page's root scrolls and not the table's box, so the rows in view depend on
  // the root's position.
  await page.locator('#root').evaluate((root) => root.scrollTo(0, root.scrollHeight));
  await page.locator('[aria-rowindex="1501"]').waitFor();
  expect(await page.locator('.vr-row').count()).toBeLessThan(150);

  const scrolled = () => page.locator('#root').evaluate((root) => root.scrollTop);
  const before = await scrolled();
  // Sent as a bare event, because a real click would scroll to the button and change the position
  // compared below.
  await page.getByRole('button', { name: 'Count for a Picture' }).dispatchEvent('click');
  expect(await events()).toBe('300 rows in a picture');
  // The picture takes 300 rows, more than are kept otherwise. Afterwards the position is the same
  // and the extra rows are gone.
  expect(await scrolled()).toBe(before);
  expect(await page.locator('.vr-row').count()).toBeLessThan(150);
});
