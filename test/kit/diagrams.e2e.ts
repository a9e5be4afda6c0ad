/*
 * Checks the gallery's diagrams as a user works them: hovering, dragging, zooming, reviewing
 * links, comparing records and saving pictures. Before each test the page gets listeners that
 * write the diagrams' events into a list on window, and reading that list also empties it. Records
 * are found on the screen by asking the graph to ring them, which puts events of the test's own
 * into the list. The order of placing, acting and reading therefore matters in each test.
 */
import { readFileSync, statSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { GalleryServer } from './gallery-server.ts';

let gallery: GalleryServer;
let page: Page;

beforeAll(async () => {
  gallery = await GalleryServer.start();
});
afterAll(() => gallery?.stop());
beforeEach(async () => {
  page = await gallery.newPage();
  await gallery.open('/diagrams');
  await page.evaluate(() => {
    const told: string[] = [];
    // The list lives in the page, so a reload or another page would lose it together with its
    // listeners.
    Object.assign(window, { told });
    document.addEventListener('er:hover-record', (event) => told.push(`over ${(event as CustomEvent).detail.rid}`));
    document.addEventListener('linkedrecords:add-filter', (event) => {
      const { field, values } = (event as CustomEvent).detail;
      // A list of values is joined by commas: the records r3 and r4 give "recordID=r3,r4".
      told.push(`${field}=${values}`);
    });
  });
});

/** What the diagram told the records table since the last time. */
const told = () => page.evaluate(() => (window as unknown as { told: string[] }).told.splice(0));
const button = (name: string | RegExp) => page.getByRole('button', { name });

async function open(diagram: string): Promise<void> {
  // The last button of the card's header opens the choice of diagrams.
  await page.locator('.vr-diagram-card > header button').last().click();
  await page.locator('.vr-choice-row').filter({ hasText: diagram }).click();
  await page.locator('.vr-diagram-card [role=img]').waitFor();
}

/** Returns once the ring is drawn where it belongs now. */
const hover = (rid: string | null) =>
  page.evaluate(async (rid) => {
    document.dispatchEvent(new CustomEvent('er:hover-record', { detail: { entityId: 'triangles', rid } }));
    // Gives the page three frames to draw, so that the ring can be measured as soon as this
    // returns.
    for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
  }, rid);

/** Where the graph draws a record: round the one that a table points at it draws a ring. */
async function placeOf(recordId: string): Promise<[x: number, y: number]> {
  await hover(recordId);
  const { x, y, width, height } = (await page.locator('.vr-detailed-graph circle.vr-graph-lines').boundingBox())!;
  await hover(null);
  // Drops the two hover events just sent from here, and with them whatever else was waiting.
  // Anything a test wants to check must be read before it asks for a place.
  await told();
  return [x + width / 2, y + height / 2];
}

it('tells which record the pointer is over and filters to its links, but not at the end of a drag', async () => {
  await open('Detailed Graph');
  // The place is found first and the pointer moved afterwards, so "over r4" comes from the pointer
  // alone.
  await page.mouse.move(...(await placeOf('r4')));
  await page.getByRole('tooltip').getByText('r4', { exact: true }).waitFor();
  await page.mouse.down();
  await page.mouse.up();
  expect(await told()).toEqual(['over r4', 'linked=r4']);

  const [x, y] = await placeOf('r1');
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x + 60, y + 20, { steps: 3 });
  await page.mouse.up();
  // Had the drag's end counted as a click, "linked=r1" would follow.
  expect(await told()).toEqual(['over r1']);
  const [movedX, movedY] = await placeOf('r1');
  // The record follows the pointer by exactly the distance of the drag.
  expect([movedX - x, movedY - y].map(Math.round)).toEqual([60, 20]);

  await page.mouse.move(movedX, movedY);
  await page.mouse.wheel(0, -300);
  await expect.poll(() => button('Reset view').isEnabled()).toBe(true);
  // Zooming keeps the point under the pointer where it is, and the pointer is on r1.
  const [keptX, keptY] = await placeOf('r1');
  // Math.abs is needed because rounding a small negative number gives -0, which toEqual doesn't
  // take for 0.
  expect([keptX - movedX, keptY - movedY].map(Math.round).map(Math.abs)).toEqual([0, 0]);
  await button('Reset view').click();
  // Resetting undoes both the zoom and the drag, so r1 is back at the place found first.
  expect((await placeOf('r1')).map(Math.round)).toEqual([x, y].map(Math.round));
});

it('forgets what the pointer was over when that is taken away', async () => {
  const tip = page.getByRole('tooltip');
  await open('Attribute Flow');
  await button('crm · 3 records').hover();
  await tip.waitFor();
  // Pressed by key, since a click would move the pointer away and end the hover by itself. Here
  // the hovered bar must vanish under a resting pointer.
  await button('24 records').press('Enter');
  await tip.waitFor({ state: 'hidden' });

  await open('Completeness Matrix');
  await page.locator('.vr-diagram-hit').hover({ position: { x: 5, y: 5 } });
  await tip.waitFor();
  await told();
  await button('a review').press('Enter');
  // Each poll empties the list, so this can wait for one message but not gather several.
  await expect.poll(told).toEqual(['over null']);
});

it('puts links under review, shows what comes off, and lets a link be drawn', async () => {
  await button('a review').click();
  const decisions = page.locator('.vr-diagram-card ~ p');
  const parts = page.locator('.vr-graph-parts > path');
  expect(await decisions.textContent()).toBe('r3:2-r4 ?, r3:2-r1 ?');
  await expect.poll(() => parts.count()).toBe(2);
  // Taken before any decision, to show later that r4 stays where it is when a part comes off.
  const [fourth, fifth] = [await placeOf('r4'), await placeOf('r5')];

  // The middle between two records lies on the link that joins them.
  await page.mouse.click((fourth[0] + fifth[0]) / 2, (fourth[1] + fifth[1]) / 2);
  await button('Reject').click();
  expect(await decisions.textContent()).toBe('r3:2-r4 ?, r3:2-r1 ?, r4-r5 false');
  await button('Keep').click();
  // Keeping the first link under review joins what it connects, so one loose part of the two is
  // left, and the graph isn't laid out anew.
  expect([await parts.count(), await placeOf('r4')]).toEqual([1, fourth]);

  await button('Draw a link').click();
  await page.mouse.click(...fourth);
  // A second click on the same record neither links it to itself nor gives up the start: the link
  // drawn next still begins at r4.
  await page.mouse.click(...fourth);
  await page.mouse.click(...(await placeOf('r1')));
  await button('Keep it').click();
  expect(await decisions.textContent()).toBe('r3:2-r4 true, r3:2-r1 ?, r4-r5 false, r4-r1 true');
  // Clicks during a review must not filter the table. Hover events may occur, so only those with a
  // "=" are looked at.
  expect((await told()).filter((event) => event.includes('='))).toEqual([]);
});

it('marks the one link that holds an entity together, and lists it', async () => {
  await open('Detailed Graph');
  await button('Connection Points').click();
  await page.getByText('Critical: Only Link').waitFor();
  expect(await page.locator('.vr-detailed-graph circle').count()).toBe(2);
  const critical = page.locator('.vr-detailed-graph path[stroke="#e5302c"]').last();
  // Each M in a path begins a new line, so a single one means that one link is marked.
  expect((await critical.getAttribute('d'))!.match(/M/g)).toHaveLength(1);
  await page.getByTitle('r3 ↔ r4 · click to filter to these two records').click();
  expect(await told()).toEqual(['recordID=r3,r4']);
});

it('explains how two records connect, in whichever diagram they are chosen', async () => {
  await open('Detailed Graph');
  await button('Match Explainer').click();
  await page.getByText('Select Two Records').waitFor();
  await page.mouse.click(...(await placeOf('r1')));
  await page.mouse.click(...(await placeOf('r6')));
  await page.getByText('Connected through 2 intermediate records · 3 hops · 2 rules involved').waitFor();
  // The way runs r1, r3, r4, r6: two records in between make three hops.
  expect(await page.locator('.vr-trace-card .vr-record-header-id').allTextContents()).toEqual(['r1', 'r3', 'r4', 'r6']);
  await button('Clear A').click();
  await page.getByText('Select Two Records').waitFor();

  await open('Match Matrix');
  const { x, y, width } = (await page.locator('.vr-diagram-hit').boundingBox())!;
  // Row by source: r1 to r3, r4 to r6.
  const cell = (row: number, column: number) =>
    page.mouse.click(x + (width / 6) * (column - 0.5), y + (width / 6) * (row - 0.5));
  // The explainer wasn't switched on again here, so it must have stayed on through the change of
  // diagram.
  await cell(1, 3);
  await page.getByText('Directly linked · 1 hop · 2 rules involved').waitFor();
  await told();
  await button('Match Explainer').click();
  await cell(1, 3);
  await cell(2, 2);
  // With the explainer off, a cell filters to its two records, and one on the diagonal to its
  // single record.
  expect(await told()).toEqual(['recordID=r1,r3', 'recordID=r2']);
});

it('gives a picture of thousands of records', async () => {
  await button('5000 records').click();
  await open('Detailed Graph');
  const [file] = await Promise.all([page.waitForEvent('download'), button('Download chart as PNG').click()]);
  expect(file.suggestedFilename()).toMatch(/^exploration-detailed-.*\.png$/);
  // Empty space compresses to very little, so the size shows that much was really drawn.
  expect(statSync(await file.path()).size).toBeGreaterThan(100_000);
});

it('opens a long attribute flow where all attributes have values, and shows all of them in its picture', async () => {
  await button('1000 records').click();
  await open('Attribute Flow');
  const frame = page.locator('.vr-overlap-frame');
  const scrolled = await frame.evaluate((frame) => ({
    above: frame.scrollTop,
    below: frame.scrollHeight - frame.clientHeight - frame.scrollTop,
    width: frame.scrollWidth,
  }));
  expect(scrolled.above).toBeGreaterThan(1000);
  // The frame opens scrolled to its end, less than a pixel from the bottom.
  expect(scrolled.below).toBeLessThan(1);
  const value = frame.getByRole('button', { name: / records$/ }).first();
  await value.focus();
  await value.press('Home');
  const top = () => frame.evaluate((frame) => frame.scrollTop);
  await expect.poll(top).toBe(0);
  const showsOthers = () =>
    frame.evaluate((frame) => {
      const { bottom } = frame.getBoundingClientRect();
      const bars = [...frame.querySelectorAll('.vr-overlap-node:not(:focus) > rect')];
      // The focused bar is left out, since focusing scrolls it into view anyway. Another bar has
      // to begin above the frame's lower edge.
      return bars.some((bar) => bar.getBoundingClientRect().top < bottom);
    });
  await expect.poll(showsOthers).toBe(true);
  // Sent to the page and not to the first value, because Home may have moved the focus to another
  // one.
  await page.keyboard.press('End');
  await expect.poll(top).toBe(scrolled.above);

  const [file] = await Promise.all([page.waitForEvent('download'), button('Download chart as PNG').click()]);
  const png = readFileSync(await file.path());
  // The number follows 8 bytes of signature, 4 of length and 4 of chunk type. It must cover the
  // full scroll width, not just what the frame shows.
  expect(png.readUInt32BE(16)).toBe(2 * scrolled.width); // where PNG images tell their width
});

it.each(['Rule Stats', 'Completeness Matrix', 'Value Timeline'])(
  'keeps the texts of the %s readable in a narrow window, and all of it in its picture',
  async (diagram) => {
    await page.setViewportSize({ width: 700, height: 600 });
    await open(diagram);
    const width = await page.locator('.vr-diagram-scroll').evaluate((frame) => {
      // Scrolled sideways before the download, so that a picture cut to the visible part would
      // show.
      frame.scrollLeft = 100;
      return { shown: frame.clientWidth, whole: frame.scrollWidth };
    });
    expect(width.shown).toBeLessThan(700);
    // The drawing keeps 900 pixels and scrolls instead of shrinking its texts, and its picture has
    // to be at least 1800 wide.
    expect(width.whole).toBe(900);
    const [file] = await Promise.all([page.waitForEvent('download'), button('Download chart as PNG').click()]);
    const png = readFileSync(await file.path());
    expect(png.readUInt32BE(16)).toBeGreaterThanOrEqual(2 * width.whole);
  },
);
