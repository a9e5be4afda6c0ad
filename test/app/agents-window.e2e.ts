/*
 * Checks how an agent and a user share one window. Each test gets a fresh program with a local
 * profile and a connected agent, and most steps call a tool and then look at the page or at what
 * the program reports. The first test opens the pages and draws from them, the second imports
 * files with awkward columns, and the third has agent, user and further agents compete for tabs
 * and review cases. Within a test the steps build on each other: tabs, batches and claims left by
 * one are what the next one meets.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Agent } from '../agent.ts';
import { startOlderDeployment } from '../deployments/older-service.ts';
import { PATIENCE_MS } from '../patience.ts';
import { startProfile } from './entity-records.ts';
import { Program } from './program.ts';
import { chooseFile, endpointOf } from './steps.ts';

/**
 * The first two rows agree in name, phone and city but not in email, and become one entity; Otto
 * stays alone. Hence three records, one duplicate group and one singleton.
 */
const PEOPLE = `firstName,lastName,email,phone,city
Anna,Berg,anna.berg@example.org,+49 431 5550142,Kiel
Anna,Berg,a.berg@fjordmail.example,+49 431 5550142,Kiel
Otto,Kahn,otto@kahn.example,+49 40 7712345,Hamburg
`;

let program: Program;
let agent: Agent;
let profileId: string;
beforeEach(async () => {
  program = await Program.start();
  ({ profileId } = await startProfile(program.page, 'Customers'));
  agent = await Agent.connect(await endpointOf(program));
});
afterEach(() => program.remove());

/**
 * Reads the agent at the time of the call, since beforeEach puts a new one there for each test.
 */
const tool = (name: string, args?: { [name: string]: unknown }) => agent.json(`vandrel_amblet_${name}`, args);

/**
 * The file stays in the program's folder after the import, even a refused one, so later steps can
 * name its path again.
 */
async function importFile(name: string, text: string) {
  const filePath = join(program.userData, name);
  writeFileSync(filePath, text);
  return tool('import_file', { filePath });
}

it('opens each page as an agent wants it, and reports it back', async () => {
  await expect(importFile('odd.csv', 'foo,bar\n1,2\n')).rejects.toThrow('Its columns are: foo, bar.');
  const filePath = join(program.userData, 'odd.csv');
  // Both names fail by their case alone: the field is lastName and the column is bar.
  const refused: [columnMapping: object, refusal: string][] = [
    [{ foo: 'lastname' }, 'no such fields: lastname'],
    [{ foo: 'lastName', Bar: 'firstName' }, 'odd.csv has no column Bar.'],
  ];
  for (const [columnMapping, refusal] of refused) {
    await expect(tool('import_file', { filePath, columnMapping })).rejects.toThrow(refusal);
  }
  const crm = await importFile('crm.csv', PEOPLE);
  expect(crm).toMatchObject({ totalRecords: 3, recordsAdded: 3, duplicateGroups: 1, singletons: 1 });
  // Only the header and the first Anna, so the two batches have a person in common for the diagram
  // of their overlap.
  const shop = await importFile('shop.csv', PEOPLE.split('\n').slice(0, 2).join('\n'));
  const [entityId, other] = crm.entityIds;

  const record = {
    recordColumns: ['lastName', 'email'],
    recordFilter: ['lastName=Berg'],
    recordSort: { key: 'email', dir: 'desc' },
  };
  // Reused below for the comparison in the loop, for opening it again and for its export.
  const sides = { entityId, compareWithEntityId: other };
  const sortedByName = { key: 'name', dir: 'asc' };
  const search = { resultColumns: ['entity', 'golden.email'], resultFilter: 'anna', resultSort: sortedByName };
  const pages: [page: string, params: object][] = [
    ['home', {}],
    ['profiles', {}],
    ['new_profile', {}],
    ['edit_profile', { profileId }],
    ['preferences', {}],
    ['graphql_console', { query: '{ __typename }', variables: '{}' }],
    ['explore', {}],
    ['import', {}],
    ['screening', {}],
    // Each search has a table of its own: what the second is asked for must not go to the first.
    ['search', { searchParams: { lastName: 'Kahn' } }],
    ['search', { searchParams: { address: { city: 'Kiel' } }, ...search }],
    [
      'datasets',
      {
        diagramMode: 'upset',
        vennDatasets: [shop.batchId, crm.batchId],
        entitiesColumns: ['entity'],
        entitiesFilter: 'berg',
        entitiesSort: sortedByName,
      },
    ],
    ['batch', { batchId: crm.batchId, ...record }],
    [
      'entity',
      {
        entityId,
        diagramMode: 'timeline',
        groupBy: 'email',
        relatedColumns: ['entity'],
        relatedFilter: 'x',
        relatedSort: sortedByName,
        ...record,
      },
    ],
    ['entity', { entityId, diagramMode: 'detailed', colorBy: 'phone' }],
    ['compare', { ...sides, diagramMode: 'attributes', ...record }],
    ['review', {}],
  ];
  for (const [page, params] of pages) {
    expect(await tool('navigate', { page, ...params })).toMatchObject({ navigated: true, page });
    // Navigation may answer before the page has taken over the settings, so the report is asked
    // for until it agrees. It may hold more than was asked for, but not less.
    await expect.poll(() => tool('get_current_page')).toMatchObject({ page, params });
  }

  // Of what is open, only the tab in front can be drawn. A diagram of another page changes nothing there.
  await tool('navigate', { page: 'compare', ...sides, diagramMode: 'upset' });
  const refusal = await agent.call('vandrel_amblet_export_entity_diagram', { entityId, diagramMode: 'detailed' });
  // The comparison was last opened with attributes, and upset is no diagram of that page, so
  // attributes is still what shows. The entity's tab is open but not in front, so its diagram is
  // refused.
  expect(refusal.texts[0]).toContain(`Currently visible: compare diagrams: ${entityId}+${other} (attributes).`);
  const { images } = await agent.call('vandrel_amblet_export_compare_diagram', { ...sides, diagramMode: 'attributes' });
  expect(images).toHaveLength(1);

  // A diagram that was only just chosen is drawn first.
  const chord = { entityId, diagramMode: 'chord' };
  await tool('navigate', { page: 'entity', ...chord });
  const picture = async () => (await agent.call('vandrel_amblet_export_entity_diagram', chord)).images[0];
  // Asks again until there is an image at all.
  const firstPicture = await vi.waitUntil(picture, PATIENCE_MS);
  await program.page.getByText('Loading chord diagram').waitFor({ state: 'detached' });
  // Equal bytes once loading is over mean that the first picture already showed the finished
  // diagram, not one halfway.
  expect(firstPicture.equals((await picture())!)).toBe(true);

  // A picture of the window tells what the user points at.
  const tip = program.page.getByRole('tooltip');
  await tool('navigate', { page: 'entity', entityId, diagramMode: 'attributeFlow' });
  await program.page
    .getByRole('button', { name: / · 2 records$/ })
    .first()
    .hover();
  await tip.waitFor();
  const windowPicture = async () => (await agent.call('vandrel_amblet_screenshot', { scope: 'window' })).images[0]!;
  const pointedAt = await windowPicture();
  // With the pointer gone the tooltip closes, and nothing else is changed between the two
  // pictures, so a difference shows that the first one had it.
  await program.page.mouse.move(0, 0);
  await tip.waitFor({ state: 'hidden' });
  expect((await windowPicture()).equals(pointedAt)).toBe(false);

  // A command waits for a page that is only just loading.
  await program.page.reload({ waitUntil: 'commit' });
  expect(await tool('get_current_page')).toMatchObject({ page: 'entity', params: { entityId } });

  // An id that nothing has. Each refusal must name it, and afterwards the entity must still be the
  // current page.
  const gone = crypto.randomUUID();
  const missing = [
    { page: 'entity', entityId: gone },
    { page: 'compare', entityId, compareWithEntityId: gone },
    { page: 'review', caseId: gone },
    { page: 'screening', listId: gone },
  ];
  for (const elsewhere of missing) await expect(tool('navigate', elsewhere)).rejects.toThrow(gone);
  expect(await tool('get_current_page')).toMatchObject({ page: 'entity', params: { entityId } });

  // A batch that did exist and was open in a tab must be refused as well once it is removed.
  await tool('remove_batch', { profileId, batchId: crm.batchId });
  await expect(tool('navigate', { page: 'batch', batchId: crm.batchId })).rejects.toThrow('not found');
  expect(program.pageErrors).toEqual([]);
});

it('imports all that a file holds and the profile takes, and names the columns that it left out', async () => {
  // Phone, mobile and shoe appear only in the seventh line, so the columns can't be taken from the
  // first lines alone. Phone and mobile both go to the field phone, which the answer reports as
  // shared, and shoe has no field.
  const lines = [...Array(6).fill({ firstName: 'Anna' }), { firstName: 'Otto', phone: '1', mobile: '2', shoe: 43 }];
  expect(await importFile('people.jsonl', lines.map((line) => JSON.stringify(line)).join('\n'))).toMatchObject({
    recordsAdded: 7,
    columnMapping: { firstName: 'firstName', phone: 'phone', mobile: 'phone' },
    columnsLeftOut: ['shoe'],
    sharedFields: { phone: ['phone', 'mobile'] },
  });

  const deployment = await startOlderDeployment({ isOpen: true });
  try {
    // Created through the page's own interface, which also makes it the active profile; the
    // imports of the agent then go there.
    await program.page.evaluate(async (apiUrl) => {
      const draft = { name: 'North', apiUrl };
      await window.vandrel!.external.unmanaged.create({ draft, fieldRoles: { source: 'data_source' } });
    }, deployment.apiUrl);
    await tool('get_schema'); // the agent has to know that another profile is active
    // Its records have an entry, which it gives them itself.
    expect(await importFile('north.csv', 'entry,family,born\n7,Lombardi,1980-02-01\n')).toEqual({
      totalRecords: 1,
      recordsAdded: 1,
      recordsFailed: 0,
      columnMapping: { family: 'name.family', born: 'born' },
      columnsLeftOut: ['entry'],
    });
  } finally {
    deployment.close();
  }
});

it('leaves alone what the user has not saved, and the cases of others', async () => {
  const { page } = program;
  await tool('navigate', { page: 'new_profile' });
  await page.getByLabel('Name', { exact: true }).fill('Half written');
  await expect(tool('navigate', { page: 'home' })).rejects.toThrow('has not saved');
  expect(await page.getByLabel('Name', { exact: true }).inputValue()).toBe('Half written');
  // With the field empty there is nothing left to lose, and the agent may leave the page again.
  await page.getByLabel('Name', { exact: true }).fill('');

  // Nor the columns that the user maps; but what the agent has opened itself, it may close, until the user goes on there.
  const { entityIds } = await importFile('crm.csv', PEOPLE);
  const filePath = join(program.userData, 'crm.csv');
  const own = await tool('navigate', { page: 'screening', filePath });
  // The mapping has to be on screen first, so that closing the tab is tried on one that is fully
  // open.
  await page.getByText('Field Mapping for').waitFor();
  expect(await tool('close_tab', { tabId: own.tabId })).toMatchObject({ closed: true });
  await tool('navigate', { page: 'screening', filePath });
  // One click of the user in the mapping is enough to make the tab theirs, though the agent opened
  // it.
  await page.getByRole('button', { name: 'Auto-Map' }).click();
  await expect(tool('close_tab')).rejects.toThrow('has begun something there');
  await page.getByRole('tab', { name: 'Crm' }).click({ button: 'middle' });
  await tool('navigate', { page: 'import' });
  // Here the user chooses the file on a page that the agent opened, which counts as a beginning as
  // well.
  await chooseFile(program, filePath);
  await expect(tool('close_tab')).rejects.toThrow('has begun something there');
  await page.getByRole('tab', { name: 'Import' }).click({ button: 'middle' });

  const { caseId } = await tool('create_review_case', { entityId: entityIds[0] });
  const decision = { caseId, verdicts: [], reason: 'The same phone.' };
  await tool('navigate', { page: 'review', caseId, note: 'Look at the mails.' });
  await expect.poll(() => tool('get_current_page')).toMatchObject({ params: { caseId, note: 'Look at the mails.' } });
  // While the case is open in the window the user has it, so none of the three calls may go
  // through. Only resolve needs the verdicts and the reason.
  for (const name of ['claim', 'release', 'resolve']) {
    const attempt = tool(`${name}_review_case`, name === 'resolve' ? decision : { caseId });
    await expect(attempt).rejects.toThrow(
      /is being decided by This computer .* only the person who has it can release it/,
    );
  }

  // An agent's own proposal may go, but not what the user made of it.
  await tool('navigate', { page: 'review', caseId, note: 'Look at the phones.' });
  const note = page.getByPlaceholder('Note for the audit trail (optional)');
  // The agent's second note has replaced its first, as the user had touched nothing. The wait
  // makes sure that the user's text below isn't overwritten by a late arrival.
  await expect.poll(() => note.inputValue()).toBe('Look at the phones.');
  await note.fill('Two sisters');
  // Neither leaving the page nor putting another proposal on the same case is allowed now.
  for (const elsewhere of [{ page: 'home' }, { page: 'review', caseId, note: 'Once more' }]) {
    await expect(tool('navigate', elsewhere)).rejects.toThrow('has begun to decide');
  }
  await expect(tool('close_tab')).rejects.toThrow('has begun something there');
  // Going to another page in this way and back is allowed, and the user's note has to outlive it,
  // as the check below shows.
  await tool('navigate', { page: 'explore' });
  await tool('navigate', { page: 'review' });
  // Another profile would end it, too; the active one has nothing to start anew.
  await expect(tool('create_profile', { name: 'Other', schema: 'person' })).rejects.toThrow('has begun to decide');
  await expect(tool('update_profile', { id: profileId, joinStrategy: 'defer' })).rejects.toThrow('has begun to decide');
  expect(await tool('activate_profile', { id: profileId })).toMatchObject({ profileId, status: 'ready' });
  expect(await note.inputValue()).toBe('Two sisters');
  // Emptied so that the tab may be closed, which in turn gives up the user's hold on the case.
  await note.fill('');

  await tool('close_tab');
  // The hold may end a little after the tab has closed, so the claim is tried until it succeeds.
  await vi.waitFor(() => tool('claim_review_case', { caseId, model: 'First' }), PATIENCE_MS);
  // The model is part of who holds a case: the same connection under another model's name counts
  // as somebody else.
  const asAnother = { ...decision, model: 'Second' };
  await expect(tool('resolve_review_case', asAnother)).rejects.toThrow('is being decided by First (This computer)');
  // A claim blocks decisions, not reading.
  expect(await tool('get_review_case', { caseId })).toMatchObject({ case: { id: caseId }, entity: { recordCount: 2 } });
  expect(await tool('release_review_case', { caseId })).toEqual({ released: true });

  // What is deleted by then is no secret.
  const guests = await importFile('guests.csv', 'firstName,email\nIda,ida@lund.example\nUlf,ulf@sund.example\n');
  const ulf = await tool('create_review_case', { entityId: guests.entityIds[1] });
  await tool('claim_review_case', { caseId: ulf.caseId });
  // Ida's record is deleted before the removal comes to Ulf, whose case is claimed and stops it.
  // The refusal therefore has to say that one of two is already gone.
  await expect(tool('remove_batch', { profileId, batchId: guests.batchId })).rejects.toThrow(
    /is being reviewed by Test Agent .* 1 of 2 records were deleted before that/,
  );
  await tool('release_review_case', { caseId: ulf.caseId });

  // Of two agents of one name, the first one has it until it goes.
  const namesake = await Agent.connect(await endpointOf(program));
  // Both calls start together, but the first agent's is sent first. Promise.allSettled keeps their
  // order and lets the refusal be looked at beside the success.
  const attempts = [agent, namesake].map((each) => each.json('vandrel_amblet_claim_review_case', { caseId }));
  expect(await Promise.allSettled(attempts)).toMatchObject([
    { value: { claimed: true } },
    {
      reason: {
        message: expect.stringMatching(/another agent of your name .* only that agent or the user can release it/),
      },
    },
  ]);
  // Ending the session is what frees the case for the other agent of this name; closing the client
  // alone wouldn't tell the program.
  await agent.endSession();
  expect(await namesake.json('vandrel_amblet_claim_review_case', { caseId })).toMatchObject({ claimed: true });
  const stranger = await Agent.connect(await endpointOf(program), 'Stranger');
  // The claim outlasts the agent that made it. A stranger still can't decide the case, but with
  // the holder gone it may release it and then claim it in its own name.
  await namesake.endSession();
  const foreign = stranger.json('vandrel_amblet_resolve_review_case', decision);
  await expect(foreign).rejects.toThrow('is being decided by Test Agent (This computer)');
  await stranger.json('vandrel_amblet_release_review_case', { caseId });
  const { actor } = await stranger.json('vandrel_amblet_claim_review_case', { caseId, model: 'M-2' });
  // The decision names no model, yet has to be recorded under the same actor as the claim. Its
  // verdicts are empty, hence nothing decided.
  expect(await stranger.json('vandrel_amblet_resolve_review_case', decision)).toMatchObject({ decided: 0, actor });
});
