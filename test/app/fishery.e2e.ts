/*
 * Plays the hidden game behind the logo with the keyboard, up to the entity that it opens. An
 * imported record gives the game something to catch, and a controlled clock lets the test advance
 * time in small steps. The player reads the phase from an attribute and the positions from the
 * canvas pixels, then decides whether to hold Space.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { toRecordInput } from '../../src/shared/vandrel-adapters.ts';
import { importRecords } from './import-records.ts';
import { Program } from './program.ts';
import { startProfile } from './steps.ts';

let program: Program;
beforeAll(async () => {
  program = await Program.start();
});
afterAll(() => program?.remove());

it('leads from the logo to an entity of the data, which the keyboard catches and opens', async () => {
  const { page } = program;
  await startProfile(program);
  const record = { id: 'p1', source: 'crm', firstName: 'Henrike', lastName: 'Valsgård' };
  await importRecords(page, 'people.csv', [toRecordInput(record, 'person')]);

  const logo = page.getByRole('button', { name: 'Vandrel Amblet' });
  // Time passes only when the test says so: a player who is slower than the entity never catches it.
  await page.clock.install();
  // An hour ahead, since the clock can only be paused at a time that it hasn't passed yet.
  await page.clock.pauseAt((await page.evaluate(() => Date.now())) + 3_600_000);
  await logo.press('Enter');
  await page.clock.runFor(1000);
  await page.locator('.vr-status-overlay').waitFor();
  await page.clock.fastForward(15_000); // somebody types for so long
  const bar = (await page.locator('[data-rabbit-trail]').boundingBox())!;
  await page.mouse.move(bar.x + 50, bar.y + 16);
  await page.mouse.move(bar.x + 151, bar.y + 16);

  await catchByKeyboard(page);
  await page.clock.resume();
  await page.keyboard.press('Enter');
  await page.getByRole('tab', { name: 'Henrike Valsgård' }).waitFor();
  expect(await page.locator('[data-fishery-phase]').count()).toBe(0);

  await logo.press('Enter');
  await page.clock.fastForward(1000);
  expect(await page.locator('.vr-status-overlay').count()).toBe(0);
  expect(program.pageErrors).toEqual([]);
});

/** Casts until something is caught. */
async function catchByKeyboard(page: Page): Promise<void> {
  const game = page.locator('[data-fishery-phase]');
  await game.waitFor();
  // The game has read the same by then, or something invented would bite.
  await page.evaluate(async () => {
    const { batches, profiles } = window.vandrel!;
    await batches.loadOverlapIndex((await profiles.activeId())!);
  });
  // Each round lets 32 ms of page time pass. There is no limit to the rounds: if nothing is ever
  // caught, the test's own timeout ends this.
  for (let before = { bar: 0, entity: 0 }; ; await page.clock.runFor(32)) {
    const phase = await game.getAttribute('data-fishery-phase');
    if (phase === 'caught') return page.keyboard.up('Space');
    if (phase === 'reeling') {
      const now = await middles(page);
      const speed = now.bar - before.bar;
      // Rows count downwards, so a smaller number is higher up. The bar's place is projected four
      // rounds ahead, which brakes it in time: from 60 to 58 the speed is -2 and the projection
      // 50, so an entity at 55 lets go of Space although the bar is still below it.
      if (now.entity < now.bar + 4 * speed) await page.keyboard.down('Space');
      else await page.keyboard.up('Space');
      before = now;
    } else if (phase === 'idle' || phase === 'bite') {
      await page.keyboard.press('Space');
    }
  }
}

/** Where the picture shows the bar and the entity on the meter. */
function middles(page: Page): Promise<{ bar: number; entity: number }> {
  return page.locator('[data-fishery-phase] canvas').evaluate((canvas) => {
    const [left, top, width, height] = [101, 19, 17, 130] as const;
    const { data } = (canvas as HTMLCanvasElement).getContext('2d')!.getImageData(left, top, width, height);
    // Each pixel takes four bytes, and a row has 17 pixels: byte 680 is pixel 170, in row 10. A
    // color found in rows 10 to 20 gives 15. If the color is missing, the result is NaN, every
    // comparison with it is false, and Space is released.
    const middleOf = (color: string) => {
      const rows: number[] = [];
      for (let i = 0; i < data.length; i += 4) {
        if (`${data[i]},${data[i + 1]},${data[i + 2]}` === color) rows.push(Math.floor(i / 4 / width));
      }
      return (Math.min(...rows) + Math.max(...rows)) / 2;
    };
    return { bar: middleOf('194,245,160'), entity: middleOf('142,26,23') };
  });
}
