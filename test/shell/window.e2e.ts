/*
 * Checks the window itself: its bounds and events, messages during loading, the addresses it
 * serves, its script policy and its screenshots. One shell serves all tests; its `serve` answers
 * for the page, an early script, an avatar and echoed tile paths. The early script calls the
 * bridge while the page loads, and `handle` replies by sending to each window. Window events
 * gather in `events`, which is emptied before each test.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import type { Shell } from '../../src/main/shell/shell.ts';
import { openTestShell, type TestShell } from './test-shell.ts';

const RED_PNG = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8DwHwAFBQIAX8jx0gAAAABJRU5ErkJggg==',
  'base64',
);
/**
 * With no margin, the first div covers exactly the 100 by 50 pixels at the corner that the capture
 * test asks for.
 */
const HTML = `<!doctype html><title>Workbench</title><style>body { margin: 0 } div { width: 100px; height: 50px }</style>
<div style="background: red"></div><script src="/early.js"></script><img id="avatar" src="avatar://logo/example.org">`;

/** Runs before the page has loaded, when the main process still waits for the window. */
const EARLY_SCRIPT = `transport.on('early', (value) => { globalThis.early = value });
transport.call('tell me', []);`;

let test: TestShell;
/**
 * Set through onOpened, because `handle` may run before openTestShell has returned and `test` has
 * a value.
 */
let shell: Shell;
const events: string[] = [];

beforeAll(async () => {
  test = await openTestShell({
    onOpened: (opened) => {
      shell = opened;
    },
    handle: async () => {
      for (const window of shell.windows()) window.send('early', 'heard');
    },
    serve: async ({ href, origin, pathname }) => {
      if (href === 'avatar://logo/example.org') return { type: 'image/png', body: RED_PNG };
      if (origin === 'https://workbench.invalid' && pathname === '/') {
        return { type: 'text/html; charset=utf-8', body: HTML };
      }
      if (pathname === '/early.js') return { type: 'text/javascript', body: EARLY_SCRIPT };
      // Echoes the path, so a test can see that the request arrived whole.
      if (pathname.startsWith('/.dud/')) return { type: 'text/plain', body: pathname };
      return { status: 404, type: 'text/plain', body: '' };
    },
  });
  for (const event of ['boundsChanged', 'maximizedChanged'] as const) test.window.on(event, () => events.push(event));
});
afterAll(() => test.close());
beforeEach(() => {
  // Empties the array in place, as the listeners keep pushing to this same one.
  events.length = 0;
});

it('keeps its normal bounds while it is maximised', async () => {
  const { window } = test;
  const bounds = { x: 60, y: 80, width: 1100, height: 650 };
  await window.setBounds(bounds);
  await window.maximize();
  expect(window.isMaximized()).toBe(true);
  expect(window.normalBounds()).toEqual(bounds);
  // Setting bounds ends the maximised state, so maximizedChanged comes twice in all: once on
  // maximising, once here.
  await window.setBounds({ ...bounds, width: 1000 });
  expect(window.isMaximized()).toBe(false);
  expect(window.normalBounds()).toEqual({ ...bounds, width: 1000 });
  expect(events.filter((event) => event === 'maximizedChanged')).toHaveLength(2);
  expect(events.at(-1)).toBe('boundsChanged');
  const [display] = await shell.displays();
  // Holds only on a screen whose work area starts at the top left corner, with no panel there.
  expect(display).toMatchObject({ primary: true, workArea: { x: 0, y: 0 } });
});

it('is told things from the first script on', async () => {
  await expect.poll(() => test.page.evaluate('globalThis.early')).toBe('heard');
});

it('grows back to its minimum size', async () => {
  const { window } = test;
  // openTestShell sets a minimum of 960 by 600, so 500 by 300 grows to that while x and y stay.
  await window.setBounds({ x: 60, y: 80, width: 500, height: 300 });
  await expect.poll(() => window.normalBounds()).toEqual({ x: 60, y: 80, width: 960, height: 600 });
});

it('shows avatars, and reads map tiles under its own origin', async () => {
  // An image that failed to load has a natural width of 0; the served one is a single pixel wide.
  const served = await test.page.evaluate(async () => [
    document.querySelector<HTMLImageElement>('#avatar')!.naturalWidth,
    await (await fetch('/.dud/t/1/2/3')).text(),
    (await fetch('/missing')).status,
  ]);
  expect(served).toEqual([1, '/.dud/t/1/2/3', 404]);
});

it('refuses scripts that are not its own', async () => {
  const ran = await test.page.evaluate(() => {
    document.body.insertAdjacentHTML('beforeend', '<img src="data:," onerror="globalThis.ran = 1">');
    const script = document.createElement('script');
    script.textContent = 'globalThis.ran = 2';
    // An inline script runs as it is appended, so a permitted one would have set `ran` before the
    // next line reads it.
    document.body.append(script);
    return (globalThis as { ran?: number }).ran ?? 'nothing ran';
  });
  expect(ran).toBe('nothing ran');
});

it('captures a part of the page, sharper when asked', async () => {
  const png = Buffer.from(await test.window.capture({ x: 0, y: 0, width: 100, height: 50 }, 2));
  // A PNG keeps its width at byte 16 and its height at byte 20, both big-endian; 100 by 50 at
  // scale 2 gives 200 by 100.
  expect([png.readUInt32BE(16), png.readUInt32BE(20)]).toEqual([200, 100]);
});
