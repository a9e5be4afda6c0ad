/*
 * Decides review cases in the page and checks what becomes of the entities. Each test starts a
 * profile, sends records to its engine so that they form a case or separate entities, and then
 * works through the window like a user. Results are read where they count, from the engine by
 * record id or from the page's own text. Most expectations wait for a text first, because the page
 * learns of changes in the engine a moment later.
 */
import type { Locator, Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { httpQueryCore } from '../../src/main/vandrel/http-query.ts';
import { entityByRecordId } from '../../src/main/vandrel/reconcile.ts';
import { toRecordInput } from '../../src/shared/vandrel-adapters.ts';
import { DISASSEMBLE_DATASET_STRING, submitMutation } from '../../src/shared/vandrel-documents.ts';
import { startProfile, submitOnePerson } from './entity-records.ts';
import type { Program } from './program.ts';
import { shareProgram } from './shared-program.ts';

const startProgram = shareProgram();
let program: Program;

async function start() {
  program = await startProgram();
  const { page } = program;
  const { endpointUrl } = await startProfile(page, 'Customers');
  return { page, endpointUrl };
}

// One rule links them, and their e-mail addresses speak against it.
const phone = { phone: '+49 431 5550142' };
/**
 * There is no phone here on purpose: a test adds it to the records that are to be linked by it.
 */
const anna = { source: 'crm', firstName: 'Anna', lastName: 'Berg', email: 'anna.berg@example.org' };
const namesake = { ...anna, source: 'webshop', email: 'a.berg@fjordmail.example' };

/**
 * Changing the hash moves the page to the entity without loading it anew.
 */
const showEntity = (page: Page, recordId: string) =>
  page.evaluate((id) => (location.hash = `#/exploration?recordId=${id}`), recordId);
const openCase = async (page: Page, name: string) => {
  await page.getByRole('row', { name }).click();
  await page.getByRole('button', { name: 'Apply Decision' }).waitFor();
};

it('takes an entity apart whose link is rejected, and remembers who did it', async () => {
  const { page, endpointUrl } = await start();
  // a1 and a2 share their e-mail address, a1 and b1 the phone. As a2 has no phone, b1 hangs on a1
  // alone, and rejecting that link splits off one record.
  await submitOnePerson(endpointUrl, [
    { ...anna, id: 'a1', ...phone },
    { ...anna, id: 'a2' },
    { ...namesake, id: 'b1', ...phone },
  ]);
  await page.getByRole('button', { name: /^Review/ }).click(); // it opens once the engine's queue is known
  await page.getByText('Peels off 1 record').waitFor();
  await openCase(page, 'Anna Berg');
  // Nothing has been decided yet, so there is nothing to apply.
  expect(await page.getByRole('button', { name: 'Apply Decision' }).isDisabled()).toBe(true);
  await page.getByRole('button', { name: 'Reject' }).click();
  await page.getByPlaceholder('Note for the audit trail (optional)').fill('Two sisters');
  await page.getByRole('button', { name: 'Apply Decision' }).click();
  await page.getByText('Splitting the rejected joins.').waitFor();
  await page.getByText('Nothing to review.').waitFor();

  // Promise.all keeps the order of the ids, so the first group is that of a1. The record ids are
  // sorted because their order in an entity doesn't matter here.
  const groups = await Promise.all(['a1', 'b1'].map((id) => entityByRecordId(endpointUrl, id)));
  expect(groups.map((entity) => entity?.recordIds.toSorted())).toEqual([['a1', 'a2'], ['b1']]);
  // a2 was on neither side of the rejected link, yet its entity has to tell of the decision. The
  // record on the other side is no longer in it, which the text below points out.
  await showEntity(page, 'a2');
  const decision = page.locator('.vr-row', { hasText: 'Two sisters' });
  await decision.waitFor();
  expect(await decision.textContent()).toMatch(/This computer.*Rejected.*\(not in this entity\)/);
  expect(program.pageErrors).toEqual([]);
});

it('follows in the open queue what records bring and take with them', async () => {
  const { page, endpointUrl } = await start();
  // The queue is opened while it is empty and isn't opened again, so the rows below have to come
  // and go by themselves.
  await page.getByRole('button', { name: /^Review/ }).click();
  await page.getByText('Nothing to review.').waitFor();
  await submitOnePerson(endpointUrl, [
    { ...anna, id: 'a1', ...phone },
    { ...namesake, id: 'b1', ...phone },
  ]);
  const row = page.getByRole('row', { name: /^Anna Berg/ });
  await row.getByText('2', { exact: true }).waitFor();
  // a1 is sent a second time and stays one record, so the count goes from 2 to 3 and not to 4.
  await submitOnePerson(endpointUrl, [
    { ...anna, id: 'a1', ...phone },
    { ...anna, id: 'a2', ...phone },
  ]);
  await row.getByText('3', { exact: true }).waitFor();
  // Without b1 the rest agree on their e-mail address, and the case goes without a decision.
  const input = { recordIDs: ['b1'], meta: { user: 'Ida', reason: 'test' } };
  await httpQueryCore(endpointUrl, DISASSEMBLE_DATASET_STRING, { input });
  await page.getByText('Nothing to review.').waitFor();
  expect(program.pageErrors).toEqual([]);
});

it('shows whether a company is a GmbH or an AG, which may be all that tells two apart', async () => {
  const { page } = await startProgram();
  const { endpointUrl } = await startProfile(page, 'Suppliers', 'company');
  const address = { street: 'Werftstr.', houseNumber: '5', postalCode: '24103', city: 'Kiel', country: 'DE' };
  // The index becomes the record's id, 0 to 2. Name and address are the same but for the legal
  // form, which the last record lacks.
  for (const [id, form] of ['GmbH', 'AG', ''].entries()) {
    const record = { id: `${id}`, source: 'crm', companyName: `Haselthaler Messtechnik ${form}`, address };
    const input = { records: [toRecordInput(record, 'company')] };
    await httpQueryCore(endpointUrl, submitMutation('company'), { input });
  }
  await page.getByRole('button', { name: /^Review/ }).click();
  await openCase(page, 'Haselthaler Messtechnik');
  const names = page.getByRole('row', { name: /^Company Name/ });
  // The form has to stand right behind the name; a row with the bare name would not do.
  expect(await names.textContent()).toMatch(/Messtechnik (GmbH|AG)/);
});

it('goes from case to case with the question in sight, and says whose the last outcome is', async () => {
  const { page, endpointUrl } = await start();
  // The index ends the phone number, 5550140 for Berg and 5550141 for Sund, so each name makes a
  // case of its own. Within a pair the e-mail addresses differ.
  for (const [at, lastName] of ['Berg', 'Sund'].entries()) {
    const person = { source: 'crm', firstName: 'Anna', lastName, phone: `+49 431 555014${at}` };
    const records = ['old', 'new'].map((id) => ({ ...person, id: lastName + id, email: `${id}@example.org` }));
    await submitOnePerson(endpointUrl, records);
  }
  const outcomeOf = (name: string) => page.getByRole('status').getByText(new RegExp(`^${name}.* · Join confirmed`));
  // Measured from the top of the window: what has been scrolled out above it has a negative y.
  const topOf = async (locator: Locator) => (await locator.boundingBox())!.y;
  await page.setViewportSize({ width: 1440, height: 900 });
  await page.getByRole('button', { name: /^Review/ }).click();
  await openCase(page, 'Anna Berg');
  // The second case isn't opened by hand: applying the first decision has to lead there.
  for (const name of ['Anna Berg', 'Anna Sund']) {
    await page.getByRole('heading', { name }).waitFor();
    // The keys below count from the question, so it must have the focus before the first Tab.
    await page.locator('.vr-review-question:focus').waitFor();
    const reject = await page.getByRole('button', { name: 'Reject' }).boundingBox();
    const bar = await topOf(page.getByRole('button', { name: 'Apply Decision' }));
    // Reject has to end above the bar: at y 500 with a height of 40 it reaches 540, and the bar
    // must begin below that. Otherwise the bar would cover the choice.
    expect(reject!.y + reject!.height).toBeLessThan(bar);
    if (name === 'Anna Sund') expect(await topOf(outcomeOf('Anna Berg'))).toBeGreaterThan(0);
    // The first Tab reaches the choice that keeps the join, as the outcome Join confirmed shows
    // later; Reject comes one stop after it.
    await page.keyboard.press('Tab');
    await page.keyboard.press('Enter');
    // The window shrinks after the first choice, so the first case is measured at 1440 by 900 and
    // the second at 960 by 600, where room is scarce.
    await page.setViewportSize({ width: 960, height: 600 });
    // The words name the stops on the way and aren't used otherwise. Their number matters: five
    // presses end on Apply Decision, and another stop in between would send Enter elsewhere.
    for (const _next of ['Reject', 'decided', 'note', 'Cancel', 'Apply Decision']) await page.keyboard.press('Tab');
    await page.keyboard.press('Enter');
  }
  await outcomeOf('Anna Sund').waitFor();
  await page.setViewportSize({ width: 1280, height: 800 });
  expect(program.pageErrors).toEqual([]);
});

it('joins entities by hand, but not people born in different years', async () => {
  const { page, endpointUrl } = await start();
  const person = (id: string, firstName: string, members: object = {}) => ({
    id,
    source: 'crm',
    firstName,
    ...members,
  });
  // Sent one by one, the three become entities of their own, and what comes back is the entity's
  // id, which the address and the comparison below take.
  const frida = await submitOnePerson(endpointUrl, [person('f', 'Frida', { dateOfBirth: '1980-03-04' })]);
  // Friederike has no date of birth that could speak against Frida's; Freya's year, 1990,
  // contradicts Frida's 1980.
  const others = [
    await submitOnePerson(endpointUrl, [person('g', 'Friederike')]),
    await submitOnePerson(endpointUrl, [person('h', 'Freya', { dateOfBirth: '1990-05-06' })]),
  ];
  // Goes the whole way from Frida's entity over the comparison to a review, draws an edge between
  // the two records and applies it. What comes of it is left to the caller, as one join succeeds
  // and the other is refused.
  const joinWith = async (entityId: string, firstName: string) => {
    await page.evaluate((id) => (location.hash = `#/exploration?id=${id}`), frida);
    await page.getByRole('button', { name: 'Entity actions' }).click();
    await page.getByRole('menuitem', { name: 'Compare With' }).click();
    await page.getByRole('textbox', { name: 'Entity ID' }).fill(entityId);
    await page.getByRole('button', { name: 'Open comparison' }).click();
    // The document may hold more than one such button; the filter takes the one on screen.
    await page.getByRole('button', { name: 'Comparison actions' }).filter({ visible: true }).click();
    await page.getByRole('menuitem', { name: 'Review These Entities' }).click();
    await page.getByRole('button', { name: 'Open Review' }).click();
    await page.getByRole('button', { name: 'Create Edge' }).click();
    await page.locator('.vr-card:focus-within', { hasText: 'Create Edge' }).waitFor(); // another button has taken its place
    for (const [side, name] of [
      ['A', 'Frida'],
      ['B', firstName],
    ]) {
      await page.getByRole('button', { name: `Choose Record ${side}` }).click();
      await page.keyboard.type(name!);
      // By its name: on a busy machine the others leave the list a moment later.
      await page.getByRole('menu', { name: 'Choose a Record' }).getByRole('menuitem', { name }).click();
    }
    // Choosing both records has to set the new edge to Merge by itself. Applying before that would
    // find no decision.
    await page.getByRole('button', { name: 'Merge', pressed: true }).waitFor();
    await page.getByRole('button', { name: 'Apply Decision' }).click();
  };
  await joinWith(others[0]!, 'Friederike');
  await page.getByText('Joining the kept links.').waitFor();
  // The engine is asked by record, so it doesn't matter which id the joined entity bears.
  expect((await entityByRecordId(endpointUrl, 'f'))?.recordIds.toSorted()).toEqual(['f', 'g']);

  // Frida's entity holds Friederike's record by now, and the year of birth still has to stop the
  // join.
  await joinWith(others[1]!, 'Freya');
  const refusal = page.locator('.vr-notice', {
    hasText: "Frida 1980-03-04 and Freya 1990-05-06 can't be the same person",
  });
  await refusal.waitFor();
  // A refusal must not cost the user the decision: it still counts, and can be changed.
  expect(await page.getByText('1 of 1 decided').isVisible()).toBe(true);
  expect(program.pageErrors).toEqual([]);
});
