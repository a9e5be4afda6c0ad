/*
 * Measures screening files of names against a profile of 100,000 people: speed, blocked page and
 * main process, gaps in the progress, cancelling, first views of a large result, and memory. The
 * profile is filled by an engine of its own before the program activates it. The queries are taken
 * from the same records, so matches are to be expected. The functions at the end run in the page,
 * and the views rely on the run that screen started last under the id "bench".
 */
import { execFileSync } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { importRecords } from '../engine/bench/speed.ts';
import { createPeople } from '../engine/bench/world-people.ts';
import type { RecordContent } from '../engine/src/record.ts';
import { RunningEngine } from '../engine/test/running-engine.ts';
import type { Benchmark } from '../scripts/bench.ts';
import { build } from '../scripts/build.ts';
import { toCsv } from '../src/shared/csv.ts';
import type { BatchSearchRowsRequest } from '../src/shared/ipc-contracts/screening.ts';
import { Program } from '../test/app/program.ts';

const RECORDS = 100_000;
const ROWS = 10_000;
const COLUMNS = ['firstName', 'lastName', 'dateOfBirth'] as const;

/** A full installation against which a file of the usual length is screened, and then the longest one by names alone. */
export async function* benchmarks(): AsyncGenerator<Benchmark> {
  await build('e2e');
  const { records } = createPeople({ records: RECORDS, isFair: false });
  const program = await Program.start();
  try {
    await startFullProfile(program, records);
    // Row n asks for record n * 7 modulo 100,000, so row 14,286 comes to record 2. As 7 and
    // 100,000 have no common factor, even the longest file names no record twice.
    const file = (name: string, columns: readonly (typeof COLUMNS)[number][], rows: number) => {
      const path = join(program.userData, name);
      // Not in the order in which the records came.
      const queries = Array.from({ length: rows }, (_, n) => records[(n * 7) % RECORDS]!);
      writeFileSync(
        path,
        toCsv(
          columns,
          queries.map((query) => columns.map((column) => query[column] ?? '')),
        ),
      );
      return path;
    };
    await program.page.evaluate(screen, file('first.csv', COLUMNS, 100)); // the engine reads its records
    const usual = await program.page.evaluate(screen, file('usual.csv', COLUMNS, ROWS));
    yield {
      name: `screen ${ROWS} names with dates of birth`,
      unit: 'rows/s',
      atLeast: 500,
      // The floor of 500 rows a second allows 20 seconds for the 10,000 rows.
      count: async () => ROWS / usual.seconds,
    };
    yield { name: '  longest block of the page', unit: 'ms', atMost: 50, count: async () => usual.pageBlockMs };
    yield {
      name: '  longest wait for an answer of the main process',
      unit: 'ms',
      count: async () => usual.mainBlockMs,
    };
    yield { name: '  longest time without progress', unit: 'ms', count: async () => usual.progressGapMs };
    yield {
      name: '  from the wish to cancel to the result',
      unit: 'ms',
      // Screens the file of 10,000 rows once more, under another run id, and breaks it off after
      // the first match.
      count: () => program.page.evaluate(cancel, join(program.userData, 'usual.csv')),
    };

    // Starts after the smaller runs, so the figure covers the large file and the views of its
    // rows.
    const memory = watchMemory(program.process.pid!);
    const large = await program.page.evaluate(screen, file('large.csv', ['firstName', 'lastName'], RECORDS));
    yield { name: `screen ${RECORDS} names`, unit: 'rows/s', count: async () => RECORDS / large.seconds };
    // Each changes one thing about the plain request of timeOfView. The names speak of a first
    // time, so a second call of the same view would measure something else.
    const views: [string, Partial<BatchSearchRowsRequest>][] = [
      ['show its rows for the first time', {}],
      ['sort them by a text for the first time', { sort: { column: 'input.lastName', dir: 'asc' } }],
      ['search them for the first time', { chips: [{ id: '', field: '*', op: '=', values: ['anna'] }] }],
      [
        'filter them by the number of entities',
        { chips: [{ id: '', field: 'entities', op: '>=', values: ['2'], match: 'num' }] },
      ],
    ];
    for (const [name, view] of views) {
      yield { name: `  ${name}`, unit: 'ms', atMost: 500, count: () => program.page.evaluate(timeOfView, view) };
    }
    // Asking for the figure also ends the watch, so this has to stay behind the views.
    yield { name: '  most memory of the main process', unit: 'MB', atMost: 1000, count: async () => memory() };
  } finally {
    await program.remove();
  }
}

async function startFullProfile({ page, userData }: Program, records: readonly RecordContent[]): Promise<void> {
  const { id } = await page.evaluate(() => window.vandrel!.profiles.upsert({ name: 'Customers', useCaseId: 'person' }));
  // Works directly in the folder of the new profile, which is why the profile is created first:
  // the folder is named after its id.
  const engine = await RunningEngine.start({ dataDir: join(userData, 'profiles', id) });
  await importRecords(engine, records);
  // The folder must be released before activate lets the program use it.
  await engine.stop();
  await page.evaluate((profileId) => window.vandrel!.runtime.activate(profileId), id);
}

/** Gives the most that a process has taken until then. */
function watchMemory(pid: number): () => number {
  let most = 0;
  const look = () => {
    // ps tells the resident memory in kilobytes: 512,000 becomes 500 MB.
    most = Math.max(most, Number(execFileSync('ps', ['-o', 'rss=', '-p', String(pid)], { encoding: 'utf8' })) / 1024);
  };
  // Looks twice a second, so a peak that comes and goes between two looks stays unseen.
  const timer = setInterval(look, 500);
  return () => {
    clearInterval(timer);
    return most;
  };
}

// These run in the page.

async function screen(filePath: string) {
  const { batchSearch, profiles } = window.vandrel!;
  const times = { seconds: 0, pageBlockMs: 0, mainBlockMs: 0, progressGapMs: 0 };
  const blocks = new PerformanceObserver((list) => {
    for (const { duration } of list.getEntries()) times.pageBlockMs = Math.max(times.pageBlockMs, duration);
  });
  blocks.observe({ type: 'longtask' });
  let heardAt: number | undefined;
  // Only gaps between two messages of the searching phase count. Any other phase clears heardAt,
  // so the time spent in it is not taken for a standstill.
  const stopListening = batchSearch.onProgress(({ phase }) => {
    const now = performance.now();
    if (phase === 'searching' && heardAt !== undefined) {
      times.progressGapMs = Math.max(times.progressGapMs, now - heardAt);
    }
    heardAt = phase === 'searching' ? now : undefined;
  });
  const start = performance.now();
  let isRunning = true;
  const columnMapping = { firstName: 'firstName', lastName: 'lastName', dateOfBirth: 'dateOfBirth' };
  // The flag ends the loop below whether the run succeeds or fails; a failure then comes out at
  // the await of run.
  const run = batchSearch.start({ runId: 'bench', filePath, columnMapping }).finally(() => {
    isRunning = false;
  });
  while (isRunning) {
    const asked = performance.now();
    await profiles.activeId();
    times.mainBlockMs = Math.max(times.mainBlockMs, performance.now() - asked);
    await new Promise((resolve) => setTimeout(resolve, 20));
  }
  const { metadata } = await run;
  // The loop notices the end after its current pass, so up to 20 ms and one answer are included.
  times.seconds = (performance.now() - start) / 1000;
  blocks.disconnect();
  stopListening();
  // A run that broke off or matched nothing may be quick; it must not be reported as a speed.
  if (metadata.outcome !== 'complete' || metadata.counts.matched === 0) throw new Error(JSON.stringify(metadata));
  return times;
}

async function cancel(filePath: string): Promise<number> {
  const { batchSearch } = window.vandrel!;
  // Listens before the run starts, so that no message is missed, and stops at the first one with a
  // match. Cancelling any earlier might hit a run that has not begun its search.
  const hasBegun = new Promise<void>((resolve) => {
    const stopListening = batchSearch.onProgress(({ matched }) => {
      if (matched === 0) return;
      stopListening();
      resolve();
    });
  });
  const columnMapping = { firstName: 'firstName', lastName: 'lastName' };
  const run = batchSearch.start({ runId: 'cancelled', filePath, columnMapping });
  await hasBegun;
  const asked = performance.now();
  await batchSearch.cancel('cancelled');
  await run;
  // Covers both the answer to the cancel call and the end of the run itself, whichever comes
  // later.
  return performance.now() - asked;
}

async function timeOfView(view: Partial<BatchSearchRowsRequest>): Promise<number> {
  const start = performance.now();
  // The view is spread last, so its sort or chips add to the defaults or replace them.
  await window.vandrel!.batchSearch.rows({ runId: 'bench', offset: 0, limit: 200, withProfiles: true, ...view });
  return performance.now() - start;
}
