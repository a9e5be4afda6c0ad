/*
 * Sets up profiles for engines that run outside the program and checks what the page shows when
 * they work, refuse, fail or vanish. One engine with a deployment in front of it serves the whole
 * file, while other tests start older deployments of their own and set their faults to make
 * requests fail. Programs and deployments register how to close them in a shared list that is
 * worked off after each test. A profile is made in steps: fill in the form, test the connection,
 * then create it.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, it } from 'vitest';
import { RunningEngine } from '../../engine/test/running-engine.ts';
import { Agent } from '../agent.ts';
import { CLIENT, type Deployment } from '../deployments/deployment.ts';
import { startEngineDeployment } from '../deployments/engine-deployment.ts';
import { startOlderDeployment } from '../deployments/older-service.ts';
import { hasKeyring, startSession } from '../shell/keyring.ts';
import { Program } from './program.ts';
import { chooseFile, chooseImportFile, endpointOf } from './steps.ts';

// Profiles whose engine runs elsewhere, as their users meet them.

const folder = mkdtempSync(join(tmpdir(), 'self-run-'));
let engine: RunningEngine;
let ours: Deployment;
const startEngine = async () => {
  // A new start uses the same folder, so an engine that was stopped comes back with its data.
  engine = await RunningEngine.start({ dataDir: folder });
};
beforeAll(async () => {
  await startEngine();
  // The deployment gets a function, not the engine itself. After a restart the variable holds
  // another engine, and the deployment at the same address has to reach that one.
  ours = await startEngineDeployment(() => engine);
});
const closing: (() => unknown)[] = [];
afterEach(async () => {
  // Closes in reverse order, so a program goes before the session that it was started in. splice
  // empties the list at the same time, so the next test begins with none.
  for (const close of closing.splice(0).reverse()) await close();
});
afterAll(async () => {
  // The folder goes last, since the engine keeps its data in it.
  ours.close();
  await engine.stop();
  rmSync(folder, { recursive: true, force: true });
});

async function start(options: Parameters<typeof Program.start>[0] = {}): Promise<Program> {
  const program = await Program.start(options);
  closing.push(() => program.remove());
  return program;
}

/**
 * Fills in the form and stops there. Testing and creating are left to the caller, because some
 * tests add credentials or try wrong ones first.
 */
async function newExternalProfile(page: Page, name: string, apiUrl: string): Promise<void> {
  await page.evaluate(() => {
    location.hash = '/profiles/new';
  });
  await page.getByRole('button', { name: 'External', exact: true }).click();
  await page.getByLabel('Name', { exact: true }).fill(name);
  await page.getByLabel('Endpoint', { exact: true }).fill(apiUrl);
}

/**
 * Needs a connection test that is already under way. It waits for the test to succeed, as the
 * profile can't be created before that, and returns once the new profile is active.
 */
async function createTested(page: Page, name: string): Promise<void> {
  await page.getByText('Connected. Found').waitFor();
  await page.getByRole('button', { name: 'Create Profile' }).click();
  await page.getByRole('row', { name }).getByText('Active').waitFor();
}

/** A profile of an older service that needs no sign-in, active. */
async function createOpenProfile(page: Page, name: string): Promise<Deployment> {
  const deployment = await startOlderDeployment({ isOpen: true });
  closing.push(deployment.close);
  await newExternalProfile(page, name, deployment.apiUrl);
  await page.getByRole('button', { name: 'Test Connection' }).click();
  await page.getByLabel('Source Field').selectOption('data_source');
  await createTested(page, name);
  return deployment;
}

/**
 * The first Enter takes the field, after which the focus is where the value goes, so it is typed
 * without a click. The second Enter runs the search.
 */
async function search(page: Page, field: string, value: string): Promise<void> {
  await page.keyboard.press('3');
  await page.getByPlaceholder('Entity ID').fill(field);
  await page.keyboard.press('Enter');
  await page.keyboard.type(value);
  await page.keyboard.press('Enter');
}

it.skipIf(!hasKeyring)(
  'saves a profile that was seen to work, and shows what it read of it while it is gone',
  async () => {
    const session = await startSession(join(folder, 'home'));
    closing.push(() => session.end());
    const first = await start({ env: session.env });
    const { page } = first;
    await newExternalProfile(page, 'Aldermoor', ours.apiUrl);
    await page.getByLabel('Token Endpoint').fill(ours.tokenUrl);
    await page.getByLabel('Client ID').fill(CLIENT.clientId);
    const test = page.getByRole('button', { name: /^Test/ });
    await test.click();
    await page.getByText('Client secret is required.').waitFor();
    await page.getByLabel('Client Secret').fill('wrong');
    await test.click();
    await page.getByText('rejected these client credentials').waitFor();
    // A test that failed must not open the way to saving.
    expect(await page.getByRole('button', { name: 'Create Profile' }).isDisabled()).toBe(true);
    await page.getByLabel('Client Secret').fill(CLIENT.clientSecret);
    await test.click();

    // The label of an entity: its e-mail address and its first name.
    const [grip, target] = ['Email', 'First Name'].map((field) =>
      page.getByRole('button', { name: `Reorder ${field}` }),
    );
    await grip!.hover();
    await page.mouse.down();
    // The drop point lies at the upper edge of the target, so that Email lands before First Name
    // and not after it.
    await target!.hover({ position: { x: 4, y: 1 } });
    await page.mouse.up();
    await page.getByText('Email moved to position 1 of 11.').waitFor();
    const separator = page.getByRole('button', { name: 'Move the entity label separator' });
    // The fields above the separator make up the label. Two steps up leave Email and First Name
    // there.
    await separator.press('ArrowUp');
    await separator.press('ArrowUp');
    await page.getByText('‹Email› ‹First Name›').waitFor();
    await createTested(page, 'Aldermoor');

    const person = { firstName: 'Henrike', lastName: 'Valsgård', email: 'h.valsgard@example.com' };
    // Sends the same person under the name of a source, which serves as the import's id as well.
    // It returns after the engine has put its entities together, so a search right afterwards can
    // find them.
    const submit = async (source: string) => {
      await page.evaluate(
        ([record, source]) => window.vandrel!.external.submit({ records: [record], source, importId: source }),
        [person, source] as const,
      );
      await engine.assembled();
    };
    await submit('people');
    await search(page, 'last name', 'Valsgård');
    await page.getByRole('tabpanel').getByText('Valsgård').first().waitFor();
    await page.getByText('h.valsgard@example.com Henrike').first().click();
    const title = page.getByRole('heading', { name: 'h.valsgard@example.com Henrike' });
    await title.waitFor();
    await page.getByRole('button', { name: /^Group Records by/ }).click();
    await page.getByRole('menuitemradio', { name: 'Source' }).click();
    const drawn = page.locator('.vr-diagram-card .vr-diagram-footer > p');
    await expect.poll(() => drawn.textContent()).toBe('1 record · 1 source');
    // What is imported meanwhile is there on the way back.
    await page.getByRole('tab').first().click();
    await submit('shop');
    await page.getByRole('tab', { name: 'Henrike' }).click();
    // The second source brings the same person, so the entity has grown instead of getting a twin.
    await expect.poll(() => drawn.textContent()).toBe('2 records · 2 sources');

    await engine.stop();
    await page.getByRole('button', { name: 'Entity actions' }).click();
    await page.getByRole('menuitem', { name: 'Refresh Entity' }).click();
    await page.getByText('Failed to load entity').waitFor();
    // The refresh has failed, but what was read before stays on the screen below the message.
    expect(await page.getByRole('heading', { name: 'Golden Record' }).isVisible()).toBe(true);
    await page.keyboard.press('7');
    await page.getByText('Could not load the review queue').waitFor();
    // An empty queue and one that can't be read must not look alike.
    expect(await page.getByText('Nothing to review').count()).toBe(0);

    await first.quit();
    // The same user data brings back the profile and the open tabs, and the same session lets the
    // saved credentials be read. The engine is still stopped, so the program has to cope with that
    // from its start.
    const second = await start({ userData: first.userData, env: session.env });
    await second.page.getByText('Could not connect to the profile.').waitFor();
    await second.page.keyboard.press('3');
    await second.page.getByRole('tab', { name: 'Henrike' }).click();
    const retry = second.page.getByRole('button', { name: 'Try Again' });
    await retry.waitFor();
    // The profile still points to the same address, behind which the new engine now answers. The
    // retry thus needs no change to the profile.
    await startEngine();
    await retry.click();
    await second.page.getByRole('heading', { name: 'h.valsgard@example.com Henrike' }).waitFor();
  },
);

it('keeps what belongs to one deployment out of the other, and a begun import for when it is back', async () => {
  const { page } = await start();
  const north = await createOpenProfile(page, 'North');
  await createOpenProfile(page, 'South');
  await page.keyboard.press('6');
  await page.getByText('This profile does not support analytics.').waitFor();
  const file = join(folder, 'people.csv');
  // One person twice, with the birth date written in two ways. The search after the import has to
  // find a single match, so both are read as the same day.
  writeFileSync(file, 'given,family,born\nRosa,Lombardi,1980-02-01\nRosa,Lombardi,1.2.1980\n');
  await chooseImportFile({ page } as Program, file);

  const activate = async (name: string) => {
    await page.getByRole('link', { name: 'Profiles' }).first().click();
    await page.getByRole('row', { name }).click();
    await page.getByRole('row', { name }).getByText('Active').waitFor();
  };
  await activate('North');
  // The fault comes with status 200: the error is in the body alone, and its message has to reach
  // the user.
  north.faults.graphql = { status: 200, body: '{"errors":[{"message":"too busy"}]}' };
  await search(page, 'family', 'Lombardi');
  await page.getByText('Search failed: too busy').waitFor();
  north.faults.graphql = undefined;
  await page.getByRole('button', { name: 'Try Again' }).click();
  await page.getByText('No matching entities found.').waitFor();
  // The import begun in the other profile has its tab there, so this profile shows nothing but its
  // own search.
  expect(await page.getByRole('tab').allTextContents()).toEqual(['Lombardi']);

  await activate('South');
  await page.keyboard.press('5');
  // The import waits where it was left, with its file and mapping, and can be run without choosing
  // the file again.
  await page.getByRole('tab', { name: 'New Import' }).first().click();
  await page.getByRole('button', { name: 'Run Resolution' }).click();
  await page.getByRole('button', { name: 'Search This Profile' }).click();
  await search(page, 'family', 'Lombardi');
  await page.getByText('Showing 1 of 1 match').waitFor();
  await activate('North');
  await page.keyboard.press('3');
  await page.getByRole('tab', { name: 'Lombardi' }).click();
  // Both profiles have a tab of this name. This one still has no match, though the other has found
  // one for the same search.
  await page.getByText('No matching entities found.').waitFor();

  // While it is gone, its light says so; a text that couldn't be looked up is looked up on request.
  north.faults.graphql = { status: 502, body: '' };
  await page.getByRole('tab', { name: 'Search' }).click();
  await page.getByRole('combobox').fill('rosa');
  await page.keyboard.press('Enter');
  await page.getByText('Search failed: HTTP 502').waitFor();
  const failed = page.locator('.vr-status-bar').getByRole('button', { name: 'failed' });
  await failed.waitFor();
  north.faults.graphql = undefined;
  await page.getByRole('button', { name: 'Try Again' }).click();
  await page.getByText('No entity or record has the ID “rosa”').waitFor();
  // The light recovers with the first request that works. The profile isn't activated again for
  // it.
  expect(await failed.count()).toBe(0);
});

it("shows no key of a deployment's address, and no assistant over its failure", async () => {
  const program = await start();
  const { page } = program;
  const north = await startOlderDeployment({ isOpen: true });
  closing.push(north.close);
  await newExternalProfile(page, 'North', `${north.apiUrl}?key=s3cret`);
  await page.getByRole('button', { name: 'Test Connection' }).click();
  await createTested(page, 'North');
  const agent = await Agent.connect(await endpointOf(program));
  const acting = { agentStatus: { message: 'Looking around' } };
  const { profiles } = await agent.json('vandrel_amblet_list_profiles', acting);
  // The address was entered with a query string that holds the key. What an assistant gets to read
  // ends before it.
  expect(profiles).toMatchObject([{ name: 'North', endpoint: north.apiUrl }]);
  const { profileId, endpoint } = await agent.json('vandrel_amblet_engine_status');
  expect(endpoint).toBe(north.apiUrl);
  await page.getByText('Looking around').waitFor();
  for (const path of ['/', '/profiles', '/graphql-console']) {
    await page.evaluate((hash) => {
      location.hash = hash;
    }, path);
    await page.getByText(north.apiUrl).nth(1).waitFor(); // besides the status bar
    // Looks through the whole markup of the page, so a key in an attribute would be found as well
    // as one in the text.
    expect(await page.content()).not.toContain('s3cret');
  }

  north.faults.graphql = { status: 502, type: 'text/html', body: '<h1>Bad Gateway</h1>' };
  await agent.json('vandrel_amblet_activate_profile', { id: profileId });
  // Playwright clicks an element only if nothing lies over it, so this also shows that the
  // assistant's message, seen earlier, leaves the light free.
  await page.getByRole('button', { name: 'failed', exact: true }).click();
  await page.getByRole('dialog').waitFor();
});

it('keeps the people of two lists that both count from 1', async () => {
  const program = await start();
  const { page } = program;
  await createOpenProfile(page, 'North');
  await page.keyboard.press('5');
  // The people of the first two files share the id 1 and the last name. The third file repeats the
  // second under another name.
  const files = { 'club.csv': 'Rosa,Lombardi', 'shop.csv': 'Emre,Lombardi', 'shop again.csv': 'Emre,Lombardi' };
  for (const [name, person] of Object.entries(files)) {
    const file = join(folder, name);
    writeFileSync(file, `id,given,family\n1,${person}\n`);
    await chooseFile(program, file);
    await page.getByText('2/3 mapped').waitFor();
    const key = page.getByLabel('Field for column id');
    // Choosing the id as key warns that equal ids replace each other. Taking it back is what keeps
    // Rosa when Emre arrives with the same number.
    await key.selectOption('id');
    await page.getByText('records with the same id are replaced').waitFor();
    await key.selectOption('');
    await page.getByRole('button', { name: 'Run Resolution' }).click();
    await page.getByRole('button', { name: 'Import Another File' }).click();
  }
  await search(page, 'family', 'Lombardi');
  // Three files leave two people: Rosa and Emre are kept apart, and the repeated Emre joins the
  // first.
  await page.getByText('Showing 2 of 2 matches').waitFor();
});

it('says that the rest of a file is missing when its deployment takes no more in the middle of an import', async () => {
  const program = await start();
  const { page } = program;
  const north = await createOpenProfile(page, 'North');
  const file = join(folder, 'long.csv');
  // Long enough for the fault to strike while records are still being sent.
  writeFileSync(file, ['given,family', ...Array.from({ length: 20_000 }, (_, n) => `Rosa,Lombardi ${n}`)].join('\n'));
  await chooseImportFile(program, file);
  await page.getByRole('button', { name: 'Run Resolution' }).click();
  // At least one record has to be through, so that the import breaks off in the middle and not at
  // its start.
  await page.getByText(/^[1-9][\d,]* \/ 20,000 records resolved/).waitFor();
  north.faults.graphql = { status: 401, body: '' };
  await page.getByRole('heading', { name: 'Import Not Completed' }).waitFor();
  await page.getByText('The rest of the file is missing in the profile.').waitFor();
});
