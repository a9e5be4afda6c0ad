/*
 * Checks the gallery's diagram cards, record lists and modal cards in a real browser, down to the
 * pixels of exported pictures. One server serves all tests, while each test gets a fresh page,
 * whose debug lines are gathered in a list that stands for what the program would receive.
 * Pictures are decoded inside the page and come back as raw bytes, which are then compared with
 * screenshots. What a component tells its parent is read from the page's output element instead.
 */
import { readFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import decodeQR from 'qr/decode.js';
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { GalleryServer } from './gallery-server.ts';

let gallery: GalleryServer;
/**
 * The helpers below read this variable at each call, so a test may put in a page of its own. Such
 * a page is not listened to until listen is called again.
 */
let page: Page;
/** What the page sent to the program: usage events, heights, pictures. */
let sent: string[];

beforeAll(async () => {
  gallery = await GalleryServer.start();
});
// The server is undefined when its start failed, hence the optional call.
afterAll(() => gallery?.stop());
beforeEach(async () => {
  page = await gallery.newPage();
  listen();
});

function listen(): void {
  // Emptied for each test, since the assertions compare the whole list. The listener belongs to
  // the page object and so stays through a reload.
  sent = [];
  page.on('console', (message) => message.type() === 'debug' && sent.push(message.text()));
}

const events = () => page.locator('output').textContent();
/**
 * Without exact, Playwright matches any part of a name and ignores case.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const card = () => page.locator('.vr-diagram-card');

/**
 * Drags straight up or down in four moves, so that handlers see the way and not just its end. A
 * distance of 0 is a press without a change of place.
 */
async function drag(x: number, y: number, distance: number): Promise<void> {
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x, y + distance, { steps: 4 });
  await page.mouse.up();
}

type Part = { x: number; y: number; width: number; height: number };
/** Part of a PNG image as pixels. */
const pixelsOf = (png: Buffer, part: Part) =>
  page.evaluate(
    async ({ png, part }) => {
      // The picture travels as base64 because arguments of evaluate are serialised. The width and
      // height returned are those of the whole picture, not of the part, so a part of one pixel is
      // enough to ask for the size.
      const bitmap = await createImageBitmap(await (await fetch(`data:image/png;base64,${png}`)).blob());
      const canvas = new OffscreenCanvas(part.width, part.height).getContext('2d')!;
      // The negative offset brings the part's corner to 0, 0. Whatever lies outside the picture
      // stays transparent.
      canvas.drawImage(bitmap, -part.x, -part.y);
      const { data } = canvas.getImageData(0, 0, part.width, part.height);
      let bytes = '';
      // One byte at a time, because a large part has millions of them, too many to spread as
      // arguments of a single call.
      for (const byte of data) bytes += String.fromCharCode(byte);
      return { width: bitmap.width, height: bitmap.height, bytes: btoa(bytes) };
    },
    { png: png.toString('base64'), part },
  );
/** The share of pixels of the picture that differ from the screen's by more than an edge's smoothing. */
const difference = async (png: Buffer, part: Part, screen: Buffer) => {
  // Parts are given in CSS pixels, and both images hold two pixels for each of these. The
  // screenshot is already cut to the part, so it is read from its corner.
  const size = { width: part.width * 2, height: part.height * 2 };
  const drawn = Buffer.from((await pixelsOf(png, { x: part.x * 2, y: part.y * 2, ...size })).bytes, 'base64');
  const shown = Buffer.from((await pixelsOf(screen, { x: 0, y: 0, ...size })).bytes, 'base64');
  // Each RGBA byte counts for itself, so a pixel that is off in one channel adds only a quarter. A
  // part of 500 by 40 gives 1000 × 80 × 4 = 320,000 bytes, and a limit of 0.001 lets fewer than
  // 320 of them differ.
  return drawn.filter((value, at) => Math.abs(value - shown[at]!) > 48).length / drawn.length;
};

describe('the picture of a diagram card', () => {
  const download = async () => {
    // The wait must begin before the click, or a quick download could pass unnoticed.
    const [file] = await Promise.all([page.waitForEvent('download'), button('Download chart as PNG').click()]);
    return { name: file.suggestedFilename(), png: readFileSync(await file.path()) };
  };
  it.each(['light', 'dark'])('is what the %s screen shows, at twice its size', async (theme) => {
    // The card is higher than the window.
    page = await gallery.newPage({ viewport: { width: 1280, height: 300 }, deviceScaleFactor: 2 });
    await gallery.open('/cards', theme);
    const { png, name } = await download();
    expect(name).toMatch(/^exploration-detailed-\d{4}-\d\d-\d\d\.png$/);
    // Nothing that was put into the body to make the picture may stay behind.
    expect(await page.locator('body > :not(#root, script)').count()).toBe(0);

    // Only now is the window made high enough, for the screenshots. The picture was taken while
    // part of the card was out of view.
    await page.setViewportSize({ width: 1280, height: 800 });
    // Takes the pointer off the card, so that no hover style gets into the screenshots.
    await page.mouse.move(0, 0);
    const { x, y, width, height } = (await card().boundingBox())!;
    const shown = (part: Part, x: number, y: number) => page.screenshot({ clip: { ...part, x, y } });
    // Without the frame everything stands a pixel further left and up, but for what is in the middle.
    const title = { x: 10, y: 10, width: 500, height: 40 };
    expect(await difference(png, title, await shown(title, x + 11, y + 11))).toBeLessThan(0.001);
    const drawing = { x: 100, y: 70, width: 1000, height: 250 };
    // The drawing is centred, so the missing frame shifts it by one pixel down only: 70 in the
    // picture is 71 on the screen, while 100 stays 100.
    expect(await difference(png, drawing, await shown(drawing, x + 100, y + 71))).toBeLessThan(0.001);

    const controls = await pixelsOf(png, { x: width * 2 - 500, y: 4, width: 480, height: 100 });
    expect(controls.width).toBe(width * 2);
    // The picture is more than 42 CSS pixels higher than the card, which leaves room for the foot
    // with its code.
    expect(controls.height).toBeGreaterThan((height + 42) * 2);
    const pixels = Buffer.from(controls.bytes, 'base64');
    // Compares each byte with the same channel of the first pixel, so a single pixel of a button
    // would fail it.
    expect(pixels.every((value, at) => value === pixels[at % 4])).toBe(true); // the card's colour alone
  });

  it('ends in a code that leads to the program', async () => {
    await gallery.open('/cards', 'dark');
    const { png } = await download();
    const { width, height } = await pixelsOf(png, { x: 0, y: 0, width: 1, height: 1 });
    // The code is looked for in the lowest 150 rows, from the middle to the right.
    const foot = { x: width / 2, y: height - 150, width: 600, height: 150 };
    const data = Buffer.from((await pixelsOf(png, foot)).bytes, 'base64');
    expect(decodeQR({ width: foot.width, height: foot.height, data })).toMatch(/^https:.*\/download\//);
  });

  it('is drawn less finely when it would be higher than any picture can be', async () => {
    await gallery.open('/cards');
    // At twice its size this drawing alone would need 80,000 rows. The scale is lowered for both
    // directions, which is why the width shrinks as well.
    await page.locator('.gallery-drawing').evaluate((drawing) => drawing.setAttribute('style', 'height: 40000px'));
    const { png } = await download();
    const { width, height } = await pixelsOf(png, { x: 0, y: 0, width: 1, height: 1 });
    expect(height).toBeGreaterThan(65_500);
    expect(width).toBeLessThan(2000);
  });

  it('is copied too, and both are counted', async () => {
    await gallery.open('/cards');
    await download();
    // Waiting starts before the click, so that a title shown only for a moment isn't missed. The
    // button's usual title is awaited afterwards.
    const copied = gallery.titled('Copied!');
    await button('Copy chart as PNG').click();
    await copied;
    await page.getByTitle('Copy PNG').waitFor();
    // The order counts: the image reaches the clipboard before the copy is reported. "true" says
    // that it has more than 1000 bytes.
    expect(sent).toEqual([
      'Diagram Exported entity detailed download',
      'image/png true',
      'Diagram Exported entity detailed copy',
    ]);
  });
});

it('agents see the window as the user does, or all of the page', async () => {
  page = await gallery.newPage({ deviceScaleFactor: 2 });
  await gallery.open('/cards');
  const pictureAfter = async (name: string) => {
    await button(name).click();
    const address = await page.getByAltText('Captured').getAttribute('src');
    return Buffer.from(address!.split(',')[1]!, 'base64');
  };
  const all = await pictureAfter('Capture Content');
  const { width, height } = (await page.locator('main').boundingBox())!;
  expect(await pixelsOf(all, { x: 0, y: 0, width: 1, height: 1 })).toMatchObject({
    width: width * 2,
    height: expect.closeTo(height * 2, -2),
  });

  await page.mouse.wheel(0, 300);
  await button('Open Row').click();
  await page.getByTitle('Compared record').click();
  await page.getByRole('menuitemradio', { name: 'Webshop' }).hover();
  // The dialog and the menu fade in.
  await page.waitForFunction(() => !document.getAnimations().some((motion) => motion instanceof CSSTransition));
  const part = { x: 0, y: 300, width: 1280, height: 400 };
  const screen = await page.screenshot({ clip: part });
  // Clicked from within the page, because a real click would move the pointer off the menu item
  // and change what is to be captured.
  await page.evaluate(() => document.querySelector<HTMLElement>('dialog .gallery-capture-window')!.click());
  const picture = await page.locator('dialog').getByAltText('Captured').getAttribute('src');
  const differs = await difference(Buffer.from(picture!.split(',')[1]!, 'base64'), part, screen);
  expect(differs).toBeLessThan(0.01);
});

it('a view and an attribute are picked, and only changes are counted', async () => {
  await gallery.open('/cards');
  const pickView = async (name: string) => {
    await page.getByTitle('Change chart view').click();
    await page.getByRole('menuitemradio', { name }).click();
  };
  // The card already shows this view, so picking it sends nothing and only the chord diagram is
  // counted.
  await pickView('Detailed Graph');
  await pickView('Chord Diagram');

  const attributes = page.getByRole('menu', { name: 'Group Records by' });
  const pickAttribute = async (name: string) => {
    await page.getByTitle('Configure').click();
    await attributes.getByRole('menuitemradio', { name }).click();
  };
  await pickAttribute('Source');
  await pickAttribute('City');
  // The parent hears of both picks, while usage counts only the second, since Source was the
  // attribute in use.
  expect(await events()).toBe('attribute source, attribute city');
  expect(sent).toEqual(['Diagram Changed entity chord', 'Diagram Attribute Changed chord group city']);

  await page.getByTitle('Configure').click();
  await page.keyboard.press('Escape');
  expect(await attributes.count()).toBe(1);
  await page.mouse.click(5, 5);
  await expect.poll(() => attributes.count()).toBe(0);
});

it('a diagram’s height is changed by pointer and keys, and kept', async () => {
  await gallery.open('/cards');
  const grip = page.getByRole('separator', { name: 'Drag to change' });
  const drawing = page.locator('.gallery-drawing');
  const height = async () => (await drawing.boundingBox())!.height;
  const dragGrip = async (distance: number) => {
    const { x, y, width } = (await grip.boundingBox())!;
    await drag(x + width / 2, y + 6, distance);
  };
  await dragGrip(0);
  expect(sent).toEqual([]);
  await dragGrip(50);
  await dragGrip(-400);
  await grip.press('ArrowDown');
  expect(await height()).toBe(260);
  // The height starts at 280. Adding 50 gives 330, taking 400 away stops at the minimum of 240,
  // and the arrow key adds 20. The press without a move saved nothing.
  expect(sent).toEqual(['save detailed 330', 'save detailed 240', 'save detailed 260']);

  await page.reload();
  await expect.poll(height).toBe(260);
  await grip.dblclick();
  await expect.poll(height).toBe(280);
  // A double click stores null instead of 280, so the diagram has no height of its own any more.
  expect(sent.at(-1)).toBe('save detailed null');
});

it('a legend and a rule list show what fits, and the rest on hover', async () => {
  await gallery.open('/cards');
  const more = card().getByRole('button', { name: /^\+\d more$/ });
  expect(await more.count()).toBe(0);
  await page.setViewportSize({ width: 700, height: 800 });
  // Focus opens the list just as hovering does, so it can be reached by keyboard.
  await more.focus();
  const list = page.getByRole('tooltip');
  await list.getByText('Compared').waitFor();
  expect(await list.locator('.vr-legend-entry').count()).toBe(9);
  await more.blur();

  await page.setViewportSize({ width: 500, height: 800 });
  const rules = page
    .locator('.vr-record-list')
    .getByText(/^\+\d more$/)
    .first();
  await rules.hover();
  // The same locator now finds the tooltip of the rules, and polling bridges the change from one
  // to the other.
  await expect.poll(() => list.locator('.vr-rule-chip').count()).toBe(4);
});

it('a modal card shares its height, steps on, and asks to be closed', async () => {
  await gallery.open('/cards');
  await button('Open Row').click();
  const dialog = page.getByRole('dialog', { name: 'Row 23 Ilona Marchessi' });
  const splitter = dialog.getByRole('separator');
  const share = () => splitter.getAttribute('aria-valuenow');
  const { x, y, height } = (await dialog.locator('.vr-modal-split').boundingBox())!;
  // A fifth of the height is 20 points, which brings the lower part to 70. The splitter's place is
  // read anew before each drag because the last one moved it.
  await drag(x + 600, (await splitter.boundingBox())!.y + 5, -height / 5);
  expect(await share()).toBe('70');
  // Dragging across the card must not select its text.
  expect(await page.evaluate(() => getSelection()?.toString())).toBe('');
  await drag(x + 600, (await splitter.boundingBox())!.y + 5, -y - height);
  await splitter.press('ArrowUp');
  // Neither the drag far past the top nor a further key gets beyond 85.
  expect(await share()).toBe('85');
  await button('Compare').click();
  await splitter.waitFor({ state: 'detached' });
  await button('Compare').click();
  await splitter.press('ArrowDown');
  // The splitter was taken away and came back with its 85, from which one key press takes 5.
  expect(await share()).toBe('80');

  const record = page.getByTitle('Compared record');
  for (const name of ['CRM Nord', 'Webshop']) {
    await record.click();
    await page.getByRole('menuitemradio', { name }).click();
  }
  // CRM Nord was already the compared record, so only the second pick is reported.
  expect(await events()).toBe('record web');
  await button('Next row').click();
  await page.getByRole('dialog', { name: 'Row 24' }).waitFor();
  await page.keyboard.press('Escape');
  await dialog.waitFor({ state: 'detached' });
  expect(await events()).toBe('record web, close');
});
