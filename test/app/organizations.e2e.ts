/*
 * Tests the organization pages of the program against an account service that runs in this
 * process. A case signs somebody in through a separate browser, acts in the page, and then
 * compares the page with `service.state`, which it may also change directly to play another user.
 * Before each case the state is restored from a copy, and after each one the user is signed out,
 * while program, page and service stay the same. Many cases hold back or refuse the next request
 * to look at the time in between. The last case closes the service for good, so nothing that needs
 * it can come after.
 */
import { type Browser, chromium, type Locator } from 'playwright-core';
import { afterAll, afterEach, beforeEach, expect, it } from 'vitest';
import { findBrowser } from '../../src/main/shell/find-browser.ts';
import { startAccountService } from '../account-service/account-service.ts';
import { UNASSIGNED } from '../account-service/account-state.ts';
import { freePort } from '../free-port.ts';
import { Program } from './program.ts';
import { signIn } from './sign-in.ts';

const service = await startAccountService({ redirectPorts: [await freePort()] });
/**
 * A deep copy, because the cases change members, flags and domains inside the state.
 */
const initialState = structuredClone(service.state);
const browser: Browser = await chromium.launch({ executablePath: findBrowser(), args: ['--no-sandbox'] });
/**
 * The bus address leads nowhere, so the program finds no session bus, whatever the machine offers.
 */
const program = await Program.start({ env: { ...service.env, DBUS_SESSION_BUS_ADDRESS: 'unix:path=/nowhere' } });
const { page } = program;
afterAll(async () => {
  await program.remove();
  await browser.close();
  service.close();
});

/**
 * Looked up at each call: the state gets new objects before every case, and a reference kept from
 * an earlier one would point to data that the service no longer uses.
 */
const organization = (id: string) => service.state.organizations.find((one) => one.id === id);
/**
 * Without `exact` a name also matches as a part of a longer one: "Role" would find "Role on Priya
 * Velanganni" too.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const field = (name: string) => page.getByRole('textbox', { name, exact: true });

/**
 * The page is chosen before signing in, so it first appears signed out and has to fill itself once
 * the account is there.
 */
async function open(person: string, path: string): Promise<void> {
  await show(path);
  await signIn(program, browser, person);
}
/**
 * Only the hash changes, so the page is not loaded again and keeps what it holds in memory.
 */
const show = (path: string) =>
  page.evaluate((hash) => {
    location.hash = hash;
  }, path);

/**
 * Waits for one element that fits both locators, that is, until this very element has the focus.
 */
const focused = (element: Locator) => element.and(page.locator(':focus')).waitFor();

/** Whether nothing of it is cut off, as it is by a table that is scrolled sideways. */
const isInView = (element: Locator) =>
  element.evaluate(
    (shown) =>
      new Promise<boolean>((resolve) => {
        // An observer reports once soon after it starts, even if nothing moves. The ratio is 1
        // only if no scrolling ancestor and no edge of the window cuts off a part.
        new IntersectionObserver(([entry]) => resolve(entry?.intersectionRatio === 1)).observe(shown);
      }),
  );

beforeEach(() => {
  // Assigns into the existing object, which the service goes on using. The copy is cloned again
  // each time, or the first case to change something would spoil it for the rest.
  Object.assign(service.state, structuredClone(initialState));
});
afterEach(async () => {
  // Signing out by the interface works from whichever page a case ends on. The wait keeps the next
  // case from starting while the old account is still shown.
  await page.evaluate(() => window.vandrel!.auth.signOut());
  await page.getByText('Not signed in').waitFor();
});

it('leads from an invitation to the organization, and back to where the user was', async () => {
  // Starts at the preferences because the button at the end must lead back there, not to some
  // fixed page.
  await open('Clara', '/preferences');
  await page.getByRole('button', { name: /Clara Winter/ }).click();
  await page.getByRole('menuitem', { name: 'Organizations' }).click();
  const invitations = page.getByRole('heading', { name: '1 Pending Invitation' });
  await invitations.waitFor();
  await expect.poll(() => page.getByText('No Organization', { exact: true }).isVisible()).toBe(true);
  expect(await page.getByTitle('Activate an organization first.').first().isDisabled()).toBe(true);
  await button('Accept').dblclick();
  await page.getByRole('row', { name: /Nordhaf Group/ }).waitFor();
  // The double click must send one request. Nothing here clears the list of requests, so the count
  // holds only while no earlier case accepts an invitation.
  expect(service.requests.filter(({ body }) => body.includes('AmbletAcceptInvitation'))).toHaveLength(1);
  await invitations.waitFor({ state: 'detached' });
  await page.getByRole('link', { name: 'Members' }).waitFor(); // the organization is active by now
  await page.keyboard.press('2');
  await page.getByRole('heading', { name: 'Nordhaf Group' }).waitFor();
  expect(await page.getByRole('link', { name: 'Events' }).count()).toBe(0);
  await button('Back to Amblet').click();
  await page.getByRole('heading', { name: 'Appearance' }).waitFor();
});

it('says why an invitation can’t be accepted that was revoked meanwhile, and shows a time that it can’t read', async () => {
  const { invitations } = organization('o-nordhaf')!;
  // Set before signing in, so that the page reads it as it loads.
  invitations[0]!.invited = 'yesterday';
  await open('Clara', '/organizations');
  await page.getByText('invited yesterday').waitFor();
  // Empties the service's own array while the page still shows the invitation, as if it had been
  // revoked elsewhere.
  invitations.length = 0;
  await button('Accept').click();
  await page.getByText('The invitation could not be answered: the invitation was revoked').waitFor();
  await button('Accept').waitFor({ state: 'detached' });
  // The reason must outlast the invitation and its button, or the user would see the entry vanish
  // without a word.
  expect(await page.getByText('The invitation could not be answered').isVisible()).toBe(true);
});

it('invites somebody by keyboard alone, tells why it could not, and takes the invitation back', async () => {
  await open('Tomas', '/organizations/members/invite');
  // No account has this misspelt address. The second try has the right one with blanks around it,
  // which must not matter.
  await field('Email Address').fill('lena@fjordmark.exampel');
  await page.keyboard.press('Enter');
  await page.getByText('The invitation could not be sent: no account uses this address').waitFor();
  await field('Email Address').fill(' lena@fjordmark.example ');
  await page.keyboard.press('Enter');
  await page.getByText('3 members').waitFor();
  // One invitation was there before, so the new one makes two, and revoking it leads back to one.
  await page.getByText('2 invited').waitFor();

  await page.getByRole('row', { name: /lena@fjordmark/ }).focus();
  await page.keyboard.press('Enter');
  await button('Revoke Invitation').click();
  // Refuses the next mutation only. The dialog has to stay open with its reason, as the same
  // button is pressed again for the second try.
  service.answerNext('/graphql', { status: 503 }, 'mutation');
  await page.getByRole('dialog').getByRole('button', { name: 'Revoke Invitation' }).click();
  await page.getByText('The invitation could not be revoked:').waitFor();
  await page.getByRole('dialog').getByRole('button', { name: 'Revoke Invitation' }).click();
  await page.getByText('1 invited').waitFor();
});

it('changes a role by keyboard alone in the smallest window, also when the first try is refused', async () => {
  await page.setViewportSize({ width: 960, height: 600 });
  await open('Tomas', '/organizations/members');
  await page.getByRole('row', { name: /Bram/ }).waitFor();
  await button('Last Active').focus();
  await page.keyboard.press('Tab');
  // The focus comes from the last column's heading, for which a narrow table may be scrolled
  // sideways. Moving on to the row must bring the name at its start fully into view.
  await expect.poll(() => isInView(page.getByText('Bram Oosterveld'))).toBe(true);
  await page.keyboard.press('Enter');
  await button('Save Changes').waitFor(); // the list has a "Role" to sort by
  await button('Role').first().focus();
  await page.keyboard.press('Enter');
  await focused(page.getByRole('menuitemradio', { name: /^Viewer/ }));
  // Typing a letter moves to the option that begins with it, here from Viewer to Engineer.
  await page.keyboard.type('E');
  await page.keyboard.press('Enter');
  service.answerNext('/graphql', { status: 503 }, 'mutation');
  await button('Save Changes').focus();
  await page.keyboard.press('Enter');
  await page.getByText('The changes could not all be saved:').waitFor();
  // The focus must survive the refused save, since the next Enter relies on it to try again.
  await focused(button('Save Changes'));
  await page.keyboard.press('Enter');
  await page.getByRole('row', { name: /Bram.*Engineer/ }).waitFor();
  // The page is shared, so the next case would otherwise run in the small window.
  await page.setViewportSize({ width: 1280, height: 720 });
});

it('saves a member up to what is refused, keeps the rest for another try, and removes the member', async () => {
  await open('Tomas', '/organizations/members/u-bram');
  await button('Role').first().click();
  await page.getByRole('menuitemradio', { name: /^Engineer/ }).click();
  await page.getByRole('checkbox', { name: /Partner Directory/ }).check();
  // Two answers are lined up: the settled promise lets the first mutation through, the 503 refuses
  // the second. The role is sent first and is saved, while the access to the profile is left over.
  service.answerNext('/graphql', Promise.resolve(), 'mutation');
  service.answerNext('/graphql', { status: 503 }, 'mutation');
  await button('Save Changes').click();
  await page.getByText('The changes could not all be saved:').waitFor();
  const partners = () => service.state.instances.find(({ id }) => id === 'partners')?.access;
  expect(organization('o-nordhaf')?.members.at(-1)).toMatchObject({ personId: 'u-bram', role: 'ENGINEER' });
  expect(partners()).not.toHaveProperty('u-bram');
  // Nothing is entered again: the kept rest must be sent by the second click.
  await button('Save Changes').click();
  await page.getByRole('row', { name: /Bram.*Engineer/ }).click();
  expect(partners()).toHaveProperty('u-bram');

  await button('Remove From Organization').click();
  // A blank in front and other capitals are still accepted as the member's address.
  await page.keyboard.type(' BRAM@oosterveld.example');
  // The list of members is read anew before the profiles are.
  const profiles = Promise.withResolvers<void>();
  // Holds back the reading of the profiles, so the page stays for a while with a member list that
  // no longer has Bram.
  service.answerNext('/graphql', profiles.promise, 'AmbletOrganizationInstances');
  // Remembers how many requests there were, so that only those made after the removal are
  // searched.
  const asked = service.requests.length;
  await page.keyboard.press('Enter');
  const isAsked = () => service.requests.slice(asked).some(({ body }) => body.includes('AmbletOrganizationInstances'));
  await expect.poll(isAsked).toBe(true);
  // The notice would be wrong for somebody who has just removed the member. Its absence is shown
  // by the wait running into its timeout of one second.
  const missed = page.getByText('does not belong to the organization any more').waitFor({ timeout: 1000 });
  await expect(missed).rejects.toThrow('Timeout');
  profiles.resolve();
  await page.getByText('2 members').waitFor();
});

it('takes no edits while it saves, and nobody back who has gone on meanwhile', async () => {
  await open('Tomas', '/organizations/members/u-bram');
  await page.getByRole('checkbox', { name: /Partner Directory/ }).check();
  // The promise keeps the save unanswered until it is resolved, which leaves time to act while it
  // runs.
  const answer = Promise.withResolvers<void>();
  service.answerNext('/graphql', answer.promise, 'mutation');
  await button('Save Changes').click();
  const claims = page.getByRole('checkbox', { name: /Claims Archive/ });
  // `force` skips Playwright's wait for an enabled element. The click is really made, and the box
  // must stay checked all the same.
  await claims.click({ force: true });
  expect(await claims.isChecked()).toBe(true);
  await show('/organizations/settings');
  await field('Name').fill('Nordhaf AB');
  // The wait begins before the answer is let go, so a jump to the member list would be noticed
  // even if it came at once. The timeout is the good outcome.
  const takenBack = page.waitForFunction(() => location.hash.endsWith('/members'), null, { timeout: 1000 });
  answer.resolve();
  await expect(takenBack).rejects.toThrow('Timeout');
  expect(await field('Name').inputValue()).toBe('Nordhaf AB');
  await button('Save Changes').click();
  await page.getByRole('row', { name: /Nordhaf AB/ }).waitFor();
  // The save that was left behind has still reached the service.
  expect(service.state.instances.find(({ id }) => id === 'partners')?.access).toHaveProperty('u-bram');
});

it('tells what was refused after its page was left', async () => {
  await open('Tomas', '/organizations/members/u-bram');
  await page.getByRole('checkbox', { name: /Partner Directory/ }).check();
  const answer = Promise.withResolvers<void>();
  service.answerNext('/graphql', answer.promise, 'mutation');
  await button('Save Changes').click();
  await show('/organizations/events');
  await page.getByRole('heading', { name: 'Nordhaf Group' }).waitFor();
  // Bram is the last in the list. Taking him out while the request is held makes the service
  // refuse the change once it goes on.
  organization('o-nordhaf')!.members.pop();
  answer.resolve();
  await page.getByText('This answer came after you had left “Bram Oosterveld”.').waitFor();
  await page.getByText('u-bram is no member of Nordhaf Group').waitFor();
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });

  await show('/organizations/settings');
  await field('Name').fill('Nordhaf AB');
  const later = Promise.withResolvers<void>();
  service.answerNext('/graphql', later.promise, 'mutation');
  await button('Save Changes').click();
  // Now the account changes while a save is running. Lena must hear nothing of an answer that was
  // meant for Tomas.
  await page.evaluate(() => window.vandrel!.auth.signOut());
  await signIn(program, browser, 'Lena');
  const told = page.getByText('This answer came after').waitFor({ timeout: 1000 });
  later.resolve();
  // Here, too, the timeout shows that no message came.
  await expect(told).rejects.toThrow('Timeout');
});

it('takes nobody back who has left a running removal, and their edits with them', async () => {
  await open('Tomas', '/organizations/members/u-bram');
  await button('Remove From Organization').click();
  await page.keyboard.type('bram@oosterveld.example');
  const answer = Promise.withResolvers<void>();
  service.answerNext('/graphql', answer.promise, 'mutation');
  await page.keyboard.press('Enter');
  await show('/organizations/settings'); // as an agent does, or the way back of a mouse
  await field('Name').fill('Nordhaf AB');
  const takenBack = page.waitForFunction(() => location.hash.endsWith('/members'), null, { timeout: 1000 });
  answer.resolve();
  await expect(takenBack).rejects.toThrow('Timeout');
  // Two of three members are left: the removal was carried out although its page had been left.
  expect(organization('o-nordhaf')?.members).toHaveLength(2);
  // Drops the typed name, because a page with unsaved edits can ask before it is left.
  await page.getByRole('link', { name: 'Cancel' }).click();
});

it('attaches a profile once at a double click, and knows of it after a restart', async () => {
  await open('Ida', '/organizations');
  await page.getByRole('row', { name: /Kestrel Mutual/ }).click();
  await page.getByRole('link', { name: 'Profiles' }).click();
  await page.getByRole('row', { name: /Kestrel Claims/ }).click();
  await button('Attach Profile').dblclick();
  await page.getByText('The instance was attached, but connecting to it failed').waitFor();
  // Loading the page again drops its memory, so the title below can only come from what was
  // stored.
  await page.reload();
  await page.getByTitle('This profile is attached already.').waitFor();
  // The attachment is kept by the program and not in the service's state, so restoring that state
  // would not undo it for later cases.
  await page.evaluate(() => window.vandrel!.saas.attached.remove('kestrels'));
});

it('saves a profile up to what is refused, and tries what is left', async () => {
  const { members } = organization('o-nordhaf')!;
  // Lena has to be a member before the page is read, or there would be no checkbox for her.
  members.push({ personId: 'u-lena', role: 'ENGINEER', joined: '2026-12-01T09:00:00Z' });
  await open('Tomas', '/organizations/profiles');
  await page.getByRole('row', { name: /Claims Archive/ }).click();
  await page.getByTitle('Rename this profile').click();
  await field('Name').fill('Claims');
  await page.keyboard.press('Enter');
  await page.getByTitle('Rename this profile').click();
  // This second renaming is not confirmed with Enter. Saving must take the open field as it is,
  // without the blanks: "Claims 2026".
  await field('Name').fill(' Claims 2026 ');
  await page.getByRole('checkbox', { name: 'Give Bram Oosterveld access' }).uncheck();
  await button('Protected').click();
  await page.getByRole('menuitemradio', { name: /^Protected/ }).click();
  await button('Role on Priya Velanganni').click();
  await page.getByRole('menuitemradio', { name: /^Analyst/ }).click();
  await page.getByRole('checkbox', { name: 'Give Lena Ostrow access' }).check();
  // Bram is at index 2. The page doesn't know that he is gone and still sends the change to his
  // access, which the service refuses.
  members.splice(2, 1); // somebody else removes Bram

  // The prompt saves, too: why it could not, stands far below what the window shows.
  await page.locator('main').evaluate((main) => main.scrollTo(0, 0));
  // Leaving with unsaved edits opens the prompt, whose button saves in the same way as the one on
  // the page.
  await page.getByRole('link', { name: 'Members' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Save Changes' }).click();
  const refusal = page.getByText('The changes could not all be saved: u-bram is no member of Nordhaf Group');
  await refusal.waitFor();
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await expect.poll(() => isInView(refusal)).toBe(true);
  const claims = () => service.state.instances.find(({ id }) => id === 'claimsdb');
  // Name, protection and Priya's role were sent before the refused change and are saved. Lena's
  // access comes after it and has to wait for the next try.
  expect(claims()).toMatchObject({ name: 'Claims 2026', isProtected: true, access: { 'u-priya': 'ANALYST' } });
  expect(claims()?.access).not.toHaveProperty('u-lena');
  await page.getByRole('heading', { name: 'Claims 2026' }).waitFor();
  await button('Save Changes').click();
  await page.getByRole('row', { name: /Claims 2026.*Protected/ }).waitFor();
  expect(claims()?.access).toHaveProperty('u-lena');
});

it('takes access from one member at a double click, though the next one moves up meanwhile', async () => {
  await open('Tomas', '/organizations/profiles/claimsdb');
  await button('Assigned').click();
  const bram = page.getByRole('checkbox', { name: 'Give Bram Oosterveld access' });
  // The place is measured while Bram's row is still there, as the second click must go to the same
  // spot once the next row has moved into it.
  const { x, y } = (await bram.boundingBox())!;
  await page.mouse.click(x + 8, y + 8);
  await bram.waitFor({ state: 'detached' });
  // The second half of the double click is made by hand, with a click count of 2, so that it
  // surely comes after the row has gone. `dblclick` would leave that to chance.
  await page.mouse.move(x + 8, y + 8);
  await page.mouse.down({ clickCount: 2 });
  await page.mouse.up({ clickCount: 2 });
  await button('Save Changes').click();
  await page.getByRole('row', { name: /Claims Archive/ }).waitFor();
  const { access } = service.state.instances.find(({ id }) => id === 'claimsdb')!;
  // Only Bram is missing; a second click that counted would have taken the access of the one who
  // moved up.
  expect(Object.keys(access).sort()).toEqual(['u-priya', 'u-tomas']);
});

it('moves a profile, sets its options and protects it in one save', async () => {
  const partners = () => service.state.instances.find(({ id }) => id === 'partners')!;
  // Gives the profile one option that differs from its default, so there is something to reset.
  Object.assign(partners(), { access: { 'u-tomas': null }, flags: { coreVersion: '7.3.0' } });
  await open('Tomas', '/organizations/profiles/partners');
  const choose = async (name: string, option: RegExp) => {
    await button(name).click();
    await page.getByRole('menuitemradio', { name: option }).click();
  };
  await page.getByText('a value other than the default for Engine Version').waitFor();
  await button('Reset').click();
  await choose('AWS Account', /^dedicated/);
  await choose('Nightly Backup', /^Off/);
  await choose('Protected', /^Protected/);
  // 0 is just below the allowed range of 1 to 365, so the hint appears and saving is blocked until
  // the 7 is entered.
  await field('Log Retention').fill('0');
  await page.getByText('Enter a whole number from 1 to 365.').waitFor();
  expect(await button('Save Changes').isDisabled()).toBe(true);
  await field('Log Retention').fill('7');
  await button('Save Changes').click();
  await page.getByRole('row', { name: /Partner Directory.*Protected/ }).waitFor();
  expect(partners()).toMatchObject({ awsAccount: 'dedicated', awsRegion: 'eu-central-1', isProtected: true });
  // The comparison is exact: `coreVersion` has to be gone after the reset and not merely be set to
  // the default.
  expect(partners().flags).toEqual({ nightlyBackup: false, logDays: 7 });

  // While it is protected it takes no options: the protection goes first.
  await page.getByRole('row', { name: /Partner Directory/ }).click();
  await choose('Protected', /^Not Protected/);
  await field('Log Retention').fill('14');
  await button('Save Changes').click();
  await page.getByRole('row', { name: /Partner Directory/ }).waitFor();
  expect(partners()).toMatchObject({ isProtected: false, flags: { logDays: 14 } });
});

it('gives the connected profile away by keyboard alone, and leaves it', async () => {
  const claims = () => service.state.instances.find(({ id }) => id === 'claimsdb')!;
  // A profile in this state can't be transferred, which gives the first refusal below. The address
  // has no server behind it, so connecting is sure to fail.
  Object.assign(claims(), { state: 'IN_PROGRESS', apiUrl: 'http://127.0.0.1:9/graphql' });
  await open('Tomas', '/organizations/profiles/claimsdb');
  // Connects when given 'connect' and otherwise only reads the state, so the last check doesn't
  // start a connection itself.
  const connection = (change?: 'connect') =>
    page.evaluate(async (isNew) => {
      const { external } = window.vandrel!;
      return (isNew ? await external.connect('claimsdb') : await external.getState()).status;
    }, change);
  expect(await connection('connect')).toBe('failed');
  await button('Transfer Profile').focus();
  await page.keyboard.press('Enter');
  await page.keyboard.press('Enter');
  await page.getByPlaceholder('Search, or type an email address').fill('clara@winter.example');
  await page.getByText('This user is not a member of the organization that has the profile.').waitFor();
  await page.keyboard.press('Escape');
  // The search takes capitals for small letters and finds Priya, who is a member, unlike Clara
  // before.
  await page.keyboard.type('PRIYA');
  await page.keyboard.press('Enter');
  await page.keyboard.press('Enter');
  await page.keyboard.press('Tab');
  // Two blanks between the words still count as the profile's name.
  await page.keyboard.type('Claims  Archive');
  await page.keyboard.press('Enter');
  await page.getByText('The profile could not be transferred: Claims Archive is being deployed').waitFor();
  claims().state = 'READY';
  // The dialog is still open with everything entered, so Enter alone sends the transfer again.
  await page.keyboard.press('Enter');
  await page.getByRole('row', { name: /Partner Directory/ }).waitFor();
  expect(await page.getByRole('row', { name: /Claims Archive/ }).count()).toBe(0);
  expect(claims().ownerId).toBe('u-priya');
  // The connection stood at 'failed'. Giving the profile away has to end it and not leave it
  // behind for a profile that is no longer there.
  expect(await connection()).toBe('idle');
});

it('keeps what is edited while somebody else changes the organization, and turns nothing back', async () => {
  await open('Ida', '/organizations');
  await page.getByRole('row', { name: /Nordhaf Group/ }).click();
  await page.getByRole('link', { name: 'Settings' }).first().click();
  await field('Name').fill('Nordhaf AB');
  await button('Add Domain').click();
  await page.keyboard.type('mail.example');
  // Somebody else adds a domain after the page was read. Sending the page's own list as a whole
  // would delete it again.
  organization('o-nordhaf')?.domains.push('nordhaf-logistik.example');

  await button('Save Changes').click();
  await page.getByText('The settings could not be saved: mail.example belongs to a public mail provider').waitFor();
  // The name is already saved although the domain was refused, so the settings are not taken all
  // or nothing.
  await page.getByRole('heading', { name: 'Nordhaf AB' }).waitFor();
  const domains = field('Email Domains');
  // The foreign domain is slotted in before the refused one, which stays in its field to be
  // corrected.
  await expect
    .poll(() => domains.evaluateAll((inputs) => inputs.map((input) => (input as HTMLInputElement).value)))
    .toEqual(['nordhaf.example', 'nordhaf-logistik.example', 'mail.example']);
  await domains.last().fill('nordhaf-dach.example');
  await button('Save Changes').click();
  await page.getByRole('row', { name: /Nordhaf AB/ }).waitFor();
  expect(organization('o-nordhaf')).toMatchObject({
    name: 'Nordhaf AB',
    domains: ['nordhaf.example', 'nordhaf-logistik.example', 'nordhaf-dach.example'],
  });
});

it('creates an organization, and deletes it once its name is typed', async () => {
  await open('Ida', '/organizations/new');
  await page.getByRole('link', { name: 'Members' }).waitFor();
  await page.reload(); // another one is active from the start
  await page.getByRole('link', { name: 'Members' }).waitFor();
  // The doubled blank, the @ and the capital must not get in the way; the name is stored with a
  // single blank, as the deletion below expects it.
  await field('Name').fill('Fjordmark  Logistics');
  await field('Email Domains').fill('@Fjordmark.example');
  await page.keyboard.press('Enter');
  await page.getByRole('row', { name: /Fjordmark.*Active/ }).waitFor();
  await show('/organizations/settings');
  await button('Delete Organization').click();
  await page.keyboard.type('fjordmark logistics');
  const confirm = page.getByRole('dialog').getByRole('button', { name: 'Delete Organization' });
  // Small letters are not enough to confirm here: the name has to be typed as it is written.
  expect(await confirm.isDisabled()).toBe(true);
  await page.getByRole('dialog').getByRole('textbox').fill('Fjordmark Logistics');
  await page.keyboard.press('Enter');
  await page.getByRole('row', { name: /Nordhaf Group/ }).waitFor();
  await expect.poll(() => page.getByText('Fjordmark').count()).toBe(0);
});

it('lists the profiles that somebody may see, with their owners where these are others', async () => {
  // Adds the organization for profiles without one. The next restored state is without it again.
  service.state.organizations.push(UNASSIGNED);
  await open('Bram', '/organizations/profiles');
  await page.getByRole('row', { name: /Claims Archive.*Viewer/ }).waitFor();
  await page.getByText('Showing 1 of 1 profile').waitFor();
  // Bram sees no more than his own access, so columns on owners and members would have nothing to
  // tell him.
  expect(await page.getByRole('columnheader', { name: /Owner|Members/ }).count()).toBe(0);
  await page.getByRole('row', { name: /Claims Archive/ }).click();
  await page.getByText('For how many days logs are kept.').waitFor();
  expect(await field('Log Retention').count()).toBe(0); // Bram could not save it
  await page.evaluate(() => window.vandrel!.auth.signOut());
  await signIn(program, browser, 'Ida');
  await show('/organizations');
  await page.getByRole('row', { name: /Unassigned/ }).click();
  await page.getByRole('link', { name: 'Profiles' }).click();
  await page.getByRole('row', { name: /Trials.*Priya Velanganni/ }).waitFor();
});

it('reads the log page by page, and leads to what still exists', async () => {
  const { events } = organization('o-nordhaf')!;
  const oldest = events.at(-1)!;
  // Copies the oldest event 50 times with falling times, from second 59 down to 10, which keeps
  // the log ordered from new to old. With the 3 events there before, that makes 53: one page of 50
  // and a rest of 3.
  for (let age = 1; age <= 50; age++) events.push({ ...oldest, id: `e-${age}`, time: `2025-01-01T00:00:${60 - age}Z` });
  await open('Tomas', '/organizations/events');
  await page.getByRole('row', { name: /Billing contact changed.*Tomas.*Nordhaf Group.*contact: invoices/ }).waitFor();
  await page.getByText('Showing 50 of 50 events · filters and sorting apply to the events loaded so far').waitFor();
  await button('Load older events').dispatchEvent('click'); // scrolling there would load them, too
  await page.getByText('Showing 53 of 53 events · the whole log is loaded').waitFor();

  await page.getByPlaceholder('Filter events…').fill('code=MEMBER_REMOVED');
  await page.keyboard.press('Enter');
  // The filter works on all 53 loaded events, so the total stays and only the first number falls.
  await page.getByText('Showing 1 of 53 events').waitFor();
  // The person who was removed has no page any more and is shown without a link, while Tomas, who
  // still exists, has one.
  expect(await page.getByRole('link', { name: 'Sunniva Brekkhus' }).count()).toBe(0);
  await page.getByRole('link', { name: 'Tomas Ekdahlen' }).click();
  await page.getByRole('heading', { name: 'Tomas Ekdahlen' }).waitFor();
});

// Each row names who signs in, the address opened directly, and the notice expected in place of
// the page. All three also fill the title.
it.each([
  ['Bram', '/organizations/events', 'Only an administrator of this organization can read its log.'],
  ['Bram', '/organizations/members/invite', 'Only organization admins and Vandrel admins can invite members.'],
  ['Tomas', '/organizations/new', 'Only Vandrel admins can create an organization.'],
  ['Tomas', '/organizations/members/invitations/u-priya', 'This invitation does not exist any more.'],
  ['Lena', '/organizations/settings', 'No organization is active.'],
  [
    'Bram',
    '/organizations/profiles/partners',
    'This profile does not belong to the organization, or you cannot see it.',
  ],
  ['Bram', '/organizations/profiles/claimsdb', 'Only organization admins see who else has access to this profile.'],
])('says to %s at %s: %s', async (person, path, notice) => {
  await open(person, path);
  await page.getByText(notice).waitFor();
});

it('shows one account nothing of the other', async () => {
  await open('Bram', '/organizations/members');
  await page.getByRole('row', { name: /Priya/ }).waitFor();
  expect(await page.getByRole('columnheader', { name: 'Profiles' }).count()).toBe(0);
  // The accounts change without loading the page again, so anything still held in memory from
  // Bram's visit would show up for Lena.
  await page.evaluate(() => window.vandrel!.auth.signOut());
  await page.getByText('Sign in to see the organizations you belong to.').waitFor();
  await signIn(program, browser, 'Lena');
  await page.getByText('No organization is active.').waitFor();
  expect(await page.getByText('Nordhaf').count()).toBe(0);
});

it('keeps what was read when the connection is lost, and says what it could not read', async () => {
  await open('Priya', '/organizations/members');
  await page.getByRole('row', { name: /Bram/ }).waitFor();
  // From here on no request is answered, and what the page still shows must come from what it has
  // read before.
  service.close();
  await show('/organizations');
  await page.getByRole('row', { name: /Nordhaf Group/ }).waitFor();
  await show('/organizations/members');
  // Waits until the new attempt to read has failed. Only then does the row below prove that the
  // failure did not clear the list.
  await expect.poll(() => program.pageErrors.join()).toContain('Failed to read saas');
  await page.getByRole('row', { name: /Bram/ }).waitFor();
  // Loading again empties the memory. With nothing to fall back on, the page has to say so and
  // offer another try.
  await page.reload();
  await page.getByText('The members could not be loaded.').waitFor();
  await button('Try Again').waitFor();
});
