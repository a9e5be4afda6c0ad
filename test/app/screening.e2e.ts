/*
 * Screens CSV lists against imported records through the app's own page and checks what the user
 * then sees, exports and finds on disk. A test starts its program, activates a profile and imports
 * people before it runs a list, since a row can hit just what is already there. The lists are
 * written into the program's user data folder and picked from there like a user's files. Later
 * steps build on earlier ones: a further run is compared with the one before it, so imports,
 * deletions and runs can't change places. The tests end by expecting that the page has thrown no
 * errors.
 */
import { existsSync, globSync, readdirSync, readFileSync, readlinkSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { toRecordInput } from '../../src/shared/vandrel-adapters.ts';
import { Agent } from '../agent.ts';
import { importRecords } from './import-records.ts';
import type { Program } from './program.ts';
import { shareProgram } from './shared-program.ts';
import { chooseFile, endpointOf, startProfile } from './steps.ts';

const startProgram = shareProgram();
let program: Program;

const person = (id: string, firstName: string, lastName: string, dateOfBirth: string) =>
  toRecordInput({ id, source: 'crm', firstName, lastName, dateOfBirth }, 'person');

/**
 * Row and expected export at once: the exported line has to end with exactly this text, so it
 * holds what a CSV writer can get wrong, a comma and doubled quotes inside quoted cells. The name
 * is one cell, last name first, while the record has it in two fields.
 */
const ADA = 'W-1,"Lund, Ada",1984-07-11,"press; ""ownership"""';
/**
 * Finds nobody until her record is imported later in the test.
 */
const METTE = 'W-2,"Aagesen, Mette",1990-02-03,';
/**
 * Without a name and a birth date nothing is left to search by, as the reason isn't a search
 * field. Such a row is skipped, which is a different outcome from no hit.
 */
const NOBODY = 'W-3,,,fraud';

it('screens a file, keeps it, and shows at each further run what has changed', async () => {
  program = await startProgram();
  const { page, userData } = program;
  const queryFile = (name: string, ...rows: string[]) => {
    const file = join(userData, name);
    writeFileSync(file, ['id,full_name,birth_date,reason', ...rows].join('\n'));
    return file;
  };
  const panel = page.getByRole('tabpanel');
  /** The status of each row with what has changed, and the entities that it hits and hit. */
  const results = async () => {
    // The panel holds other tables too, so the one that mentions the results is picked first.
    const rows = await panel.locator('.vr-table', { hasText: 'Results' }).locator('.vr-row').allInnerTexts();
    return rows.map((row) => {
      // The text of a table row has tabs between its cells. The first two cells and the fifth are
      // kept, and a line break within a cell becomes a space, so a status with its change reads as
      // "Matched New Match".
      const [status, entities, , , id] = row.split('\t').map((cell) => cell.trim().replaceAll('\n', ' '));
      return `${id}: ${status}, ${entities}`;
    });
  };
  const choose = async (action: string) => {
    await panel.getByRole('button', { name: 'Screening actions' }).click();
    await page.getByRole('menuitem', { name: action }).click();
  };
  /** Saves what the button offers, and gives what the file holds. */
  const saved = async (name: string) => {
    const file = join(userData, name);
    await page.getByLabel('File name').fill(file);
    await page.keyboard.press('Enter');
    // The file is written some time after the key press, so reading at once could come too early.
    await expect.poll(() => existsSync(file)).toBe(true);
    return readFileSync(file, 'utf8');
  };

  await startProfile(program);
  await importRecords(page, 'crm.csv', [person('a1', 'Ada', 'Lund', '1984-07-11')]);
  await page.keyboard.press('4');
  await page.getByText('No screenings yet.').waitFor();
  await chooseFile(program, queryFile('watch_list.csv', ADA, METTE, NOBODY));
  await page.getByText('2/4 mapped').waitFor();
  await page.getByRole('button', { name: 'Run Screening' }).click();
  // The number counts the entities that a row has hit. A row without any shows null, be it
  // searched in vain or skipped.
  await expect.poll(results).toEqual(['W-1: Matched, 1', 'W-2: No Hit, null', 'W-3: Not Enough Values, null']);

  await panel.getByRole('row', { name: /W-1/ }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByRole('row', { name: /Ada Lund/ }).click();
  const shared = () => dialog.locator('mark').allTextContents();
  // Both compared values are marked where they agree: the name word by word in pairs, the date as
  // year, month and day of one value and then of the other. That makes 4 marks for the name and 6
  // for the date.
  await expect.poll(shared).toEqual(['Ada', 'Ada', 'Lund', 'Lund', '1984', '07', '11', '1984', '07', '11']);
  await dialog.getByRole('button', { name: 'Next row' }).click();
  await dialog.getByText('This row hit no entity.').waitFor();
  await page.keyboard.press('Escape');

  await page.getByRole('button', { name: 'Export CSV' }).click();
  const csv = (await saved('results.csv')).split('\n');
  // The columns of the list come last, under a prefix, so its own "reason" can't be confused with
  // the reason that the run gives.
  expect(csv[0]).toMatch(/^row,status,reason,.*,input.id,input.full_name,input.birth_date,input.reason$/);
  expect(csv[1]).toMatch(/^1,matched,,,1,/);
  expect(csv[1]!.endsWith(ADA)).toBe(true);
  // Splitting at commas holds for these first three columns, because the quoted name with its
  // comma comes later in the line. The file has other words than the table: "Not Enough Values" is
  // "skipped" with a reason here.
  expect(csv.slice(2).map((line) => line.split(',').slice(0, 3))).toEqual([
    ['2', 'no-hit', ''],
    ['3', 'skipped', 'no-searchable-value'],
  ]);

  await importRecords(page, 'late_comers.csv', [person('m1', 'Mette', 'Aagesen', '1990-02-03')]);
  await choose('Run Again');
  // After a further run the table shows just the rows whose outcome has changed. Ada is still
  // matched and the third row still skipped, so Mette's is left.
  await expect.poll(results).toEqual(['W-2: Matched New Match, 1']);
  await choose('Export JSON');
  const { rows } = JSON.parse(await saved('run.json'));
  // The export, unlike the table, has the unchanged rows too, in the order of the list.
  expect(rows.map(({ change }: { change: { kind: string } }) => change.kind)).toEqual([
    'unchanged',
    'new-match',
    'unchanged',
  ]);

  await page.keyboard.press('6');
  await page.getByRole('row', { name: /Late Comers/ }).click();
  await page.getByRole('button', { name: 'Dataset actions' }).click();
  await page.getByRole('menuitem', { name: 'Delete Dataset' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete Dataset' }).click();
  // The next key is meant for the page, so the dialog has to be gone before it is pressed.
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await page.keyboard.press('4');
  // The list still tells of its last run, in which Ada and Mette matched. Deleting the data set
  // has not run anything again.
  await page.getByRole('row', { name: /Watch List .*2 rows matched/ }).hover();
  await page.getByRole('button', { name: 'Run Again' }).click();
  // A lost match names the entity that was hit before, next to the present count of 0.
  await expect.poll(results).toEqual(['W-2: No Hit Match Lost, Mette Aagesen 1990-02-03 0']);

  await choose('Update List');
  // Against the first list, W-1 has another birth year, W-2 is the same, W-3 is missing and W-4 is
  // new. Hence the four tiles of the comparison show 1 each.
  const newer = queryFile('watch_list_2.csv', ADA.replace('1984', '1971'), METTE, 'W-4,"Lund, Ada",1984-07-11,');
  await chooseFile(program, newer, 'Comparison');
  expect(await page.locator('.vr-stat-tile-value:visible').allTextContents()).toEqual(['1', '1', '1', '1']);
  await page.getByRole('button', { name: 'Update List and Run' }).click();
  // W-4 carries the data that W-1 had and hits Ada. W-1 with the year 1971 hits nobody, though the
  // name still agrees. W-2 had no hit before either, so it isn't listed.
  await expect.poll(results).toEqual(['W-4: Matched New Row, 1', 'W-1: No Hit Row Changed, null']);
  expect(program.pageErrors).toEqual([]);
});

it('leads to what a hit has become, and runs a list again whose results are gone', async () => {
  program = await startProgram();
  const { page, userData } = program;
  const file = join(userData, 'watch_list.csv');
  writeFileSync(file, ['id,full_name,birth_date,reason', ADA].join('\n'));
  await startProfile(program);
  // Records with the same name and e-mail address but no birth date. Three of them form an entity
  // of their own beside the one from the first import, which has a birth date and no address.
  const byEmail = (id: string) =>
    toRecordInput({ id, source: 'shop', firstName: 'Ada', lastName: 'Lund', email: 'ada@lund.example' }, 'person');
  await importRecords(page, 'crm.csv', [person('a1', 'Ada', 'Lund', '1984-07-11')]);
  await importRecords(page, 'shop.csv', ['s1', 's2', 's3'].map(byEmail));
  await page.keyboard.press('4');
  await chooseFile(program, file);
  await page.getByRole('button', { name: 'Run Screening' }).click();
  const panel = page.getByRole('tabpanel');
  const row = panel.getByRole('row', { name: /W-1/ }).last(); // the header tells of it, too
  await panel.getByText('Showing 1 of 1 row').waitFor(); // the mapping lists the row, too

  // The larger entity takes in the one that the row has hit.
  await importRecords(page, 'news.csv', [{ ...byEmail('n1'), dateOfBirth: '1984-07-11' }]);
  await row.click();
  // The dialog is opened from results that are older than the merge, yet it has to show the entity
  // as it is now. Its 5 records are the one from crm, three from shop and the new one that shares
  // a value with both sides.
  const hit = page.getByRole('dialog').getByRole('row', { name: /Ada Lund 1984/ });
  await hit.click();
  await page.getByRole('dialog').locator('mark', { hasText: '1984' }).first().waitFor();
  await hit.getByRole('button', { name: 'Explore entity' }).click();
  await panel.getByText('5 records').first().waitFor();

  // One list has been run once, so there is one file to find. Without it the list is still known,
  // but its results can't be read.
  const [results] = globSync('**/screening/*/runs/*.json', { cwd: userData });
  rmSync(join(userData, results!));
  // A middle click closes the tab. Opened anew from the list, it has to read the file that was
  // just removed.
  await page.getByRole('tab', { name: 'Watch List Screening' }).click({ button: 'middle' });
  await page.keyboard.press('4');
  await page.getByRole('row', { name: /Watch List/ }).click();
  await panel.getByText("The results of the last run can't be opened").waitFor();
  await panel.getByRole('button', { name: 'Run Again' }).click();
  await panel.getByText('Showing 1 of 1 row').waitFor();

  // Without its list, the results are all that is left.
  await page.evaluate(async () => {
    const { screeningLists } = window.vandrel!;
    for (const { id } of await screeningLists.list()) await screeningLists.remove(id);
  });
  await panel.getByRole('button', { name: 'Screening actions' }).click();
  await page.getByRole('menuitem', { name: 'Run Again' }).click();
  await panel.getByText('The list "watch_list" is no longer there.').waitFor();
  // The failed run must not take the earlier results off the screen.
  await row.waitFor();
  await panel.getByRole('button', { name: 'Screening actions' }).click();
  await page.getByRole('menuitem', { name: 'Screen a File' }).click();
  await page.getByText('No screenings yet.').waitFor();
  expect(program.pageErrors).toEqual([]);
});

it('lets one search run at a time, keeps what a cancelled one has found, and runs none that nobody can see or that can find nothing', async () => {
  program = await startProgram();
  const { page, userData } = program;
  const choose = async (name: string, ...rows: string[]) => {
    writeFileSync(join(userData, name), rows.join('\n'));
    await page.keyboard.press('4');
    await chooseFile(program, join(userData, name));
  };
  const panel = page.getByRole('tabpanel');
  const run = panel.getByRole('button', { name: 'Run Screening' });

  await startProfile(program);
  await importRecords(page, 'crm.csv', [person('a1', 'Ada', 'Lund', '1984-07-11')]);
  await choose('colours.csv', 'colour', 'red');
  const reason = panel.getByText('No column is mapped to a search field.');
  await reason.waitFor();
  expect(await run.isDisabled()).toBe(true);
  await page.setViewportSize({ width: 960, height: 600 });
  // Positions count from the top of the window, so a difference above 0 means that the button lies
  // below the reason, also in a small window.
  await expect.poll(async () => (await run.boundingBox())!.y - (await reason.boundingBox())!.y).toBeGreaterThan(0);

  // So many rows keep the search busy long enough for the steps that need it to be running.
  await choose('long.csv', 'last_name', ...Array.from({ length: 100_000 }, (_, n) => `Lund ${n}`));
  await run.click();
  // The first digit can't be 0, so this waits until some rows are done. A cancelled run then has
  // something to keep.
  await panel.getByText(/^[1-9][\d,]* \/ 100,000 query rows/).waitFor();
  await choose('short.csv', 'last_name', 'Lund');
  await run.click();
  await panel.getByText('A batch search is already running.').waitFor();
  await panel.getByRole('button', { name: 'Back to Mapping' }).click();
  // The refused run has cost nothing: the mapping is as it was, and the same button works once the
  // long search is cancelled.
  await panel.getByText('1/1 mapped').waitFor();

  await page.getByRole('tab', { name: 'Long Screening' }).click();
  await panel.getByRole('button', { name: 'Cancel' }).click();
  await panel.getByText(/^Canceled after [1-9][\d,]* of 100,000 rows\./).waitFor();
  await page.getByRole('tab', { name: 'Short Screening' }).click();
  await run.click();
  await panel.getByText('Showing 1 of 1 row').waitFor();

  const runAgain = async (name: string) => {
    await page.getByRole('tab', { name }).click();
    await panel.getByRole('button', { name: 'Screening actions' }).click();
    await page.getByRole('menuitem', { name: 'Run Again' }).click();
  };
  await runAgain('Long Screening');
  await panel.getByText(/^[1-9][\d,]* \/ 100,000 query rows/).waitFor();
  await runAgain('Short Screening');
  await panel.getByText('A batch search is already running.').waitFor();
  // The refusal comes on top of the results from before, which have to stay.
  await panel.getByText('Showing 1 of 1 row').waitFor();

  // Nobody could cancel it any more.
  await page.reload();
  await choose('short.csv', 'last_name', 'Lund');
  // This run gets through only if the reload has ended the long one. Otherwise it would be refused
  // like those above.
  await run.click();
  await panel.getByText('Showing 1 of 1 row').waitFor();

  // No tab shows what an assistant searches, but it can be ended where it is in the way.
  const agent = await Agent.connect(await endpointOf(program));
  // Starts a search and hands back two promises without waiting: one settles at the first progress
  // message, the other with the answer. A caller can thus act while the search is under way.
  // Further progress messages change nothing, since a promise settles once.
  const search = () => {
    const { promise: began, resolve } = Promise.withResolvers<unknown>();
    const args = { filePath: join(userData, 'long.csv'), savePath: userData };
    const answer = agent.call('vandrel_amblet_batch_search', args, { onprogress: resolve });
    return { began, answer };
  };
  const first = search();
  await first.began;
  await runAgain('Short Screening');
  await panel.getByText('An assistant is searching a file').waitFor();
  const endIt = panel.getByRole('button', { name: "End the Assistant's Search" });
  await endIt.click();
  // To the assistant a search ended by the user is an answer with an outcome, not a failed call.
  expect((await first.answer).texts.at(-1)).toContain('"outcome": "canceled"');
  await endIt.waitFor({ state: 'detached' });
  await panel.getByText('Showing 1 of 1 row').waitFor();

  const second = search();
  await second.began;
  await choose('short.csv', 'last_name', 'Lund');
  await run.click();
  await endIt.click();
  // From the mapping, ending the other search doesn't start this one, so the button is pressed a
  // second time.
  await run.click();
  await panel.getByText('Showing 1 of 1 row').waitFor();
  await second.answer;
  expect(program.pageErrors).toEqual([]);
});

it('holds the results of each tab until it is closed or its page is gone', async () => {
  program = await startProgram();
  const { page, userData } = program;
  const { pid } = program.process;
  /** The rows of a run lie in a file that is deleted already. */
  const heldRuns = () =>
    readdirSync(`/proc/${pid}/fd`).filter((file) => {
      const path = `/proc/${pid}/fd/${file}`;
      return existsSync(path) && /batch-search\..*\(deleted\)/.test(readlinkSync(path));
    }).length;
  const panel = page.getByRole('tabpanel');

  await startProfile(program);
  await importRecords(page, 'crm.csv', [person('a1', 'Ada', 'Lund', '1984-07-11')]);
  await page.evaluate(async () => {
    await window.vandrel!.screeningLists.setRetention(0);
    // Code in the page can't reach the test's variables, so the id of the latest run is left on
    // the body element for a later call to pick up. After the loop it is the run of the fourth
    // tab.
    window.vandrel!.batchSearch.onProgress(({ runId }) => {
      document.body.dataset.lastRun = runId;
    });
  });
  for (const name of ['first', 'second', 'third', 'fourth']) {
    writeFileSync(join(userData, `${name}.csv`), ['last_name', 'Lund', 'Nobody'].join('\n'));
    await page.keyboard.press('4');
    await chooseFile(program, join(userData, `${name}.csv`));
    await panel.getByRole('button', { name: 'Run Screening' }).click();
    await panel.getByText('Showing 2 of 2 rows').waitFor();
  }
  // One file for each open tab, also for those in the background.
  expect(heldRuns()).toBe(4);

  // A failure has to be made: nothing of the page lets go of what a tab shows.
  await page.evaluate(() => window.vandrel!.batchSearch.discard(document.body.dataset.lastRun!));
  const footer = panel.locator('footer');
  // The fourth tab is in front, and its run has just been discarded. Its rows are still on the
  // screen, but an export has to ask for them again and gets the message.
  await footer.getByRole('button', { name: 'Export CSV' }).click();
  await footer.getByText(/^No batch search result .* Run it again\.$/).waitFor();

  await page.getByRole('tab', { name: 'First Screening' }).click();
  // Filtering a tab from the background shows that its run can still be read. Of its two rows,
  // Lund has matched and Nobody hasn't.
  await panel.getByPlaceholder('Filter rows…').fill('status=matched');
  await page.keyboard.press('Enter');
  await panel.getByText('Showing 1 of 1 row').waitFor();
  await page.getByRole('tab', { name: 'Second Screening' }).click({ button: 'middle' });
  // Of four runs, one was discarded and one went with its tab, which leaves 2. The reload then has
  // to let go of these as well.
  await expect.poll(heldRuns).toBe(2);
  await page.reload();
  await expect.poll(heldRuns).toBe(0);
  expect(program.pageErrors).toEqual([]);
});
