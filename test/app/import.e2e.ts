/*
 * Runs imports end to end in the started program: files are written to disk, chosen in the page,
 * and the outcome is read both from what the page shows and from `window.vandrel`. One program
 * serves the whole run, so datasets of earlier cases stay, and a case takes the first entry of the
 * list as its own import. Cases that need an import caught midway hold it at a chosen point first,
 * then leave, kill the engine or release it. The order of cases matters: one of them clicks the
 * tab that the first case left open.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { runningEngines } from '../engine/running-engines.ts';
import { fillProfile } from './import-records.ts';
import { Program } from './program.ts';
import {
  chooseImportFile,
  chooseFile as chooseShownFile,
  holdRecordsAfter,
  holdSettling,
  releaseRecords,
  releaseSettling,
  startProfile,
} from './steps.ts';

let program: Program;
beforeAll(async () => {
  program = await Program.start();
  await startProfile(program);
});
// The optional call covers a start that failed: `program` is still undefined then, and the hook
// would add an error of its own.
afterAll(() => program?.remove());

/**
 * The lines are joined without a line break at the end, and the file lies in the program's own
 * data directory. `choose` is replaced by the case that picks a file right after Start Over.
 */
async function chooseFile(name: string, lines: readonly string[], choose = chooseImportFile) {
  const file = join(program.userData, name);
  writeFileSync(file, lines.join('\n'));
  await choose(program, file);
}

/**
 * Asks for the active profile at each call, so the answer follows a switch of profile. The
 * callback runs in the page, which is why it can use nothing from this module.
 */
const datasets = () =>
  program.page.evaluate(async () => {
    const { batches, profiles } = window.vandrel!;
    return batches.list((await profiles.activeId())!);
  });

/**
 * Only the two ids go into the page, since arguments are serialised on the way. A dataset from
 * `datasets()` can be passed as it is.
 */
async function recordsOf({ profileId, id }: { profileId: string; id: string }) {
  const load = (of: { profileId: string; id: string }) => window.vandrel!.batches.loadDetail(of.profileId, of.id);
  return (await program.page.evaluate(load, { profileId, id })).records as { recordedAt?: string }[];
}

it('imports a file by the mapping that the user confirms, and lists it as a dataset', async () => {
  const { page } = program;
  // Ada's two equal rows form the one duplicate group and Emre is the singleton, which gives the 3
  // records, 1 group and 1 singleton expected below.
  const people = ['Ada;Lund;1984-07-11;Kiel', 'Ada;Lund;1984-07-11;Kiel', 'Emre;Karahan;1988-08-14;Husum'];
  await chooseFile('club_members.csv', ['First Name;clan;date of birth;city', ...people]);

  await page.getByText('3/4 mapped').waitFor();
  await page.getByLabel('Field for column clan').selectOption('Last Name');
  // Going to another page and back must not lose the choice made by hand: 4/4 after the return,
  // instead of 3/4, shows that it was kept.
  await page.getByRole('link', { name: 'Preferences' }).click();
  await page.getByRole('heading', { name: 'Appearance' }).waitFor();
  await page.goBack();
  await page.getByText('4/4 mapped').waitFor();
  // One click would do. The second one selects no text of what has come in the button's place.
  await page.getByRole('button', { name: 'Run Resolution' }).dblclick();
  expect(await page.evaluate(() => String(getSelection()))).toBe('');
  await page.getByRole('tab', { name: 'club_members.csv' }).waitFor();
  expect(await datasets()).toMatchObject([
    { fileName: 'club_members.csv', totalRecords: 3, currentRecords: 3, duplicateGroups: 1, singletons: 1 },
  ]);
  // The import's own tab has done its work.
  expect(await page.getByRole('tab').count()).toBe(1);
  await page.keyboard.press('6');
  await page.getByRole('row', { name: /Club Members/ }).waitFor();
  expect(program.pageErrors).toEqual([]);
});

it('brings in the people of a list that has one column for their names', async () => {
  const { page } = program;
  // The quotes keep the comma inside one column. The name in them has the last name first, so it
  // must come out turned round, while "Ada Lund" is split as it stands.
  await chooseFile('shop.csv', ['Name,City', 'Ada Lund,Kiel', '"Karahan, Emre",Husum']);
  await page.getByText('2/2 mapped').waitFor();
  await page.getByRole('button', { name: 'Run Resolution' }).click();
  await page.getByRole('tab', { name: 'shop.csv' }).waitFor();
  expect(await recordsOf((await datasets())[0]!)).toMatchObject([
    { firstName: 'Ada', lastName: 'Lund' },
    { firstName: 'Emre', lastName: 'Karahan' },
  ]);
});

it('reads times of recording as people write them, and counts those that nobody can read', async () => {
  const { page } = program;
  // The month comes first in the slashed forms: 3/2/2019 9:15 PM is 2 March, 21:15. The last form
  // is the one that is expected to fail.
  const times = ['06/24/2019 09:15', '3/2/2019 9:15 PM', '24 Jun 2019', '24.6.19'];
  await chooseFile('shop_orders.csv', ['surname,created_at', ...times.map((time) => `Lund,${time}`)]);
  await page.getByRole('button', { name: 'Run Resolution' }).click();
  await page.getByRole('tab', { name: 'shop_orders.csv' }).waitFor();
  const shown = page.getByRole('tabpanel').getByRole('status');
  await shown.getByText("1 record came without its time of recording: “24.6.19” can't be read.").waitFor();
  // Times with an hour are taken as local time, hence the local `Date` constructor, whose months
  // count from 0 (5 is June). A bare date becomes midnight UTC. The unreadable one leaves its
  // record in place, only without `recordedAt`.
  expect((await recordsOf((await datasets())[0]!)).map(({ recordedAt }) => recordedAt)).toEqual([
    new Date(2019, 5, 24, 9, 15).toISOString(),
    new Date(2019, 2, 2, 21, 15).toISOString(),
    '2019-06-24T00:00:00.000Z',
    undefined,
  ]);
});

it('counts rows that are broken or refused, shows which and why, and saves none of them', async () => {
  // The first row is good, the second ends in the middle of a string, and the third has a latitude
  // beyond 90. So 1 of the 3 is added and 2 fail.
  const rows = [
    '{"firstName": "Ada", "lastName": "Lund", "lat": 54.3}',
    '{"firstName": "Emre", "lastName": "Kara',
    '{"firstName": "Mette", "lastName": "Aagesen", "lat": 540.3}',
  ];
  await chooseFile('points.jsonl', rows);
  await program.page.getByRole('button', { name: 'Run Resolution' }).click();
  await program.page.getByRole('tab', { name: 'club_members.csv' }).click();
  await program.page.getByRole('tab', { name: 'points.jsonl' }).waitFor();
  // Whoever has gone on to something else stays there.
  await program.page.getByRole('tab', { name: 'club_members.csv', selected: true }).waitFor();
  const [points] = await datasets();
  expect(points).toMatchObject({ totalRecords: 3, recordsAdded: 1, recordsFailed: 2, currentRecords: 1 });
  await program.page.getByRole('tab', { name: 'points.jsonl' }).click();
  const missing = program.page.getByRole('tabpanel').getByRole('status');
  await missing.getByText('2 rows of the file are missing here.').waitFor();
  // Rows are counted from 1. Only the start of the first message is compared, because the rest is
  // worded by the JSON parser.
  expect(await missing.getByRole('listitem').allTextContents()).toEqual([
    expect.stringMatching(/^Row 2: Unterminated string/),
    'Row 3: address.lat: "540.3" is no number from -90 to 90',
  ]);
});

it('lets a file in once there is room again', async () => {
  const { page } = program;
  // This many records use up the capacity, so the mapping opens but can't be run.
  const archive = await fillProfile(page, 'Archive', 100_000);
  await chooseFile('late.csv', ['first_name,last_name', 'Emre,Karahan']);
  await page.getByRole('tabpanel').getByText('Installation capacity full.').waitFor();
  const run = page.getByRole('button', { name: 'Run Resolution' });
  // A single look is enough here, since the notice about the capacity is already on the page.
  expect(await run.isEnabled()).toBe(false);
  await page.keyboard.press('6');
  await page.getByRole('tab', { name: 'Datasets', selected: true }).waitFor();
  // Removes the big dataset behind the page's back while late.csv is still open in its tab. The
  // button must then come alive without the file being chosen again, which takes a moment and is
  // therefore polled.
  await page.evaluate(({ profileId, id }) => window.vandrel!.batches.remove(profileId, id), archive);
  await page.getByRole('tab', { name: 'New Import' }).click();
  await expect.poll(() => run.isEnabled()).toBe(true);
  await page.getByRole('button', { name: 'Start Over' }).click();
});

it('leaves the mapping of the next file in view when an import ends', async () => {
  const { page } = program;
  // Holds the import from its very first record, so that it is still running when the next file is
  // chosen. Without this it could end too early, and the case would prove nothing.
  await holdRecordsAfter(program, 0);
  await chooseFile('first.csv', ['first_name,last_name', 'Ada,Lund']);
  await page.getByRole('button', { name: 'Run Resolution' }).click();
  await page.getByRole('button', { name: 'Start Over' }).click();
  await chooseFile('next.csv', ['first_name,last_name', 'Emre,Karahan'], chooseShownFile);
  await releaseRecords(program);
  await page.getByRole('tab', { name: 'first.csv' }).waitFor();
  // The tab of first.csv has appeared by now, yet the panel must still show the mapping of the
  // other file.
  await page.getByRole('tabpanel').getByText('Field Mapping for Next').waitFor();
});

/**
 * SIGKILL gives the engine no chance to finish or to say goodbye. Engines are looked up by this
 * program's data directory, so those of other programs are left alone.
 */
async function killAndRetry() {
  process.kill(runningEngines('', program.userData)[0]!, 'SIGKILL');
  await program.page.getByRole('dialog').getByRole('button', { name: 'Retry' }).click();
}

/**
 * The id has to be read before `startProfile` changes the active profile. Waiting for the empty
 * import page makes sure that the other profile was really shown before the way back.
 */
async function visitAnotherProfile() {
  const { page } = program;
  const profileId = await page.evaluate(() => window.vandrel!.profiles.activeId());
  await startProfile(program);
  await page.getByText('No Import Yet').waitFor();
  await page.evaluate((id) => window.vandrel!.runtime.activate(id!), profileId);
}

it('tells that entities wait for room on the disk only as long as they do, and shows the dataset then', async () => {
  const { page } = program;
  await page.evaluate(() => {
    const { send } = WebSocket.prototype;
    // What the engine answers that has no room to join records.
    const errors = [{ message: "the records can't be joined: the disk is full" }];
    // Patching the prototype reaches sockets that are open already. It has to be a `function`, as
    // `this` is the socket that sends. Messages without `AssemblyStatus` pass through unchanged.
    WebSocket.prototype.send = function (data) {
      if (!String(data).includes('AssemblyStatus')) return send.call(this, data);
      // The answer carries the id of the request, by which the client can tell what it belongs to.
      const answer = { id: JSON.parse(String(data)).id, type: 'next', payload: { errors } };
      // The timeout lets `send` return first, as it does with an answer from the network.
      setTimeout(() => this.dispatchEvent(new MessageEvent('message', { data: JSON.stringify(answer) })));
    };
    // The original `send` lives in this closure, so a function on `window` is the way for a later
    // call into the page to put it back.
    Object.assign(window, { releaseRequests: () => Object.assign(WebSocket.prototype, { send }) });
  });
  await chooseFile('held_up.csv', ['first_name,last_name', 'Ada,Lund']);
  await page.getByRole('button', { name: 'Run Resolution' }).click();
  await page.getByRole('heading', { name: 'Entities Not Final Yet' }).waitFor();
  expect(await page.getByRole('alert').textContent()).toContain('The disk is full. Submitted records are resolved');
  await releaseSettling(program);
  await page.getByRole('tab', { name: 'held_up.csv', selected: true }).waitFor();
});

// Each row gives the words for the title, a file name of its own and the way in which the import
// is left alone.
it.each([
  ['when one ends', 'late.csv', killAndRetry],
  ['after a visit to another profile', 'left.csv', visitAnotherProfile],
])('lets an import go on with the next engine %s while its records are joined', async (_case, fileName, leave) => {
  const { page } = program;
  await holdSettling(program);
  await chooseFile(fileName, [
    'first_name,last_name,email',
    ...Array(2).fill('Ida,Falk,ida@example.org'),
    'Emre,Karahan,',
  ]);
  await page.getByRole('button', { name: 'Run Resolution' }).click();
  // All three records are submitted at this point, so what `leave` interrupts is the joining and
  // not the upload.
  await page.getByText('Waiting for Vandrel to settle (3 records submitted)').waitFor();
  await leave();
  await releaseSettling(program);
  await page.getByRole('tab', { name: fileName }).waitFor();
  const [late, ...others] = await datasets();
  const counts = { totalRecords: 3, recordsAdded: 3, currentRecords: 3, duplicateGroups: 1, singletons: 1 };
  expect(late).toMatchObject({ fileName, ...counts });
  // A finished import has no `importState`; one that was interrupted for good keeps 'cut-off', as
  // the next case shows.
  expect(late).not.toHaveProperty('importState');
  // The records must belong to the import's dataset alone and not turn up in one of kind 'direct'
  // as well.
  expect(others.filter(({ kind }) => kind === 'direct')).toEqual([]);
});

it('stops with the engine, shows why, and lists what had arrived', async () => {
  const { page, userData } = program;
  // Lets 100 of the 1,000 records through, so the kill below hits an import that is partly done.
  await holdRecordsAfter(program, 100);
  await chooseFile('long.csv', ['first_name,last_name', ...Array.from({ length: 1_000 }, (_, n) => `Ada,Lund ${n}`)]);
  await page.getByRole('button', { name: 'Run Resolution' }).click();
  // The first digit can't be 0, so at least one record has been resolved before the engine is
  // killed.
  await page.getByText(/^[1-9][\d,]* \/ 1,000 records resolved$/).waitFor();
  process.kill(runningEngines('', userData)[0]!, 'SIGKILL');
  await expect.poll(async () => (await datasets())[0]?.importState).toBe('cut-off');
  const [arrived] = await datasets();
  expect(arrived!.recordsAdded).toBeGreaterThan(0);
  expect(arrived).toMatchObject({
    totalRecords: 1_000,
    recordsFailed: 0,
    firstError: 'The connection to the engine was lost.',
  });

  // Whoever has closed the explanation finds the way out in the page.
  await page.getByRole('dialog').press('Escape');
  await page.getByText('Vandrel has stopped.').waitFor();
  // The dialog offered a Retry too. The search is limited to the page's main part to use the one
  // that remains after closing it.
  await page.getByRole('main').getByRole('button', { name: 'Retry' }).click();
  await page.getByText('The connection to the engine was lost.').waitFor();
  await page.getByRole('heading', { name: 'Import Not Completed' }).waitFor();
  await page.getByText('The records that had arrived by then are listed under Datasets.').waitFor();
  const storedRecords = (batchId: string) =>
    page.evaluate(async (id) => {
      const { batches, profiles } = window.vandrel!;
      return (await batches.loadDetail((await profiles.activeId())!, id)).records.length;
    }, batchId);
  // The engine took some whose answers were lost with it.
  await expect.poll(() => storedRecords(arrived!.id)).toBeGreaterThanOrEqual(arrived!.recordsAdded);
  expect((await datasets()).filter(({ kind }) => kind === 'direct')).toEqual([]);
});
