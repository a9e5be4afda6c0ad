import type { Browser } from 'playwright-core';
import { expect } from 'vitest';
import type { Program } from './program.ts';

/** Signs in with the menu and the browser, and gives the title of the page on which it ends. */
export async function signIn({ page, output }: Program, browser: Browser, choice: string): Promise<string> {
  await page.getByRole('button', { name: 'Not signed in' }).click();
  output.length = 0;
  await page.getByRole('menuitem', { name: 'Sign In' }).click();
  const opened = () => output.findLast((line) => line.startsWith('opened outside: '));
  await expect.poll(opened).toBeDefined();
  const tab = await browser.newPage();
  await tab.goto(opened()!.replace('opened outside: ', ''));
  await tab.getByRole('link', { name: choice }).click();
  await tab.waitForURL(/callback/);
  const title = await tab.title();
  await tab.close();
  await page.keyboard.press('Escape'); // the menu stays open meanwhile
  return title;
}
