/*
 * Interrupts imports in the running app and checks that their datasets stay listed as `cut-off`,
 * can be deleted, and don't stand in the way of a new import. The tests share one program, which
 * the first of them kills and starts anew on the same user data. To interrupt an import, that test
 * freezes the engine's process with SIGSTOP and then takes away the page or the program before
 * waking it.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { Agent } from '../agent.ts';
import { runningEngines } from '../engine/running-engines.ts';
import { importRecords } from './import-records.ts';
import { Program } from './program.ts';
import { chooseImportFile, endpointOf, holdRecordsAfter, startProfile } from './steps.ts';

let program: Program;
beforeAll(async () => {
  program = await Program.start();
  await startProfile(program);
});
// `program` is read only when the tests are over, so this removes the one started after the kill.
// The `?.` covers a first start that failed.
afterAll(() => program?.remove());

const datasets = () =>
  program.page.evaluate(async () => {
    const { batches, profiles } = window.vandrel!;
    const list = await batches.list((await profiles.activeId())!);
    return list.map(({ fileName, importState, currentRecords }) => ({ fileName, importState, currentRecords }));
  });
const onlyCutOff = [{ fileName: 'members.csv', importState: 'cut-off', currentRecords: expect.any(Number) }];

/** Leaves the import of 5,000 rows waiting for an answer, and gives the engine's process, to go on with. */
async function stopInTheMiddle(file: string): Promise<number> {
  // The hold has to be in place before the run begins, or all 5,000 rows could be through before
  // the engine is stopped.
  await holdRecordsAfter(program, 100);
  await chooseImportFile(program, file);
  await program.page.getByRole('button', { name: 'Run Resolution' }).click();
  // The count must not begin with 0: at least one record has to be resolved, or nothing would be
  // there to be cut off.
  await program.page.getByText(/^[1-9][\d,]* \/ 5,000 records resolved$/).waitFor();
  const [engine] = runningEngines('', program.userData);
  // A stopped process keeps its connections open but answers nothing, so the import neither goes
  // on nor fails until SIGCONT.
  process.kill(engine!, 'SIGSTOP');
  return engine!;
}

it('keeps an import whose page or program has gone as its dataset, and takes it back whole', async () => {
  const file = join(program.userData, 'members.csv');
  const rows = Array.from({ length: 5_000 }, (_, n) => `Ada,Lund${n},ada${n}@example.org`);
  writeFileSync(file, ['first_name,last_name,email', ...rows].join('\n'));
  let engine = await stopInTheMiddle(file);
  expect(await datasets()).toMatchObject([{ fileName: 'members.csv', importState: 'running' }]);
  const agent = await Agent.connect(await endpointOf(program));
  const importAgain = async () => (await agent.call('vandrel_amblet_import_file', { filePath: file })).texts[0]!;
  expect(await importAgain()).toContain('is being imported already');
  await program.page.getByRole('link', { name: 'Home' }).click();
  await program.page.getByText(/^Customers · [1-9]/).waitFor();
  await program.page.getByRole('link', { name: 'Profiles' }).click();
  await program.page.getByRole('row', { name: /Customers .*Person [1-9][\d,]* [1-9]/ }).waitFor();
  // The reload has to come before SIGCONT. Were the engine woken first, the page would still be
  // there to go on with its import.
  await program.page.reload();
  process.kill(engine, 'SIGCONT');
  await expect.poll(datasets).toEqual(onlyCutOff);

  const refusal = await importAgain();
  expect(refusal).toMatch(/cut off: \d+ of 5000 records .* Remove batch \S+ with vandrel_amblet_remove_batch/);
  // The id is taken from the text of the refusal, which has to be enough for an agent to clear the
  // way by itself.
  const batchId = /Remove batch (\S+)/.exec(refusal)![1];
  const profileId = await program.page.evaluate(() => window.vandrel!.profiles.activeId());
  await agent.json('vandrel_amblet_remove_batch', { profileId, batchId });
  expect(await datasets()).toEqual([]);

  engine = await stopInTheMiddle(file);
  // SIGKILL gives the program no chance to note that the import ended, so the next start has to
  // tell it from what was stored before.
  program.process.kill('SIGKILL');
  // The engine is a process of its own and would stay frozen after the program's death.
  process.kill(engine, 'SIGCONT');
  program = await Program.start({ userData: program.userData });
  await program.page.getByText('http://localhost').waitFor();
  await program.page.getByRole('button', { name: 'Look Up an Identity' }).first().waitFor();
  await program.page.getByText('Vandrel has merged').waitFor();
  await program.page.keyboard.press('6');
  await program.page.getByRole('row', { name: /Members .*[1-9][\d,]* of 5,000/ }).click();
  await program.page.getByText('Delete this dataset before you import the file again').waitFor();
  await program.page.getByRole('button', { name: 'Dataset actions' }).click();
  await program.page.getByRole('menuitem', { name: 'Delete Dataset' }).click();
  await program.page.getByRole('dialog').getByRole('button', { name: 'Delete Dataset' }).click();
  await expect.poll(datasets).toEqual([]);
});

it('imports a sample file anew whose import was cut off', async () => {
  const { page } = program;
  await page.evaluate(async () => {
    const { batches, profiles } = window.vandrel!;
    const profileId = (await profiles.activeId())!;
    // Stored directly as an interrupted import leaves it: 1 of 706 records, marked as `cut-off`.
    const counts = { totalRecords: 706, recordsAdded: 1, recordsFailed: 0, duplicateGroups: 0, singletons: 1 };
    const file = { fileName: 'newsletter.csv', fileExtension: '.csv', fileSize: 0, columnMapping: {} };
    const times = { startedAt: 1, completedAt: 1 };
    await batches.save({
      entry: { id: 'cut-off', profileId, useCaseId: 'person', importState: 'cut-off', ...file, ...times, ...counts },
      sourceFilePath: 'newsletter.csv',
      records: [{ id: 'r1', firstName: 'Ada' }],
    });
  });
  await page.keyboard.press('5');
  await page.getByRole('button', { name: 'Sample Data' }).click();
  await page.getByRole('menuitem', { name: 'Import Sample Data' }).click();
  const newsletters = async () => (await datasets()).filter(({ fileName }) => fileName === 'newsletter.csv');
  // One entry with 706 records means that the new import has replaced the old dataset instead of
  // standing beside it. `toEqual` passes over undefined properties, so this also requires that
  // `importState` is no longer set.
  await expect.poll(newsletters).toEqual([{ fileName: 'newsletter.csv', currentRecords: 706 }]);
});

it('offers something to look up also when the engine was gone as soon as all records had arrived', async () => {
  const { page } = program;
  await startProfile(program);
  // As that leaves them: listed, and no entity suggested.
  await importRecords(page, 'late.csv', [
    { id: 'l1', source: 'late', firstName: 'Ada', lastName: 'Lund', address: {} },
  ]);
  await page.getByRole('link', { name: 'Home' }).click();
  await page.getByText('Vandrel has merged').waitFor();
});
