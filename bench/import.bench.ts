/*
 * Measures how fast people from a CSV file become a dataset: by an engine alone, by the program
 * with a profile of its own, and by the program connected to a separately started engine. All
 * three get the same records. The work is done between the yields, and the figures handed out
 * merely repeat what was measured. Inside the program a function in the page does the timing and
 * reports through the document title.
 */
import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { importRecords } from '../engine/bench/speed.ts';
import { createPeople } from '../engine/bench/world-people.ts';
import type { RecordContent } from '../engine/src/record.ts';
import { RunningEngine } from '../engine/test/running-engine.ts';
import type { Benchmark } from '../scripts/bench.ts';
import { build } from '../scripts/build.ts';
import { toCsv } from '../src/shared/csv.ts';
import { newUserData, Program } from '../test/app/program.ts';
import { chooseImportFile, startProfile } from '../test/app/steps.ts';

const RECORDS = 100_000;

/**
 * Gives the header line and the cells alike: Object.keys and Object.values go through it in the
 * same order, so a column is added or moved in this one place.
 */
const COLUMNS: Record<string, (record: RecordContent) => string | undefined> = {
  first_name: (record) => record.firstName,
  last_name: (record) => record.lastName,
  date_of_birth: (record) => record.dateOfBirth,
  email: (record) => record.email,
  phone: (record) => record.phone,
  street: (record) => record.address?.street,
  house_number: (record) => record.address?.houseNumber,
  postal_code: (record) => record.address?.postalCode,
  city: (record) => record.address?.city,
  country: (record) => record.address?.country,
};

interface ImportTimes {
  wholeSeconds: number;
  /** From the first to the last answer. */
  perSecond: number;
  pageBlockMs: number;
  mainBlockMs: number;
}

/** A full installation, from a file to its dataset. What else the machine does shows in every figure. */
export async function* benchmarks(): AsyncGenerator<Benchmark> {
  await build('e2e');
  const folder = newUserData();
  try {
    const { records } = createPeople({ records: RECORDS, isFair: false });
    const file = join(folder, 'people.csv');
    // An absent value becomes an empty cell; without that, the row would hold undefined where text
    // is expected.
    const cells = records.map((record) => Object.values(COLUMNS).map((cell) => cell(record) ?? ''));
    writeFileSync(file, toCsv(Object.keys(COLUMNS), cells));

    const engine = await RunningEngine.start({ dataDir: join(folder, 'engine') });
    const { perSecond } = await importRecords(engine, records);
    // Stopped before the program starts its import, so that the two do not share the machine while
    // being measured.
    await engine.stop();
    yield { name: "the engine's own rate", unit: 'records/s', count: async () => perSecond };

    // With 100,000 records, a floor of 2500 a second leaves 40 seconds between the first and the
    // last answer.
    yield* benchmarksOf(`${RECORDS} records`, 2500, await importInProgram(file, startProfile));

    const deployment = await RunningEngine.start({ dataDir: join(folder, 'deployment') });
    const times = await importInProgram(file, (program) => connectTo(program, deployment.url));
    await deployment.stop();
    yield* benchmarksOf(`${RECORDS} records into a deployment`, 3000, times);
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}

function* benchmarksOf(what: string, perSecond: number, times: ImportTimes): Generator<Benchmark> {
  // The value is known already, so asking for the count again repeats no import.
  const figure = (name: string, unit: string, value: number) => ({ name, unit, count: async () => value });
  yield { ...figure(`import of ${what}`, 'records/s', times.perSecond), atLeast: perSecond };
  yield figure('  until it is through', 's', times.wholeSeconds);
  yield { ...figure('  longest block of the page', 'ms', times.pageBlockMs), atMost: 50 };
  yield figure('  longest wait for an answer of the main process', 'ms', times.mainBlockMs);
}

async function connectTo({ page }: Program, address: string): Promise<void> {
  await page.evaluate(async (apiUrl) => {
    await window.vandrel!.external.unmanaged.create({ draft: { name: 'Elsewhere', apiUrl } });
  }, address);
  // The address in the footer tells that the page has taken up the connection; only then may the
  // import file be chosen.
  await page.getByRole('contentinfo').getByText(address).waitFor();
}

const RESULT = 'imported ';

async function importInProgram(file: string, connect: (program: Program) => Promise<void>): Promise<ImportTimes> {
  const program = await Program.start();
  try {
    await connect(program);
    await chooseImportFile(program, file);
    // The function is sent to the page as text and cannot see the constants of this module, which
    // is why both come as an argument.
    await program.page.evaluate(runImport, { records: RECORDS, result: RESULT });
    // The numbers are read by position, so their order has to stay the one in which runImport
    // joins them.
    const figures = (await program.unwatchedUntilTitle(RESULT)).split(' ').map(Number);
    const [wholeSeconds, perSecond, pageBlockMs, mainBlockMs] = figures as [number, number, number, number];
    return { wholeSeconds, perSecond, pageBlockMs, mainBlockMs };
  } finally {
    await program.remove();
  }
}

/** Runs in the page: starts the import that is ready there, and writes its times into the title. */
function runImport({ records, result }: { records: number; result: string }) {
  // Written from two sides: the observer notes long tasks of the page, and reached notes slow
  // answers. The browser reports only tasks of more than 50 ms, so 0 means that none was longer.
  const blocks = { pageBlockMs: 0, mainBlockMs: 0 };
  new PerformanceObserver((list) => {
    for (const { duration } of list.getEntries()) blocks.pageBlockMs = Math.max(blocks.pageBlockMs, duration);
  }).observe({ type: 'longtask' });

  const button = (name: string) => [...document.querySelectorAll('button')].find((one) => one.textContent === name);
  const cardSays = (text: RegExp) => text.test(document.querySelector('.vr-run-card')?.textContent ?? '');
  // Each pass does two things: it looks whether the state is there, and it times one question to
  // the main process. A state is therefore noticed up to 20 ms and one answer late.
  const reached = async (isThere: () => boolean) => {
    while (!isThere()) {
      const asked = performance.now();
      await window.vandrel!.profiles.activeId();
      blocks.mainBlockMs = Math.max(blocks.mainBlockMs, performance.now() - asked);
      await new Promise((resolve) => setTimeout(resolve, 20));
    }
    return performance.now();
  };
  const run = async () => {
    const start = performance.now();
    button('Run Resolution')!.click();
    // The count must begin with a digit from 1 to 9, so that "0 / 100,000 records resolved" does
    // not pass for a first answer.
    const firstAnswer = await reached(() => cardSays(/[1-9][\d,]* \/ .* records resolved/));
    const lastAnswer = await reached(() => cardSays(/Finalizing Entities|Import Complete/));
    // An instance resolves its records by itself.
    const end = await reached(() => !document.querySelector('.vr-run-card') || Boolean(button('Search This Profile')));
    const perSecond = records / ((lastAnswer - firstAnswer) / 1000);
    const figures = [(end - start) / 1000, perSecond, blocks.pageBlockMs, blocks.mainBlockMs];
    document.title = result + figures.join(' ');
  };
  // Not awaited, so that evaluate returns at once and nothing from outside disturbs the page
  // during the import.
  void run();
}
