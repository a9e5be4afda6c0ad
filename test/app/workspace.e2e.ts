/*
 * Checks the tabs in a running window: they agree with the address, outlast a reload and a
 * restart, come into view when active, and open at their top. Each test starts a program with a
 * profile of its own and keeps it in a shared variable, from which the hook removes it. The tests
 * act by keys, clicks or a new location.hash and then mostly poll, because the page follows a
 * little later.
 */
import type { Page } from 'playwright-core';
import { afterEach, expect, it } from 'vitest';
import { Program } from './program.ts';
import { startProfile } from './steps.ts';

let program: Program | undefined;
afterEach(() => program?.remove());

const tabNames = (page: Page) => page.getByRole('tab').allTextContents();
const address = (page: Page) => page.evaluate(() => location.hash);

it('keeps tabs and address in step, and the tabs over a restart', async () => {
  program = await Program.start();
  let { page } = program;
  await startProfile(program);

  await page.keyboard.press('4');
  await page.getByRole('tab', { name: 'Screening' }).waitFor();
  await page.keyboard.press('6');
  await expect.poll(() => tabNames(page)).toEqual(['Screening', 'Datasets']);
  // An id in the address opens a tab of its own, although the path is the one that Screening has
  // without an id.
  await page.evaluate(() => (location.hash = '#/exploration?id=ent_7'));
  await expect.poll(() => tabNames(page)).toEqual(['Screening', 'Datasets', 'ent_7']);

  await page.getByRole('tab', { name: 'Screening' }).click();
  await expect.poll(() => address(page)).toBe('#/exploration');
  await page.getByRole('tab', { name: 'Datasets' }).press('Delete');
  await expect.poll(() => tabNames(page)).toEqual(['Screening', 'ent_7']);
  // The focus was on the tab that is now gone. It has to move to the selected one, and the
  // selector matches only a tab that is both selected and focused.
  await page.locator('[role=tab][aria-selected=true]:focus', { hasText: 'Screening' }).waitFor();
  // The entity's tab takes over, and its id stands in the address.
  await page.getByRole('button', { name: 'Close Screening' }).click();
  await expect.poll(() => address(page)).toBe('#/exploration?id=ent_7');

  // What is no id asks for nothing, also when the page is loaded with it.
  for (const search of ['id=12', 'id=["a"]', 'id=a&id=b', 'recordId=12']) {
    // The hash changes at once, so the poll passes only when the page has put the former address
    // back.
    await page.evaluate((text) => (location.hash = `#/exploration?${text}`), search);
    await expect.poll(() => address(page)).toBe('#/exploration?id=ent_7');
  }
  // Gives undefined while nothing is stored for the profile, which lets the poll go on.
  const storedTabs = () =>
    page.evaluate(async () => {
      const profileId = await window.vandrel!.profiles.activeId();
      return (await window.vandrel!.workspaces.get(profileId!))?.tabs.length;
    });
  // The reload starts from what is stored, so the closing of the other tabs must have arrived
  // there first.
  await expect.poll(storedTabs).toBe(1);
  // Listens before the reload is asked for, so that the event cannot be missed.
  const loaded = page.waitForEvent('load');
  await page.evaluate(() => {
    // replaceState fires no hashchange: the page meets this address only while loading, unlike
    // those in the loop above.
    history.replaceState(null, '', '#/exploration?id=12');
    location.reload();
  });
  await loaded;
  await expect.poll(() => address(page)).toBe('#/exploration?id=ent_7');
  expect(await tabNames(page)).toEqual(['ent_7']);

  await program.quit();
  program = await Program.start({ userData: program.userData });
  // The former page belonged to the process that has quit.
  page = program.page;
  await page.locator('.vr-status-bar').getByText('Customers').waitFor();
  await page.evaluate(() => (location.hash = '#/exploration'));
  await expect.poll(() => tabNames(page)).toEqual(['ent_7']);
  await expect.poll(() => address(page)).toBe('#/exploration?id=ent_7');
  expect(program.pageErrors).toEqual([]);
});

it('shows the active tab whole, however many there are', async () => {
  program = await Program.start();
  const { page } = program;
  await startProfile(program);
  // How many pixels of the active tab stick out of the strip, on the worse side. With a strip from
  // 0 to 800 and a tab from 750 to 870, it is max(0, -750, 70) = 70.
  const hiddenWidth = () =>
    page.evaluate(() => {
      const [strip, tab] = ['[role=tablist]', '[role=tab][aria-selected=true]'].map((selector) =>
        document.querySelector(selector)!.getBoundingClientRect(),
      );
      return Math.max(0, strip!.left - tab!.left, tab!.right - strip!.right);
    });
  for (let n = 1; n <= 9; n++) {
    const id = `${n} of many entities`;
    await page.evaluate((id) => (location.hash = `#/exploration?id=${encodeURIComponent(id)}`), id);
    await page.getByRole('tab', { name: id, selected: true }).waitFor();
    // Less than one and not zero, since edges may lie on fractions of a pixel.
    await expect.poll(hiddenWidth).toBeLessThan(1);
  }
  // Makes sure that the tabs really are too many for the strip; if they all fitted, the checks
  // above would prove little.
  await page.getByRole('button', { name: 'Scroll tabs left' }).waitFor();
  await page.setViewportSize({ width: 960, height: 600 });
  await expect.poll(hiddenWidth).toBeLessThan(1);
});

it('opens each tab at its top, however far the one before was scrolled', async () => {
  program = await Program.start();
  const { page } = program;
  await startProfile(program);
  // So low that the content is longer than the panel; without that, no scroll event would come
  // below.
  await page.setViewportSize({ width: 960, height: 400 });
  const open = async (key: string, name: string) => {
    await page.keyboard.press(key);
    await page.getByRole('heading', { name, level: 1 }).waitFor();
  };
  const panel = page.getByRole('tabpanel');
  const scrolled = () => panel.evaluate((shown) => shown.scrollTop);
  await open('6', 'Imported Datasets');
  await open('5', 'Upload Records'); // in its place
  await panel.evaluate(async (shown) => {
    // The listener has to be there before the scrolling starts, or the wait could miss its only
    // event.
    const heard = new Promise((resolve) => shown.addEventListener('scroll', resolve, { once: true }));
    shown.scrollTo({ top: 50 });
    await heard; // with the next frame
  });
  await open('6', 'Imported Datasets');
  expect(await scrolled()).toBe(0);
});
