/*
 * Drives the preferences of the built program by keyboard and pointer, and checks that changes
 * show at once and outlast a restart. Each test opens the page in a new program. Two of them then
 * quit it and start another on the same user data, so a setting has to outlive the process that
 * took it. The variable program follows the latest start, which is the one removed after the test.
 */
import type { Locator } from 'playwright-core';
import { afterEach, expect, it } from 'vitest';
import { Program } from './program.ts';

let program: Program | undefined;
afterEach(async () => {
  await program?.remove();
  // If the next test fails before its program has started, nothing is left here to be removed a
  // second time.
  program = undefined;
});

async function openPreferences(): Promise<Program> {
  program = await Program.start();
  await program.page.getByRole('link', { name: 'Preferences' }).click();
  return program;
}

async function restart(running: Program): Promise<Program> {
  // quit waits for the exit, so the two programs don't use the folder at the same time. A crash on
  // the way out would give another code than 0, or null for a signal.
  expect(await running.quit()).toBe(0);
  program = await Program.start({ userData: running.userData });
  return program;
}

/** Whether any of it lies inside the window; Playwright calls everything visible that has a size. */
const isInWindow = (part: Locator) =>
  part.evaluate((element) => {
    // Touching the edge doesn't count: a sidebar that reaches from -200 to 0 has right = 0 and is
    // outside, while one from -199 to 1 still shows a pixel and is inside.
    const { left, right, top, bottom } = element.getBoundingClientRect();
    return right > 0 && bottom > 0 && left < innerWidth && top < innerHeight;
  });

it('changes theme, language and frame at once, by keyboard alone, and starts with them again', async () => {
  const first = await openPreferences();
  const { page } = first;
  await page.getByText('AI tools are not available in this build.').waitFor();
  expect(await page.getByLabel('API Key').isDisabled()).toBe(true);
  await page.getByRole('radio', { name: /^Light/ }).focus();
  // In a radio group an arrow key moves the focus and picks what it reaches, here the dark theme.
  await page.keyboard.press('ArrowRight');
  await page.locator('html.dark').waitFor();
  // A tile takes no digits: they go on steering the sidebar.
  await page.keyboard.press('2');
  // The tiles leave the document when the digit has opened another page.
  await page.getByRole('radio').first().waitFor({ state: 'detached' });
  await page.getByRole('link', { name: 'Preferences' }).click();

  const language = page.getByRole('combobox', { name: 'Language' });
  await language.waitFor();
  // The keys have left the sidebar with the click.
  await page.keyboard.press('End');
  await expect.poll(() => page.locator('main').evaluate(({ scrollTop }) => scrollTop)).toBeGreaterThan(0);
  await language.focus();
  await page.keyboard.press('Enter');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await page.getByRole('heading', { name: 'Erscheinungsbild' }).waitFor();

  // From here on the page is German, so controls are looked up by their German names.
  const autoHide = page.getByRole('switch', { name: 'Oberfläche automatisch ausblenden' });
  await autoHide.focus();
  await page.keyboard.press('Space');
  await expect.poll(() => isInWindow(page.getByRole('link', { name: 'Profile', exact: true }))).toBe(false);
  // The page begins anew in the other frame; who works by keyboard stays where they were.
  expect(await autoHide.evaluate((button) => button === document.activeElement)).toBe(true);

  const second = await restart(first);
  await second.page.locator('html.dark[lang=de]').waitFor();
  // On a busy machine the page may begin before it has heard of its frame.
  await expect.poll(() => isInWindow(second.page.getByRole('link', { name: 'Profile', exact: true }))).toBe(false);
  // Its empty sheet is dark and German before the page's own code has run.
  const sheet = await second.page.evaluate(async () => (await fetch('/')).text());
  // This is the text as served, so nothing that a script has since set on the document can show in
  // it.
  expect(sheet).toContain('<html lang="de">');
  expect(sheet).toContain('<meta name="color-scheme" content="dark" />');
  expect(second.pageErrors).toEqual([]);
});

it('brings the hidden sidebar and status bar back for pointer and keyboard', async () => {
  const { page } = await openPreferences();
  await page.getByRole('switch', { name: 'Auto-Hide UI' }).click();
  const sidebar = page.getByRole('link', { name: 'Profiles' });
  const statusBar = page.getByText('No profile active');
  const inWindow = async () => [await isInWindow(sidebar), await isInWindow(statusBar)];
  const { width, height } = await page.evaluate(() => ({ width: innerWidth, height: innerHeight }));
  await expect.poll(inWindow).toEqual([false, false]);

  // Three pixels from the left edge but halfway down, so the status bar has no reason to come. The
  // next move does the same at the bottom edge, away from the sidebar.
  await page.mouse.move(3, height / 2);
  await expect.poll(inWindow).toEqual([true, false]);
  await page.mouse.move(width / 2, height - 3);
  await expect.poll(inWindow).toEqual([false, true]);
  await page.mouse.move(width / 2, height / 2);
  await expect.poll(inWindow).toEqual([false, false]);

  // The pointer still rests in the middle, so it is the focus alone that brings the sidebar back.
  await sidebar.focus();
  await expect.poll(inWindow).toEqual([true, false]);
  await page.keyboard.press('Enter');
  await page.getByRole('switch', { name: 'Auto-Hide UI' }).waitFor({ state: 'detached' });
});

it('keeps the opt-out and the screening history’s length', async () => {
  const first = await openPreferences();
  // The locator asks for a switch that is on. Once the click has turned it off nothing matches any
  // more, which is what the wait for detached sees.
  const analytics = first.page.getByRole('switch', { name: 'Share Anonymous Usage Data', checked: true });
  await analytics.click();
  await analytics.waitFor({ state: 'detached' });
  // Set through the bridge and not in the list, so the list has to show a value it was not given
  // by hand.
  await first.page.evaluate(() => window.vandrel!.screeningLists.setRetention(14));

  const { page } = await restart(first);
  await page.getByRole('link', { name: 'Preferences' }).click();
  await page.getByRole('switch', { name: 'Share Anonymous Usage Data', checked: false }).waitFor();
  const history = page.getByRole('combobox', { name: 'Screening History' });
  expect(await history.inputValue()).toBe('14');
  expect(await history.locator('option').allTextContents()).toEqual([
    'No History',
    '7 days',
    '14 days',
    '30 days',
    '90 days',
    '365 days',
  ]);
});
