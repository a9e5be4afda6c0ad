/*
 * Drives the gallery in a real browser and checks how menus, cards, dialogs, forms and other
 * controls answer to pointer, keys and time. One server and browser serve all tests, while `page`
 * is set anew before each, so the helpers read it when they are called. A test opens a route
 * first, then acts by role and name, and reads the `output` text, where events pile up in order.
 * Tests of delays stop the clock, after which timers in the page run only through `runFor`.
 * `expect.poll` stands where a result may come a little later, a plain `expect` where it must hold
 * already.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { GalleryServer } from './gallery-server.ts';

let gallery: GalleryServer;
let page: Page;

beforeAll(async () => {
  gallery = await GalleryServer.start();
});
// `gallery` is still undefined when the start failed, and the failure to report is that one.
afterAll(() => gallery?.stop());
beforeEach(async () => {
  // This may be the same page, emptied, or a new one, for instance after a test that stopped the
  // clock. A page kept from an earlier test may be closed.
  page = await gallery.newPage();
});

const open = (path: string) => gallery.open(path);
/**
 * Exact, because names contain each other: "Close" would also match "Close Tab".
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * Matches a part of the name, so "Refresh" finds "Refresh Entity" too.
 */
const row = (name: string) => page.getByRole('menuitem', { name });
/**
 * With nothing focused this is the text of the whole body, so an exact `toBe` also shows that the
 * focus is on one element.
 */
const focused = () => page.evaluate(() => document.activeElement?.textContent);
const stopClock = () => gallery.stopClock();
/**
 * The log is one string joined by ", " since the page was loaded, so each expectation repeats the
 * events before it.
 */
const events = () => page.locator('output').textContent();

describe('menus', () => {
  beforeEach(() => open('/'));

  it('are used by keys alone', async () => {
    await button('Actions').focus();
    await page.keyboard.press('Enter');
    await expect.poll(focused).toContain('Refresh Entity');
    // A letter leads to the row that begins with it.
    await page.keyboard.press('c');
    expect(await focused()).toContain('Compare With');
    await page.keyboard.press('ArrowRight');
    await expect.poll(focused).toContain('Nordhaf');
    // Closes only the submenu and returns to its row, from where the same key must open it once
    // more.
    await page.keyboard.press('ArrowLeft');
    expect(await focused()).toContain('Compare With');
    await page.keyboard.press('ArrowRight');
    await expect.poll(focused).toContain('Nordhaf');
    await page.keyboard.press('ArrowDown');
    await page.keyboard.press('Enter');
    expect(await events()).toBe('compare Valsgård');
    // A choice in the submenu closes the whole menu, and the focus returns to the button that
    // opened it.
    expect(await row('Refresh Entity').count()).toBe(0);
    expect(await focused()).toBe('Actions');
  });

  it('open a submenu for a pointer that rests, and keep it while somebody types in it', async () => {
    await button('Actions').click();
    await row('Save Mapping').hover();
    const field = page.getByLabel('Template Name');
    await field.waitFor();
    // Resting has already opened the submenu, so this click must not toggle it shut. The typing
    // that follows goes to the field without a click on it.
    await row('Save Mapping').click();
    await page.keyboard.type('HR export');
    // Stopped only now, since the submenu above opened in real time.
    await stopClock();
    await row('Compare With').hover();
    // Long enough to open another submenu (110 ms in the next test) and to close this one (310
    // ms), yet the field and its text stay.
    await page.clock.runFor(500);
    expect(await field.inputValue()).toBe('HR export');
    await button('Save').click();
    expect(await events()).toBe('save HR export');
    await expect.poll(() => row('Compare With').count()).toBe(0);
  });

  it('open a submenu after the pointer has rested on its row, and close it after the pointer has left', async () => {
    // Before the menu opens, so that every delay below is counted from a hover in stopped time.
    await stopClock();
    await button('Actions').click();
    await row('Compare With').hover();
    // Twice 90 ms makes 180, more than the 110 that open the submenu below. It stays shut only if
    // leaving the row ends the first wait.
    await page.clock.runFor(90);
    await row('Refresh Entity').hover();
    await page.clock.runFor(90);
    expect(await row('Nordhaf').count()).toBe(0);
    await row('Compare With').hover();
    // The submenu is shut after 90 ms and open after 110, so the delay lies between them.
    await page.clock.runFor(110);
    await row('Nordhaf').waitFor();
    await row('Refresh Entity').hover();
    // Too short to close it. Entering the submenu then has to call off the closing, or it would be
    // gone within the next 400 ms.
    await page.clock.runFor(200);
    await row('Nordhaf').hover();
    await page.clock.runFor(400);
    expect(await row('Nordhaf').count()).toBe(1);
    await row('Refresh Entity').hover();
    // This time nothing calls it off: closing takes more than the 200 ms above and at most 310.
    await page.clock.runFor(310);
    await expect.poll(() => row('Nordhaf').count()).toBe(0);
  });

  it('are modal in a dialog only, and close one level at a time', async () => {
    await button('Actions').click();
    await button('Discard').click(); // lets the press through
    await expect.poll(() => row('Refresh').count()).toBe(0);
    await button('Open Dialog').click();
    await button('Dialog Menu').click();
    await row('Refresh').waitFor();
    // Pressed by coordinates, because a locator's click waits until the button itself can receive
    // it, and the open menu keeps the press from it. The press closes the menu and not the dialog.
    const close = (await button('Close').boundingBox())!;
    await page.mouse.click(close.x + 5, close.y + 5);
    await expect.poll(() => row('Refresh').count()).toBe(0);
    expect(await page.getByRole('dialog').count()).toBe(1);
    await button('Dialog Menu').click();
    await row('Refresh').waitFor();
    // Escape, too, closes just the innermost level: the menu goes and the dialog stays.
    await page.keyboard.press('Escape');
    await expect.poll(() => row('Refresh').count()).toBe(0);
    expect(await page.getByRole('dialog').count()).toBe(1);
  });
});

it('a picker reports every pick and keeps its panel in the window', async () => {
  await open('/');
  const picker = page.getByTitle('Change chart view');
  await picker.click();
  const options = page.getByRole('menuitemradio');
  expect(await options.evaluateAll((all) => all.map((option) => option.ariaChecked))).toEqual([
    'true',
    'false',
    'false',
  ]);
  expect(await options.last().isDisabled()).toBe(true);
  // The panel keeps at least 12 pixels from the left edge of the window.
  expect((await page.getByRole('menu').boundingBox())!.x).toBeGreaterThanOrEqual(12);
  // This option is already checked. Picking it is reported all the same, which is why the log
  // begins with "view detailed".
  await options.first().click();
  await picker.click();
  await options.nth(1).click();
  expect(await events()).toBe('view detailed, view overview');
  expect(await picker.textContent()).toBe('Overview');
  await picker.click();
  await page.keyboard.press('Escape');
  await expect.poll(() => options.count()).toBe(0);
});

it('a hover card waits for the pointer to rest, and an interactive one can be entered', async () => {
  await open('/');
  await stopClock();
  const card = page.getByRole('tooltip');
  await button('Plain card').hover();
  // Just under the delay. The second 240 ms show that leaving the button ended the wait, since 480
  // together would be more than enough.
  await page.clock.runFor(240);
  await button('Actions').hover();
  await page.clock.runFor(240);
  expect(await card.count()).toBe(0);
  await button('Interactive card').hover();
  // Just over the delay, which thus lies between 240 and 260 ms.
  await page.clock.runFor(260);
  await button('Inside').hover();
  // Longer than the 130 ms that close the card below, so it is the pointer inside that keeps it
  // open.
  await page.clock.runFor(200);
  expect(await card.count()).toBe(1);
  await button('Actions').hover();
  await page.clock.runFor(130);
  await expect.poll(() => card.count()).toBe(0);
  // The keyboard's focus opens a card after the same wait, without a pointer.
  await button('Plain card').focus();
  await page.clock.runFor(260);
  await card.waitFor();
});

it('a dialog reports each way of closing it once, and gives the focus back', async () => {
  await open('/');
  const dialog = page.getByRole('dialog', { name: 'Port Already in Use' });
  // Functions, because each may run only once the dialog is open. The last one presses beside the
  // dialog's box.
  const ways = [() => page.keyboard.press('Escape'), () => button('Close').click(), () => page.mouse.click(20, 20)];
  for (const close of ways) {
    await button('Open Dialog').click();
    await dialog.waitFor();
    await close();
    await dialog.waitFor({ state: 'detached' });
    expect(await focused()).toBe('Open Dialog');
  }
  await button('Open Dialog').click();
  // The second click arrives when the dialog is already closing. It must not report again: three
  // ways and this one make four events.
  await button('Close').dblclick();
  await dialog.waitFor({ state: 'detached' });
  expect(await events()).toBe('dialog false, dialog false, dialog false, dialog false');

  await button('Open Dialog').click();
  const box = (await dialog.boundingBox())!;
  await page.mouse.move(box.x + 40, box.y + 70); // selects text, and ends outside
  await page.mouse.down();
  // The same point closed the dialog by a click above. Here the press began inside the box, so
  // letting go outside must not count as one.
  await page.mouse.move(20, 20);
  await page.mouse.up();
  expect(await dialog.count()).toBe(1);
});

describe('a changed page', () => {
  const dialog = () => page.getByRole('dialog', { name: 'Unsaved Changes' });
  // The gallery's routes live in the hash, so this is the route, with the anchor if there is one:
  // "#/form#more".
  const path = () => new URL(page.url()).hash;
  const change = (name: string) => page.getByLabel('Name').fill(name);

  it('asks before it is left, and does what the user says', async () => {
    await open('/form');
    await page.getByRole('link', { name: 'Leave' }).click(); // nothing changed yet
    await expect.poll(path).toBe('#/');
    await open('/form');
    await change('New Name');
    // A link to an anchor of the same page changes the address but doesn't leave the form, so no
    // question comes up.
    await page.getByText('Same Page').click();
    await expect.poll(path).toBe('#/form#more');

    await page.getByRole('link', { name: 'Leave' }).click();
    await dialog().waitFor();
    await page.keyboard.press('Escape');
    await dialog().waitFor({ state: 'detached' });
    // Escape means to stay. The anchor may still follow the route, hence `toContain`.
    expect(path()).toContain('#/form');

    // Enter pressed once too often keeps the changes.
    await page.getByRole('link', { name: 'Leave' }).focus();
    // The first Enter follows the link and brings up the question. The second lands on the button
    // that has the focus there, which saves and then leaves.
    await page.keyboard.press('Enter');
    await dialog().waitFor();
    await page.keyboard.press('Enter');
    await expect.poll(path).toBe('#/');
    expect(await events()).toBe('save New Name');
  });

  it('stays when its save fails, and lets go when told to', async () => {
    await open('/form');
    // The gallery's form refuses to save this name, and takes its time over "slow" in the next
    // test.
    await change('refused');
    await page.getByRole('link', { name: 'Leave' }).click();
    await dialog().getByRole('button', { name: 'Save Profile' }).click();
    // A failed save closes the question but doesn't go on to the link's target. The change is
    // still unsaved, so the next attempt to leave asks again.
    await dialog().waitFor({ state: 'detached' });
    expect(path()).toBe('#/form');
    await page.getByRole('link', { name: 'Leave' }).click();
    await button('Discard').click();
    await expect.poll(path).toBe('#/');
  });

  it('keeps its question on screen while it saves', async () => {
    await open('/form');
    await change('slow');
    await page.getByRole('link', { name: 'Leave' }).click();
    // Stopped before the save starts, so that it can't end before the key presses below are
    // through.
    await stopClock();
    await dialog().getByRole('button', { name: 'Save Profile' }).click();
    // More than once, because Chromium may close a modal dialog on a repeated Escape even though
    // the page refused the first.
    for (let i = 0; i < 3; i++) await page.keyboard.press('Escape');
    // Asks the element itself whether it is open, not just whether something is drawn.
    expect(await dialog().evaluate((box) => (box as HTMLDialogElement).open)).toBe(true);
    await page.clock.runFor(600);
    await expect.poll(path).toBe('#/');
  });

  it('saves at Enter, and is left by its cancel link without a question', async () => {
    await open('/form');
    await change('By Enter');
    await page.keyboard.press('Enter');
    await expect.poll(events).toBe('save By Enter, saved');
    // Changed again after the save, so there is something to lose. The cancel link leaves without
    // asking all the same.
    await change('Again');
    await page.getByRole('link', { name: 'Cancel' }).click();
    await expect.poll(path).toBe('#/');
  });

  it('shows its tab and asks before that tab closes', async () => {
    await open('/tab');
    await change('In a Tab');
    // Hides the form behind another tab. Closing its tab must first bring it back, so that the
    // user sees what the question is about.
    await button('Other Tab').click();
    await button('Close Tab').click();
    await dialog().waitFor();
    expect(await page.getByLabel('Name').isVisible()).toBe(true);
    // Closing the question counts as a no: the tab is kept, and its next closing asks again.
    await button('Close').click();
    await expect.poll(events).toBe('kept');
    await dialog().waitFor({ state: 'detached' });
    await button('Close Tab').click();
    await button('Discard').click();
    await expect.poll(events).toBe('kept, closed');
  });
});

it('the account menu stays open while the user signs in, and leads on', async () => {
  await open('/');
  await button('Not signed in').click();
  const menu = page.getByRole('menu', { name: 'Account' });
  const item = (name: string) => menu.getByRole('menuitem', { name });
  // The gallery declines the first attempt, so that "Try Again" gets tested as well.
  await item('Sign In').click();
  await menu.getByText('Sign-in was declined.').waitFor();
  await item('Try Again').click();
  await menu.getByText('Waiting for your browser').waitFor();
  // The rest of a double click, now on "Cancel".
  await page.mouse.down({ clickCount: 2 });
  await page.mouse.up({ clickCount: 2 });
  // The click came too soon after the button changed, so it must not cancel the sign-in. The
  // deliberate click below does count.
  expect(await menu.getByText('Sign-in was declined.').count()).toBe(0);
  await item('Cancel').click(); // the gallery's browser answers now
  await item('Organizations').waitFor();
  // The badge stops at "9+", while the title gives the exact number, 12.
  expect(await menu.getByTitle('12 pending invitations').innerText()).toContain('9+');
  await item('Sign Out').click();
  await button('Not signed in').waitFor();
  await expect.poll(() => menu.count()).toBe(0);
});

it('the drop zone reads the first file, and says why it can’t read one', async () => {
  await open('/data');
  const drop = (...names: string[]) =>
    page.locator('.vr-drop-zone').evaluate((zone, names) => {
      // Built inside the page, because a `File` can't be handed over from the test. Only the names
      // cross, and they decide how the gallery's reading ends.
      const dataTransfer = new DataTransfer();
      for (const name of names) dataTransfer.items.add(new File(['a,b'], name));
      zone.dispatchEvent(new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true }));
    }, names);
  const error = page.getByRole('alert');
  await drop('no-path.csv');
  expect(await error.textContent()).toContain('Could not read the dropped file.');
  await drop('broken.csv');
  await expect.poll(() => error.textContent()).toBe('"broken.csv" can’t be read.');
  await button('Choose File').click();
  await expect.poll(() => error.textContent()).toContain('appears to be empty');
  // Only the first file is read: the second would bring back the error of "broken.csv". A success
  // also takes the earlier error away.
  await drop('first.csv', 'broken.csv');
  await expect.poll(events).toBe('file 2');
  expect(await error.count()).toBe(0);
});

it('a value is copied by a click, and a search emptied by Escape', async () => {
  await open('/data');
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  // Asked for before the click, because the title may be gone again by the time the click returns.
  const copied = gallery.titled('Copied.');
  await button('5f0d2c1e-7b4a-4c1d-9e35-0a6b1c8d2f47').click();
  await copied;
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe('5f0d2c1e-7b4a-4c1d-9e35-0a6b1c8d2f47');
  await page.getByTitle('Click to copy.').waitFor();

  const filter = page.getByRole('textbox', { name: 'Filter records…' });
  await filter.fill('Kiel');
  await button('Clear the search').click();
  // Typed without a click on the field, so clearing the search must have put the focus back there.
  await page.keyboard.type('Lund');
  expect(await filter.inputValue()).toBe('Lund');
  await page.keyboard.press('Escape');
  expect(await filter.inputValue()).toBe('');
});

it.each(['/', '/data', '/form', '/cards', '/columns', '/mapping', '/tables'])(
  'everything that takes the focus on %s has a name',
  async (path) => {
    await open(path);
    // The accessibility tree comes over Chromium's own protocol, which shows the names as the
    // browser computes them.
    const session = await page.context().newCDPSession(page);
    const { nodes } = await session.send('Accessibility.getFullAXTree');
    // Ignored nodes don't reach assistive technology, and the root is the document itself and not
    // a control. Of the rest, those that can take the focus and have an empty name are left.
    const nameless = nodes.filter(
      (node) =>
        !node.ignored &&
        node.role?.value !== 'RootWebArea' &&
        node.properties?.some(({ name, value }) => name === 'focusable' && value.value) &&
        !node.name?.value,
    );
    // Compares roles and not a count, so that a failure tells what kind of element lacks its name.
    expect(nameless.map((node) => node.role?.value)).toEqual([]);
  },
);
