/*
 * Checks that a claim on a review case ends with the work on it: when its tab closes, the profile
 * changes, the review is cancelled or the program is killed. Before each test a new program gets
 * two records that make one case, and the page opens and so claims it. The tests then act in the
 * page or on the process and count the claimed cases at the engine itself. They share program,
 * endpointUrl and profileId, which have to be set again when a program or an engine is replaced.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { httpQueryCore } from '../../src/main/vandrel/http-query.ts';
import { entityByRecordId } from '../../src/main/vandrel/reconcile.ts';
import type { ReviewCase, ReviewCasesPage } from '../../src/renderer/review/engine.ts';
import { FULL_SURFACE, reviewDocuments } from '../../src/shared/review-query.ts';
import { startProfile, submitOnePerson } from './entity-records.ts';
import { Program } from './program.ts';

const documents = reviewDocuments(FULL_SURFACE);
/**
 * Name and phone are the same for both records and the e-mail addresses differ, which leaves the
 * pair to a person's decision. What members holds wins over the defaults, as it is spread last.
 */
const anna = (id: string, members: object = {}) => ({
  id,
  source: 'crm',
  firstName: 'Anna',
  lastName: 'Berg',
  phone: '+49 431 5550142',
  ...members,
});

let program: Program;
let endpointUrl: string;
let profileId: string;
beforeEach(async () => {
  program = await Program.start();
  // Without the parentheses the opening brace would begin a block and not an assignment.
  ({ endpointUrl, profileId } = await startProfile(program.page, 'Customers'));
  await submitOnePerson(endpointUrl, [
    anna('a1', { email: 'anna.berg@example.org' }),
    anna('b1', { email: 'a.berg@fjordmail.example' }),
  ]);
  await openCase();
});
afterEach(() => program.remove());

async function openCase(): Promise<void> {
  const { page } = program;
  await page.getByRole('navigation').getByText('Review').click();
  await page.getByRole('row', { name: 'Anna Berg' }).click();
  await page.getByRole('button', { name: 'Apply Decision' }).waitFor();
  // Not polled: the claim has to be there by the time the decision can be applied. Every test thus
  // begins with exactly one.
  expect(await claimedCases()).toBe(1);
}

async function casesOf(status: ReviewCase['status']): Promise<ReviewCasesPage> {
  const answer = await httpQueryCore(endpointUrl, documents.cases, { input: { status } });
  return (answer as { reviewCases: ReviewCasesPage }).reviewCases;
}

const claimedCases = async () => (await casesOf('CLAIMED')).cases.length;

const engineUrl = async () => (await program.page.getByText(/^http:\/\/localhost:\d+\/graphql$/).textContent())!;

it('gives a case back when its tab closes, or another profile comes', async () => {
  const { page } = program;
  await page.getByRole('button', { name: 'Close Review' }).click();
  await expect.poll(claimedCases).toBe(0);

  await openCase();
  await page.evaluate(async () => {
    await window.vandrel!.profiles.apply({ name: 'Others', useCaseId: 'person' });
  });
  await page.getByText('Others').first().waitFor();
  await page.evaluate((id) => window.vandrel!.runtime.activate(id), profileId);
  await page.getByText('Customers').first().waitFor();
  // The engine that was started again may have another address, and asking the old one would fail.
  endpointUrl = await engineUrl();
  await expect.poll(claimedCases).toBe(0);
});

it('tells whoever deletes a dataset which review has to end first', async () => {
  const { page } = program;
  // It ends with the click that confirms, as the outcome differs: the first attempt is refused,
  // the second goes through.
  const deleteDataset = async () => {
    await page.getByRole('navigation').getByText('Datasets').click();
    await page.getByRole('row', { name: /^[-\d]+ Direct submissions/ }).click();
    await page.getByRole('button', { name: 'Dataset actions' }).click();
    await page.getByRole('menuitem', { name: 'Delete Dataset' }).click();
    await page.getByRole('dialog').getByRole('button', { name: 'Delete Dataset' }).click();
  };
  await deleteDataset();
  await page.getByText('a review of its entity is still open. Finish or cancel it under Review').waitFor();
  await page.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click();
  await page.getByRole('tab', { name: 'Review' }).click();
  await page.getByRole('tabpanel').getByRole('button', { name: 'Cancel' }).click();
  // The second attempt has to wait for this, or the claim would still stand in its way.
  await expect.poll(claimedCases).toBe(0);
  await deleteDataset();
  await expect.poll(() => entityByRecordId(endpointUrl, 'a1')).toBeNull();
});

it('frees an entity after the program was killed while its case was claimed', async () => {
  // Two more claims are on no record: one that the end of the program overtook, and one of another client.
  const installation = await program.page.evaluate(() => window.vandrel!.review.installationId());
  // The first actor carries this installation's id. The second has the id otto, like the first
  // one's name, so a program that went by names would free the wrong claim.
  for (const [name, actorId] of [
    ['Otto', `local:${installation}`],
    ['Mirja', 'otto'],
  ]) {
    // The length of the name ends the phone number, 123454 for Otto and 123455 for Mirja. Each
    // pair so shares a number of its own and differs in its e-mail addresses.
    const pair = ['a', 'b'].map((side) =>
      anna(`${side}${name}`, {
        firstName: name,
        phone: `+49 40 12345${name!.length}`,
        email: `${side}@${name}.example`,
      }),
    );
    await submitOnePerson(endpointUrl, pair);
    // Earlier cases are claimed by now, so the first open one is that of the pair just sent.
    const { cases } = await casesOf('OPEN');
    const actor = { kind: 'HUMAN', id: actorId, name };
    await httpQueryCore(endpointUrl, documents.claim, { input: { id: cases[0]!.id, actor } });
  }
  expect(await claimedCases()).toBe(3);
  // SIGKILL can't be caught, so the program has no chance to give anything back as it ends.
  program.process.kill('SIGKILL');
  program = await Program.start({ userData: program.userData });
  endpointUrl = await engineUrl();
  // Of three claims the two of this installation go, the page's own and Otto's; the other client
  // keeps its claim.
  await expect.poll(claimedCases).toBe(1);
  expect((await casesOf('CLAIMED')).cases[0]!.claimedBy?.id).toBe('otto');
  // Anna's entity has to take records again: a2 is new and has to end up together with a1.
  await submitOnePerson(endpointUrl, [anna('a2'), anna('a1', { email: 'anna.berg@example.org' })]);
  expect((await entityByRecordId(endpointUrl, 'a2'))?.recordIds).toContain('a1');
});
