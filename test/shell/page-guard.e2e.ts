/*
 * Opens one shell window for the whole run and tries to leave the page, reach the bridge from a
 * frame, gain permissions, find file paths and use browser keys. The options given to
 * openTestShell put every outside address into `opened` and every bridge channel into `heard`, and
 * the tests compare those arrays with what the page did. Page, arrays and added listeners are
 * shared and never reset, so each test builds on the state that the earlier ones left behind.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { openTestShell, type TestShell } from './test-shell.ts';

const HTML = `<!doctype html><title>Workbench</title>
<a id="outside" href="https://example.org/a?b=c">outside</a>
<a id="new-window" href="https://example.org/new" target="_blank">new window</a>
<a id="own-file" href="/other.html">own</a>
<a id="mail" href="mailto:a@example.org">mail</a>
<input type="file" id="input"><div id="zone" style="height: 200px">here</div>`;

let test: TestShell;
const opened: string[] = [];
const heard: unknown[] = [];
const folder = mkdtempSync(join(tmpdir(), 'given-files-'));
/**
 * The space and the curly quotes make sure that a path with more than plain ASCII comes back
 * unchanged.
 */
const file = join(folder, 'people “1”.csv');

beforeAll(async () => {
  writeFileSync(file, 'a,b\n1,2\n');
  test = await openTestShell({
    html: HTML,
    openExternal: async (address) => void opened.push(address),
    handle: async (channel) => heard.push(channel),
  });
});
afterAll(async () => {
  await test.close();
  rmSync(folder, { recursive: true });
});

/**
 * Asserts that the address is unchanged and that one window is left; only the count is polled, as
 * a surplus window may take a moment to go.
 */
async function expectOwnPage(): Promise<void> {
  expect(test.page.url()).toBe('https://workbench.invalid/');
  // A window that the browser opens all the same is closed at once.
  await expect.poll(() => test.page.context().pages().length).toBe(1);
}

it('opens links of the web outside, and no other page inside', async () => {
  const { page } = test;
  // Only the first two links add to `opened`; the page's own other path and the mail address must
  // lead nowhere.
  for (const id of ['outside', 'new-window', 'own-file', 'mail']) await page.locator(`#${id}`).click();
  // This click and the middle click ask the browser for a new tab, so each must hand over the same
  // address once more.
  await page.locator('#outside').click({ modifiers: ['ControlOrMeta'] });
  await page.locator('#outside').click({ button: 'middle' });
  // Of these three attempts only the first may reach `opened`: a file address and a navigation by
  // script must both come to nothing.
  await page.evaluate(() => {
    window.open('https://example.org/script');
    window.open('file:///etc/passwd');
    location.href = 'https://example.org/location';
  });
  // Addresses arrive from outside the page, so the count is awaited: two plain clicks, two for a
  // new tab and one window.open make five.
  await expect.poll(() => opened.length).toBe(5);
  expect(opened).toEqual([
    'https://example.org/a?b=c',
    'https://example.org/new',
    'https://example.org/a?b=c',
    'https://example.org/a?b=c',
    'https://example.org/script',
  ]);
  await expectOwnPage();
});

it('hears only the own page', async () => {
  const { page } = test;
  // A frame of the page finds the function that the browser puts everywhere; what it posts must stay unheard.
  const found = await page.evaluate(() => {
    const frame = document.createElement('iframe');
    document.body.append(frame);
    const { vandrelPost } = frame.contentWindow as { vandrelPost?: (text: string) => void };
    // Had the frame been heard, 'from a frame' would stand in `heard` before the page's own call.
    vandrelPost?.('.[0,[{"call":1,"channel":"from a frame","args":[]}]]');
    return typeof vandrelPost;
  });
  expect(found).toBe('function');
  await page.evaluate(() => transport.call('from the page', []));
  // Compares the whole array, so it also relies on no earlier test having made a bridge call.
  expect(heard).toEqual(['from the page']);
});

it('refuses permissions without a question', async () => {
  const states = await test.page.evaluate(async () => {
    // Both outcomes resolve: a refusal gives its error code, where 1 means permission denied, and
    // a granted position would give an object and fail the comparison.
    const located = new Promise((resolve) =>
      navigator.geolocation.getCurrentPosition(resolve, (error) => resolve(error.code)),
    );
    return [await located, await Notification.requestPermission()];
  });
  expect(states).toEqual([1, 'denied']);
});

it('knows the path of a dropped file at once, and never opens one that misses its place', async () => {
  const { page } = test;
  await page.evaluate(() => {
    // Each drop on the zone adds two entries, so exactly two at the end show that the second drop
    // did not reach it.
    const drops: string[] = [];
    Object.assign(globalThis, { drops });
    document.querySelector('#zone')!.addEventListener('drop', (event) => {
      drops.push(transport.pathForFile((event as DragEvent).dataTransfer!.files[0]!));
      // A File made by script has no place on the disk, so its path is the empty string.
      drops.push(transport.pathForFile(new File([''], 'made-up.csv')));
    });
  });
  const session = await page.context().newCDPSession(page);
  const data = { items: [], files: [file], dragOperationsMask: 1 };
  const box = (await page.locator('#zone').boundingBox())!;
  // With a zone from y = 120 to 320, the drops land at 130, inside it, and at 370, below it, where
  // a browser would by default open the file itself.
  for (const y of [box.y + 10, box.y + box.height + 50]) {
    for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
      await session.send('Input.dispatchDragEvent', { type, x: box.x + 10, y, data });
    }
  }
  await expect.poll(() => page.evaluate('drops')).toEqual([file, '']);
  await expectOwnPage();
});

it('knows the path of a chosen file', async () => {
  const { page } = test;
  await page.evaluate(() => {
    document.querySelector('#input')!.addEventListener('change', (event) => {
      Object.assign(globalThis, { chosen: transport.pathForFile((event.target as HTMLInputElement).files![0]!) });
    });
  });
  const session = await page.context().newCDPSession(page);
  const { root } = await session.send('DOM.getDocument');
  const { nodeId } = await session.send('DOM.querySelector', { nodeId: root.nodeId, selector: '#input' });
  // Sets the file without a chooser dialog and fires the change event that the listener waits for.
  await session.send('DOM.setFileInputFiles', { files: [file], nodeId });
  await expect.poll(() => page.evaluate('globalThis.chosen')).toBe(file);
});

it('leaves the browser no keys but those for editing', async () => {
  const { page } = test;
  const prevented = await page.evaluate(() => {
    // dispatchEvent returns false once a listener has prevented the default, so true here means
    // that the key was withheld. Without `cancelable` the answer would be false for every key.
    const press = (init: KeyboardEventInit) =>
      !document.body.dispatchEvent(new KeyboardEvent('keydown', { ...init, bubbles: true, cancelable: true }));
    return {
      newTab: press({ key: 't', ctrlKey: true }),
      reload: press({ key: 'F5' }),
      back: press({ key: 'ArrowLeft', altKey: true }),
      copy: press({ key: 'c', ctrlKey: true }),
      euro: press({ key: 'e', ctrlKey: true, altKey: true }),
      letter: press({ key: 'a' }),
    };
  });
  expect(prevented).toEqual({ newTab: true, reload: true, back: true, copy: false, euro: false, letter: false });
});
