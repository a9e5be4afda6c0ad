/*
 * Writes text and an image through the shell's clipboard and reads them back in the page, so that
 * what other programs would get is compared, not what was passed in. Both tests share one shell.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { openTestShell, type TestShell } from './test-shell.ts';

let test: TestShell;
beforeAll(async () => {
  test = await openTestShell();
});
afterAll(() => test.close());

it('copies without a click of the user, text too', async () => {
  await test.shell.clipboard.writeText('Ada Lovelace');
  // The permission serves the reading back; the write above ran without it. The image test grants
  // nothing itself and reads in the same browser context.
  await test.page
    .context()
    .grantPermissions(['clipboard-read', 'clipboard-write'], { origin: 'https://workbench.invalid' });
  expect(await test.page.evaluate(() => navigator.clipboard.readText())).toBe('Ada Lovelace');
});

it('puts every kind of image on the clipboard as PNG', async () => {
  const gif = Buffer.from('R0lGODlhAQABAPAAAP8AAP///yH5BAAAAAAALAAAAAABAAEAAAICRAEAOw==', 'base64');
  await test.shell.clipboard.writeImage(gif);
  const copied = await test.page.evaluate(async () => {
    const [item] = await navigator.clipboard.read();
    const { width, height } = await createImageBitmap(await item!.getType('image/png'));
    return { types: item!.types, width, height };
  });
  expect(copied).toEqual({ types: ['image/png'], width: 1, height: 1 });

  // Bytes that are no image reject the call.
  await expect(test.shell.clipboard.writeImage(Buffer.from('no image'))).rejects.toThrow(
    'The bytes could not be decoded as an image.',
  );
});
