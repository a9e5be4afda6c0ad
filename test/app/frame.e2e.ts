/*
 * Tests the program as a process: what it keeps over a restart, how it refuses bad input or a bad
 * data folder, and how it starts and ends next to another run. Most tests look at both sides, the
 * page through its bridge and the data folder on disk. Programs go through a local start function
 * that remembers them for removal; a test that needs a folder prepared creates it first and passes
 * it in.
 */
import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { setTimeout as sleep } from 'node:timers/promises';
import { afterEach, expect, it } from 'vitest';
import { mainFile, newUserData, Program } from './program.ts';

/**
 * A list, because a test may start more than one program. A start that fails is not entered, and
 * splice empties the list so that the next test begins with none.
 */
const opened: Program[] = [];
async function start(options?: Parameters<typeof Program.start>[0]): Promise<Program> {
  const program = await Program.start(options);
  opened.push(program);
  return program;
}
afterEach(async () => {
  for (const program of opened.splice(0)) await program.remove();
});

const settingsOf = (userData: string) => JSON.parse(readFileSync(join(userData, 'vandrel-amblet.json'), 'utf8'));

it('keeps theme and language over a restart', async () => {
  const first = await start();
  await first.page.getByText('No profile active').waitFor();
  await first.page.evaluate(async () => {
    await window.vandrel!.theme.set('dark');
    await window.vandrel!.locale.set('de');
  });
  expect(await first.quit()).toBe(0);

  const second = await start({ userData: first.userData });
  await second.page.locator('html.dark[lang=de]').waitFor();
  await second.page.getByText('Kein Profil aktiv').waitFor();
  expect(second.pageErrors).toEqual([]);
});

it('refuses a bad payload with the reason alone and leaves the disk as it is', async () => {
  const { page, userData } = await start();
  await page.evaluate(() => window.vandrel!.theme.set('dark'));
  // The rejection is turned into its message inside the page. Had the value been accepted, the
  // text "accepted" would fail the match.
  const failure = await page.evaluate(() =>
    window.vandrel!.theme.set('Dark' as 'dark').then(
      () => 'accepted',
      (error) => error.message,
    ),
  );
  expect(failure).toMatch(/"system"\|"light"\|"dark"/);
  // Other settings may still be saved after the start.
  expect(settingsOf(userData).theme).toBe('dark');
});

it('names a settings file that it can’t read, leaves it as it is, and ends', async () => {
  const userData = newUserData();
  const file = join(userData, 'vandrel-amblet.json');
  // The closing brace is missing, so this is not valid JSON.
  writeFileSync(file, '{"theme": "dark"');
  await expect(start({ userData })).rejects.toThrow(file);
  expect(readFileSync(file, 'utf8')).toBe('{"theme": "dark"');
});

it('names a data folder that it can’t use', async () => {
  const userData = newUserData();
  // A folder stands where the program needs its lock file, so the file can't be opened.
  mkdirSync(join(userData, 'running.lock'));
  await expect(start({ userData })).rejects.toThrow(`can't be used: ${userData}`);
});

it('shows its own page, whatever page the environment names', async () => {
  const { page } = await start({ env: { VANDREL_DEV_SERVER: 'http://127.0.0.1:9' } });
  expect(page.url()).toMatch(/^https:\/\/workbench\.invalid\//);
});

it('goes on when its terminal is gone', async () => {
  const { process, page } = await start();
  // Closes the test's ends of the pipes, so that whatever the program writes there afterwards
  // fails.
  process.stdout?.destroy();
  process.stderr?.destroy();
  // Each of them is a line of the log.
  for (let i = 0; i < 3; i++) await page.evaluate(() => window.vandrel!.analytics.track('', {}));
  expect(await page.evaluate(() => window.vandrel!.theme.get())).toBe('light');
  expect(process.exitCode).toBeNull();
});

it('saves a dataset whole that is being written when the program ends', async () => {
  const userData = newUserData();
  const profiles = [{ id: 'p', name: 'People', useCaseId: 'person' }];
  writeFileSync(join(userData, 'vandrel-amblet.json'), JSON.stringify({ profiles }));
  const program = await start({ userData });
  const saving = program.page.evaluate(() => {
    // A million records make the writing last long enough for the program to be asked to end in
    // the middle of it.
    const records = Array.from({ length: 1_000_000 }, (_, n) => ({ id: `r${n}` }));
    const entry = {
      id: 'late',
      profileId: 'p',
      useCaseId: 'person' as const,
      fileName: 'people.csv',
      fileExtension: '.csv',
      fileSize: 1,
      columnMapping: {},
      startedAt: 1,
      completedAt: 2,
      totalRecords: records.length,
      recordsAdded: records.length,
      recordsFailed: 0,
      duplicateGroups: 0,
      singletons: 0,
    };
    return window.vandrel!.batches.save({ entry, sourceFilePath: '/gone.csv', records });
  });
  // The page may vanish before it gets its answer. Without this handler the rejection would go
  // unhandled and fail the run.
  saving.catch(() => {});
  const folder = join(program.userData, 'profiles', 'p', 'batches', 'late');
  // The dataset's folder is the sign that writing has begun; quitting earlier would test nothing.
  while (!existsSync(folder)) await sleep(1);
  expect(await program.quit()).toBe(0);
  // Both halves have to be there: the entry in the settings and the finished file, with no
  // temporary file beside it.
  expect(settingsOf(program.userData).batches.p).toHaveLength(1);
  expect(readdirSync(folder)).toEqual(['records.json']);
});

it('goes on from what the program before it has saved last, and clears away what it could not finish', async () => {
  const userData = newUserData();
  const dataset = join(userData, 'profiles', 'p', 'batches', 'b');
  mkdirSync(dataset, { recursive: true });
  for (const name of ['records.json', 'records.json.1.0.tmp']) writeFileSync(join(dataset, name), '[]');
  const ending = new DatabaseSync(join(userData, 'running.lock'));
  // The test plays a predecessor that is still ending, by holding an exclusive transaction on the
  // lock file.
  ending.exec('BEGIN EXCLUSIVE');
  // Not awaited here, because the start can't finish before the lock is released below.
  const program = start({ userData });
  // This file appears once the new program has come up and found the lock taken.
  while (!existsSync(join(userData, 'second-start'))) await sleep(1);
  // Written while the new program waits. It can only report "dark" if it reads the settings after
  // it has the lock, not before.
  writeFileSync(join(userData, 'vandrel-amblet.json'), '{"theme": "dark"}');
  ending.close();
  expect(await (await program).page.evaluate(() => window.vandrel!.theme.get())).toBe('dark');
  await expect.poll(() => readdirSync(dataset)).toEqual(['records.json']);
});

it('ends once and cleanly when asked twice', async () => {
  const program = await start();
  // The first request to end; quit is the second, and the exit code still has to be 0.
  program.process.kill('SIGTERM');
  expect(await program.quit()).toBe(0);
});

it('leaves no browser behind when it ends while that starts', async () => {
  const userData = newUserData();
  // Spawned directly, because the signal has to arrive while the browser is still starting.
  const program = spawn(process.execPath, [mainFile], {
    env: { ...process.env, VANDREL_USER_DATA: userData },
    stdio: 'ignore',
  });
  const ended = once(program, 'exit');
  const browser = join(userData, 'browser');
  // The lock is a symbolic link whose target need not exist. existsSync follows links and would
  // call it missing, so the folder's names are searched instead.
  while (!existsSync(browser) || !readdirSync(browser).includes('SingletonLock')) await sleep(1);
  program.kill('SIGTERM');
  // Exit code 0 and no signal: the program ended by itself instead of being killed.
  expect(await ended).toEqual([0, null]);
  // The double w keeps ps from cutting long lines, in which the data folder's path might otherwise
  // be lost.
  const processes = execFileSync('ps', ['-A', '-ww', '-o', 'args='], { encoding: 'utf8' }).split('\n');
  // Its helpers, each of a type, notice a moment later that it has gone.
  expect(processes.filter((args) => args.includes(userData) && !args.includes('--type='))).toEqual([]);
  rmSync(userData, { recursive: true, maxRetries: 20 });
});
