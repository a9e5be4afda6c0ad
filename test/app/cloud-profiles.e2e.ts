/*
 * Attaches, renames, edits and transfers one cloud profile through the page, and checks the
 * results in the service's state and through the program's own interface. The tests run in order
 * on one program: the first attaches claimsdb, the second renames it to the name by which all
 * later ones find it, and then other people sign in with other rights. A test run alone would lack
 * the profile or its new name.
 */
import { afterAll, expect, it } from 'vitest';
import { signInAs, startCloudProgram } from './cloud-program.ts';

// Profiles of the cloud account, as people open, name and attach them.

const { program, service, instance, close } = await startCloudProgram({ person: 'u-ida' });
afterAll(close);
const { page } = program;

const button = (name: string) => page.getByRole('button', { name, exact: true });
const row = (name: string) => page.getByRole('row', { name });
const show = (path: string) =>
  page.evaluate((hash) => {
    location.hash = hash;
  }, path);
/**
 * Asks the program instead of reading the form, so it tells what was saved and not what is merely
 * chosen.
 */
const hiddenFields = () =>
  page.evaluate(async () => (await window.vandrel!.external.getGoldenFields('claimsdb')).hidden);

it('attaches a profile of another account by its id, and detaches one that does not exist', async () => {
  await show('/profiles/new');
  await button('Attached').click();
  // The click has put the focus into the id field. "Claims" fails the rule twice, with a capital
  // and with six letters; "claimsdb" further down meets it.
  await page.keyboard.type('Claims');
  await page.keyboard.press('Enter');
  await page.getByText('exactly eight lowercase letters').waitFor();
  // The blanks around the id are cut off: the message and the row name it without them.
  await page.getByLabel('Instance ID').fill(' fyqotzrw ');
  await page.keyboard.press('Enter');
  await page.getByText('no instance fyqotzrw').waitFor();
  await page.getByRole('link', { name: 'Profiles' }).click(); // nothing is unsaved
  await row('fyqotzrw').getByRole('button', { name: 'Edit' }).click();
  await page.getByText('There is no cloud profile with the id fyqotzrw').waitFor();
  await page.getByRole('link', { name: 'Back to Profiles' }).click();
  await row('fyqotzrw').getByRole('button', { name: 'Detach instance' }).click();
  await button('Delete').click();
  await page.getByText('No Profiles Yet').waitFor();

  await show('/profiles/new');
  await button('Attached').click();
  await page.keyboard.type('claimsdb');
  await page.keyboard.press('Enter');
  await row('Claims Archive').getByText('Active').waitFor();
});

it('renames a profile and chooses its fields in one save, and keeps both when the service refuses', async () => {
  await row('Claims Archive').getByRole('button', { name: 'Edit' }).click();
  await page.getByText('Version 3 · deployed').first().waitFor(); // nothing else asks the service any more
  await page.getByRole('button', { name: /^Email/ }).click();
  await page.getByLabel('Name', { exact: true }).fill('Claims 2026');
  // Refuses the next mutation, which is the renaming. The chosen fields must not be saved on their
  // own then, and a second click on the same button has to save both, so the form must have kept
  // them.
  service.answerNext('/graphql', { status: 503 }, 'mutation');
  await button('Save Changes').click();
  await page.getByText('Could not save your changes: HTTP 503').waitFor();
  expect(await hiddenFields()).toEqual([]);
  await button('Save Changes').click();
  await row('Claims 2026').getByText('Active').waitFor();
  expect(service.state.instances[0]).toMatchObject({ id: 'claimsdb', name: 'Claims 2026' });
  expect(await hiddenFields()).toEqual(['email']);
});

it('lets somebody choose the fields of a profile that only others may rename', async () => {
  // Access without the right to rename, given directly in the service's state before she signs in.
  service.state.instances[0]!.access['u-priya'] = 'ANALYST';
  await page.evaluate(() => window.vandrel!.auth.signOut());
  await signInAs(program, 'u-priya');
  await show('/instances/claimsdb/edit');
  await button('Show All').click();
  // The name is unchanged, so this save must not try to rename; the service would refuse that, as
  // it does for "Mine" below.
  await button('Save Changes').click();
  await row('Claims 2026').waitFor();
  expect(await hiddenFields()).toEqual([]);

  await row('Claims 2026').getByRole('button', { name: 'Edit' }).click();
  await page.getByLabel('Name', { exact: true }).fill('Mine');
  await page.keyboard.press('Enter');
  await page.getByText('only a maintainer may change Claims 2026').waitFor();
});

it('asks before an import ends with the session', async () => {
  // Goes as far as the question about the running import. Whether the session ends is decided by
  // the button clicked afterwards.
  const signOut = async () => {
    await page.getByRole('button', { name: /Priya/ }).click();
    await page.getByRole('menuitem', { name: 'Sign Out' }).click();
    await page.getByText('on their way to Claims 2026').waitFor();
  };
  await page.evaluate(() => window.vandrel!.external.connect('claimsdb'));
  // Not awaited here: the promise settles when the import ends, which happens after signing out.
  // Its result is checked at the end.
  const importing = page.evaluate(() => {
    const records = Array.from({ length: 20_000 }, (_, n) => ({ firstName: 'Ada', lastName: `Lund ${n}` }));
    return window.vandrel!.external.submit({ records, source: 'people', importId: 'people' });
  });
  // The import has to be under way before the engine is frozen, or there would be nothing to ask
  // about.
  await expect.poll(() => page.evaluate(() => window.vandrel!.external.importsOfAccount())).toHaveLength(1);
  // A stopped process keeps its connections but answers nothing, so the import cannot finish while
  // the dialogs are open. SIGCONT lets it go on before the result is awaited.
  instance.engine.process.kill('SIGSTOP'); // however long the user takes
  await signOut();
  await button('Stay Signed In').click();
  await signOut();
  await button('Sign Out').click();
  instance.engine.process.kill('SIGCONT');
  // The total still counts all records submitted, although the import was cut short.
  expect(await importing).toMatchObject({ total: 20_000, isCutOff: true });
  await page.getByText('Not signed in').waitFor();
});

it('gives the connected profile away from its own form, and lists it no more', async () => {
  await page.evaluate(() => window.vandrel!.auth.signOut());
  await signInAs(program, 'u-tomas');
  await show('/profiles');
  // Clicking the row connects the profile, so the transfer below gives away the one in use.
  await row('Claims 2026').click();
  await row('Claims 2026').getByText('Active').waitFor();
  await row('Claims 2026').getByRole('button', { name: 'Edit' }).click();
  await button('Transfer Profile').click();
  await page.getByRole('button', { name: /^New Owner/ }).click();
  await page.getByRole('menuitemradio', { name: /Priya/ }).click();
  // The transfer is confirmed by typing the profile's name, which has to be the current one.
  await page.getByRole('dialog').getByRole('textbox').fill('Claims 2026');
  await page.keyboard.press('Enter');
  // Matches both headings on purpose: whichever appears first is compared, so a list that still
  // showed the profile for a moment would fail the test instead of being waited out.
  const list = page.getByRole('heading', { name: /^(Local and External Profiles|No Profiles Yet)$/ });
  expect(await list.innerText()).toBe('No Profiles Yet');
  // Giving the profile away must also end the connection to it.
  expect((await page.evaluate(() => window.vandrel!.external.getState())).status).toBe('idle');
});
