/*
 * Clicks and hovers in the diagrams of an entity and checks that the records table and the
 * tooltips follow, and that a filter holds when the diagram is changed. `start` gives each test
 * its own program, submits the records as one person and opens their entity by the hash; `choose`
 * then switches the diagram. The map test also runs a small tile server, whose address reaches the
 * program through the environment.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Page } from 'playwright-core';
import { afterEach, expect, it } from 'vitest';
import { startProfile, submitOnePerson } from './entity-records.ts';
import { Program } from './program.ts';

const cleanUps: (() => unknown)[] = [];
afterEach(async () => {
  // `splice(0)` empties the list as it hands over the entries, so a later test doesn't clean up
  // the same things twice.
  for (const cleanUp of cleanUps.splice(0)) await cleanUp();
});

const anna = { firstName: 'Anna', lastName: 'Berg', email: 'anna.berg@example.org' };

async function start(records: Parameters<typeof submitOnePerson>[1], env = {}): Promise<Page> {
  const program = await Program.start({ env });
  // Registered right after the start, so the program is removed even when a later step of the
  // setup fails.
  cleanUps.push(() => program.remove());
  const { page } = program;
  const { endpointUrl } = await startProfile(page, 'Customers');
  const entityId = await submitOnePerson(endpointUrl, records);
  await page.evaluate((id) => (location.hash = `#/exploration?id=${id}`), entityId);
  return page;
}

async function choose(page: Page, diagram: string): Promise<void> {
  await page.locator('.vr-diagram-card > header button').last().click();
  await page.getByRole('menuitemradio', { name: diagram }).click();
}

const recordIds = (page: Page) => page.locator('.vr-record-id .vr-cut').allTextContents();
const drawn = (page: Page) => page.locator('.vr-diagram-card .vr-diagram-footer > p').textContent();

it('filters the records table by what is clicked in a diagram, and lights up the record under the pointer', async () => {
  const page = await start([
    { id: 'r1', source: 'crm', ...anna },
    { id: 'r2', source: 'webshop', ...anna },
    { id: 'r3', source: 'webshop', ...anna },
  ]);
  await choose(page, 'Completeness Matrix');
  const group = page.locator('.vr-diagram svg').getByText('webshop');
  await group.click();
  await expect.poll(() => recordIds(page)).toEqual(['r2', 'r3']);
  await expect.poll(() => drawn(page)).toMatch(/^2 records/);
  // A second click on the same group lifts the filter.
  await group.click();
  await expect.poll(() => recordIds(page)).toEqual(['r1', 'r2', 'r3']);

  await page.locator('.vr-diagram-hit').hover({ position: { x: 5, y: 5 } });
  await page.getByRole('tooltip').getByText('r2').waitFor(); // the larger group stands first
  await expect.poll(() => page.locator('tr[data-mark=hover]').textContent()).toContain('r2');

  await choose(page, 'Chord Diagram');
  await page.locator('.vr-chord').waitFor(); // the rows below move until it is there
  await page.locator('.vr-record-id', { hasText: 'r1' }).hover();
  await expect.poll(() => page.locator('.vr-chord .vr-chord-ring').count()).toBe(1);
  await page.locator('.vr-chord').getByText('webshop').hover();
  const tip = page.getByRole('tooltip').getByText('webshop');
  await tip.waitFor();
  await page.mouse.move(0, 0);
  await tip.waitFor({ state: 'hidden' });

  await choose(page, 'Attribute Flow');
  const shop = page.getByRole('button', { name: 'webshop · 2 records' });
  // The keyboard has to do here what the mouse did in the matrix: Enter on a group filters the
  // table by it.
  await shop.focus();
  await shop.press('Enter');
  await expect.poll(() => recordIds(page)).toEqual(['r2', 'r3']);
  await choose(page, 'Chord Diagram');
  // The filter set in the flow diagram still holds in this one: 2 of the 3 records are left, with
  // a single edge between them.
  await expect.poll(() => drawn(page)).toMatch(/^2 records · 1 match edge · /);
});

it('shows two records at one address as one pin, which fans out', async () => {
  const asked: string[] = [];
  const tiles = createServer(({ url }, response) => {
    // Recorded to show later that the map has asked for tiles and not only for the style.
    asked.push(url!);
    // The system picks the port when the server starts to listen, so it can be read only once a
    // request comes in.
    const { port } = tiles.address() as AddressInfo;
    const style = {
      version: 8,
      sources: { land: { type: 'vector', tiles: [`http://127.0.0.1:${port}/land/{z}/{x}/{y}.pbf`] } },
      layers: [{ id: 'water', type: 'fill', source: 'land', 'source-layer': 'water' }],
    };
    if (url === '/styles/positron') response.end(JSON.stringify(style));
    else response.end();
  });
  await new Promise<void>((listening) => tiles.listen(0, '127.0.0.1', listening));
  cleanUps.push(() => tiles.close());
  // Equal coordinates put both records on one pin. The city looks like markup, and the popup has
  // to show it as plain text, with its words capitalized.
  const address = { street: 'Hafenkoppel', houseNumber: '3', city: '<img src=x>', lat: '54.79', lng: '9.43' };
  const page = await start(
    ['crm', 'webshop'].map((source, at) => ({ id: `r${at + 1}`, source, ...anna, address })),
    { VANDREL_TILE_SERVICE_URL: `http://127.0.0.1:${(tiles.address() as AddressInfo).port}/` },
  );
  await choose(page, 'Geographic Map');
  const map = page.locator('.vr-map-canvas canvas');
  const popup = page.locator('.maplibregl-popup');
  const { width, height } = (await map.boundingBox())!;
  // Positions are counted in pixels to the right of the map's centre, where the shared pin lies.
  const at = (dx: number) => ({ position: { x: width / 2 + dx, y: height / 2 } });
  await expect
    .poll(async () => {
      // Each attempt starts 40 pixels away and moves onto the pin, as a pointer that rests there
      // would cause no new movement once the map is drawn.
      await map.hover(at(40));
      await map.hover(at(0));
      return popup.count();
    })
    .toBe(1);
  expect(await popup.textContent()).toMatch(/^2 records here/);
  await expect.poll(() => asked).toEqual(expect.arrayContaining([expect.stringMatching(/^\/land\/\d+/)]));

  await map.click(at(0));
  // The first record lies east of the pin.
  await expect
    .poll(async () => {
      // The same movement as before, now onto the record that the click has moved out, 29 pixels
      // from the centre.
      await map.hover(at(80));
      await map.hover(at(29));
      return (await popup.allTextContents()).join();
    })
    .toContain('Hafenkoppel 3, <Img Src=X>');
  // A pin of one record filters the table to that record.
  await map.click(at(29));
  await expect.poll(() => recordIds(page)).toEqual(['r1']);
});
