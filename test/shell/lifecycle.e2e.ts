/*
 * Starts the program as separate processes on one user-data folder and checks how starts, kills
 * and endings affect each other, judged by exit codes and printed output. A last test covers a
 * page that reloads or crashes, in a shell opened within the test process. Each test gets a fresh
 * folder, and whatever it started is killed before that folder is removed.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, onTestFinished } from 'vitest';
import { connectToPage, openTestShell } from './test-shell.ts';

interface Program {
  child: ChildProcess;
  output(): string;
  ended: Promise<unknown[]>;
}

let userData: string;
const started: Program[] = [];

beforeEach(() => {
  userData = mkdtempSync(join(tmpdir(), 'shell-lifecycle-'));
});
afterEach(async () => {
  // `splice(0)` empties the list for the next test. Awaiting `ended` also works for a program that
  // has long exited, because `start` begins to listen at once.
  for (const { child, ended } of started.splice(0)) {
    child.kill('SIGKILL');
    await ended;
  }
  // Retries, as processes of the browser may still be writing there.
  rmSync(userData, { recursive: true, force: true, maxRetries: 20 });
});

function start(): Program {
  const child = spawn(process.execPath, [join(import.meta.dirname, 'program.ts'), userData]);
  let output = '';
  for (const stream of [child.stdout, child.stderr]) stream.on('data', (data) => (output += data));
  const program = { child, output: () => output, ended: once(child, 'exit') };
  started.push(program);
  return program;
}

async function startWithWindow(): Promise<Program> {
  const program = start();
  await expect.poll(program.output).toContain('window open');
  return program;
}

it('ends a second start with code 0 and goes on in the first', async () => {
  const first = await startWithWindow();
  const second = start();
  // The pair is exit code and signal.
  expect(await second.ended).toEqual([0, null]);
  expect(second.output()).toBe('');
  expect(first.child.exitCode).toBeNull();
});

it('starts again after a kill, and takes the place of a program that is ending', async () => {
  const killed = await startWithWindow();
  killed.child.kill('SIGKILL');
  await killed.ended;

  const ending = await startWithWindow();
  ending.child.kill('SIGTERM');
  // Started without waiting for the other to end, so both meet on the same folder.
  const next = await startWithWindow();
  expect(await ending.ended).toEqual([0, null]);
  expect(next.child.exitCode).toBeNull();
});

it('tells of a browser that was killed, and ends as if the window had been closed', async () => {
  const program = await startWithWindow();
  // Linux lists the child processes here as numbers in one line; the last one is taken as the
  // browser.
  const [browserId] = /\d+$/.exec(
    readFileSync(`/proc/${program.child.pid}/task/${program.child.pid}/children`, 'utf8').trim(),
  )!;
  process.kill(Number(browserId), 'SIGKILL');
  expect(await program.ended).toEqual([0, null]);
  expect(program.output()).toMatch(/The browser has ended \(SIGKILL\)[\s\S]*all windows closed/);
});

it('loads a crashed page again, with its bridge, and tells of each page that has left', async () => {
  const { page, window, userData, close } = await openTestShell();
  onTestFinished(close);
  let left = 0;
  window.on('pageLeft', () => left++);
  await page.reload();
  await expect.poll(() => left).toBe(1);
  const session = await page.context().newCDPSession(page);
  // Not awaited, and a rejection is ignored: the page that should answer is the one that crashes.
  session.send('Page.crash').catch(() => {});
  await expect.poll(() => left).toBe(2);
  // Connects anew at each attempt, since the old page object belongs to the crashed page. A
  // failure becomes a string, so polling goes on.
  const echo = async () => (await connectToPage(userData)).evaluate(() => transport.call('echo', [1]));
  await expect.poll(() => echo().catch(String)).toEqual([1]);
});
