/*
 * Runs the program against a local AI service and a local collector of usage events, and searches
 * what both received, the log and the user data for personal data and the API key. The service,
 * the collected events and the keyring session are shared by all tests. That is why a test empties
 * `service.asked` before it counts requests, and why each of the two tests that count events looks
 * for an event name of its own.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { afterAll, afterEach, expect, it } from 'vitest';
import { AI_KEY, AiService } from '../ai-service.ts';
import { hasKeyring, startSession } from '../shell/keyring.ts';
import { filesWith } from './files-with.ts';
import { importRecords } from './import-records.ts';
import { Program } from './program.ts';
import { startProfile } from './steps.ts';

const service = await AiService.start();
const home = mkdtempSync(join(tmpdir(), 'keyring-'));
/**
 * Undefined without a keyring. The tests that read `session!` are skipped in that case, so the
 * assertion holds there.
 */
const session = hasKeyring ? await startSession(home) : undefined;
const usageEvents: string[] = [];
const usage = createServer(async (request, response) => {
  usageEvents.push(await text(request));
  response.end();
});
// Port 0 lets the system pick a free one. `start` reads it from `usage.address()`, which is null
// until the server listens.
await new Promise<void>((listening) => usage.listen(0, '127.0.0.1', listening));
afterAll(async () => {
  service.close();
  usage.close();
  await session?.end();
  rmSync(home, { recursive: true, force: true });
});

let program: Program | undefined;
afterEach(async () => {
  await program?.remove();
  program = undefined;
});

/**
 * Starts the program with both local services in its environment. A test's own `env` is spread
 * last and so wins over these defaults; passing the `userData` of a program that has quit starts
 * it again with what that one stored. The result also goes into `program` for the hook.
 */
async function start({ userData, env }: { userData?: string; env?: NodeJS.ProcessEnv } = {}): Promise<Program> {
  program = await Program.start({
    ...(userData && { userData }),
    env: {
      VANDREL_AI_SERVICE_URL: service.url,
      VANDREL_ANALYTICS_URL: `http://127.0.0.1:${(usage.address() as AddressInfo).port}`,
      VANDREL_ANALYTICS_APP_KEY: 'test',
      ...env,
    },
  });
  return program;
}

it.skipIf(!hasKeyring)('reads typed text into fields with the user’s key, and leaves no trace of either', async () => {
  const running = await start({ env: session!.env });
  const { page, userData } = running;
  await startProfile(running);
  // Two people are called Anna, so a search that used the first name alone would list two rows
  // where one is expected.
  const people = [
    ['Anna', 'Schmidt', 'Berlin'],
    ['Anna', 'Weber', 'Kiel'],
    ['Carla', 'Dietz', 'Bonn'],
  ];
  await importRecords(
    page,
    'people.csv',
    people.map(([firstName, lastName, city], at) => ({
      id: `r${at}`,
      source: 'crm',
      firstName,
      lastName,
      dateOfBirth: `19${50 + 9 * at}-01-11`,
      address: { city },
    })),
  );
  service.fields = { Anna: 'firstName', Schmidt: 'lastName', Berlin: 'address.city', Carla: 'firstName' };

  await page.getByRole('link', { name: 'Preferences' }).click();
  const keyField = page.getByLabel('API Key');
  await keyField.fill(AI_KEY);
  await page.keyboard.press('Enter');
  await page.getByText('Configured', { exact: true }).waitFor();
  // A refused key must not replace the stored one: the searches further down still get their
  // answers.
  await keyField.fill('another key');
  await page.getByRole('button', { name: 'Save Key' }).click();
  await page.getByText('TypeSafe AI refused this key.').waitFor();
  expect(await keyField.inputValue()).toBe('another key');

  await page.evaluate(() => (location.hash = '#/exploration'));
  const box = page.locator('input[role=combobox]');
  const found = () => page.locator('.vr-row').allInnerTexts();
  await box.fill('Anna Schmidt Berlin');
  await expect.poll(found).toEqual([expect.stringContaining('Anna Schmidt')]);

  // Who types on ends the request; the same text again needs none.
  service.asked.length = 0;
  // A minute's delay keeps the request for "Carl" open until "Carla" replaces it. The delay may
  // drop to 0 only after that request has arrived, or it could be answered instead of abandoned.
  service.delayMs = 60_000;
  await box.fill('Carl');
  await expect.poll(() => service.asked.length).toBe(1);
  service.delayMs = 0;
  await box.fill('Carla');
  await expect.poll(found).toEqual([expect.stringContaining('Carla Dietz')]);
  expect(service.asked.map(({ isAbandoned }) => isAbandoned)).toEqual([true, false]);
  await box.fill('Anna Schmidt Berlin');
  await expect.poll(found).toEqual([expect.stringContaining('Anna Schmidt')]);
  // Still the two requests for "Carl" and "Carla": the repeated text was answered without asking.
  expect(service.asked).toHaveLength(2);

  service.failures = [{ status: 403 }];
  await box.fill('Schmidt');
  await page.getByText('the AI tool refused its API key').waitFor();
  // Five texts were typed up to here, but four events are expected. They reach the collector
  // independently of what the page shows, so the count is polled.
  await expect.poll(() => usageEvents.filter((event) => event.includes('Text Search Run')).length).toBe(4);
  expect(running.pageErrors).toEqual([]);

  // Quitting first means that the files searched below include what the program writes on its way
  // out.
  expect(await running.quit()).toBe(0);
  const log = readFileSync(join(userData, 'logs', 'main.log'), 'utf8');
  for (const written of [log, ...usageEvents]) expect(written).not.toMatch(/Anna|Schmidt|Berlin|Carla|0\.9\b/);
  expect(usageEvents.filter((event) => event.includes(AI_KEY))).toEqual([]);
  // The profile's name has to be found, as proof that the search reaches the stored data.
  // Otherwise finding no key would say nothing.
  expect(filesWith(userData, 'Customers')).not.toEqual([]);
  expect(filesWith(userData, AI_KEY)).toEqual([]);

  // The same user data and keyring session: the button to remove the key is there only if the key
  // outlasted the restart.
  const next = await start({ userData, env: session!.env });
  await next.page.getByRole('link', { name: 'Preferences' }).click();
  await next.page.getByRole('button', { name: 'Remove Key' }).click();
  await next.page.getByText('Not Configured').waitFor();
});

it.skipIf(!hasKeyring)('judges review cases, ends its question with the run, and leaves no trace of them', async () => {
  const running = await start({ env: session!.env });
  const { page, userData } = running;
  await startProfile(running);
  const person = { source: 'crm', firstName: 'Mirja', lastName: 'Tolvanen', phone: '+49 431 5550142' };
  // Two records that agree in name and phone and differ in id and email, which gives the engine
  // one case for people to review.
  const pair = ['a', 'b'].map((id) => ({ ...person, id, email: `${id}@example.org`, address: {} }));
  await importRecords(page, 'people.csv', pair);
  await page.evaluate((key) => window.vandrel!.tools.setApiKey('jev', key), AI_KEY);
  await page.getByRole('navigation').getByText('Review').click();
  await page.getByRole('button', { name: 'Review actions' }).click();
  await page.getByText('Resolve Automatically').click();

  service.asked.length = 0;
  service.delayMs = 60_000;
  await page.getByText('Keep at or Above').waitFor();
  await page.getByRole('button', { name: 'Run' }).click();
  // Canceling has to wait for the request to arrive; before that there would be no question to
  // abandon.
  await expect.poll(() => service.asked.length).toBe(1);
  await page.getByRole('button', { name: 'Cancel' }).click();
  await page.getByText('The run was canceled.').waitFor();
  await expect.poll(() => service.asked[0]!.isAbandoned).toBe(true);

  service.delayMs = 0;
  // With the five levels spaced evenly from 0 to 1, the weighted mean is 0.36 × 0.75 + 0.64 × 1 =
  // 0.91, the 91% awaited below.
  service.levels = () => [0, 0, 0, 0.36, 0.64];
  await page.getByRole('button', { name: 'Back to Filters' }).click();
  await page.getByRole('button', { name: 'Run' }).click();
  await page.getByText('AI score: A and B 91%').waitFor();
  // The canceled run counts as well as the finished one.
  await expect.poll(() => usageEvents.filter((event) => event.includes('Auto Resolution Run')).length).toBe(2);
  expect(await running.quit()).toBe(0);
  const log = readFileSync(join(userData, 'logs', 'main.log'), 'utf8');
  // The score must not leak either, whether written as a fraction or as a percentage.
  for (const written of [log, ...usageEvents]) expect(written).not.toMatch(/Mirja|Tolvanen|\b0\.91|91%/);
});

it('says that no key can be stored without a keyring, and sends none out', async () => {
  service.asked.length = 0;
  // No message bus answers at this path, so the keyring is out of reach even on a computer that
  // has one. Hence this test needs no `skipIf`.
  const { page } = await start({ env: { DBUS_SESSION_BUS_ADDRESS: 'unix:path=/nowhere' } });
  await page.getByRole('link', { name: 'Preferences' }).click();
  await page.getByLabel('API Key').fill(AI_KEY);
  await page.keyboard.press('Enter');
  await page.getByText('This computer offers no encrypted storage').waitFor();
  expect(await page.getByLabel('API Key').isDisabled()).toBe(true);
  expect(service.asked).toEqual([]);
});
