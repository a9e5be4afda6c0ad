// What users and callers wait for, measured on the running executable.
import { type ChildProcess, execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { freePort } from '../../test/free-port.ts';
import type { RecordContent } from '../src/record.ts';
import { callerOperations } from '../test/caller-operations.ts';
import { RunningEngine } from '../test/running-engine.ts';
import { request, SpeedClient } from './speed-client.ts';

const { BatchSubmit, McpSearch, RecentSearchCount, ReconcileEntityByRecord } = callerOperations('person') as Record<
  'BatchSubmit' | 'McpSearch' | 'RecentSearchCount' | 'ReconcileEntityByRecord',
  string
>;

const submission = (port: number, record: RecordContent) =>
  request(port, BatchSubmit, { input: { records: [{ address: {}, ...record }] } });

/** Both servers in turns, in slices short enough for the machine to be the same for both. */
export async function compareSubmissions(dataDir: string, records: readonly RecordContent[], sliceSize: number) {
  const engine = await RunningEngine.start({ dataDir });
  const echo = await startEcho();
  const [toEngine, toEcho] = [new SpeedClient(engine.port), new SpeedClient(echo.port)];
  const rates = { engine: [] as number[], echo: [] as number[] };
  for (let at = 0; at < records.length; at += sliceSize) {
    const slice = records.slice(at, at + sliceSize);
    const toBoth = {
      engine: slice.map((record) => submission(engine.port, record)),
      echo: slice.map((record) => submission(echo.port, record)),
    };
    let start = performance.now();
    await toEngine.send(toBoth.engine);
    // Most of them are linked by now; what is left, and the sync of the file, must not disturb the echo's turn.
    rates.engine.push(perSecond(slice.length, start));
    await engine.assembled();
    start = performance.now();
    await toEcho.send(toBoth.echo);
    rates.echo.push(perSecond(slice.length, start));
  }
  await engine.stop();
  echo.process.kill();
  return {
    engine: median(rates.engine),
    echo: median(rates.echo),
    // Slice by slice: what else the machine does changes from one to the next.
    share: median(rates.engine.map((rate, index) => rate / rates.echo[index]!)),
  };
}

/** An import as the workbench does it: until the last answer, and from then until every record is linked. */
export async function importRecords(engine: RunningEngine, records: readonly RecordContent[]) {
  const client = new SpeedClient(engine.port);
  const submissions = records.map((record) => submission(engine.port, record));
  const start = performance.now();
  await client.send(submissions);
  const answered = performance.now();
  await engine.assembled();
  return {
    answeredPerSecond: (1000 * records.length) / (answered - start),
    perSecond: perSecond(records.length, start),
    untilReadyMs: performance.now() - answered,
  };
}

/** From the start of the process to its first answer, to the first that shows a record, and to the first search. */
export async function timeOfStart(dataDir: string, recordID: string) {
  const start = performance.now();
  const engine = await RunningEngine.start({ dataDir });
  const firstAnswerMs = performance.now() - start;
  await engine.query(ReconcileEntityByRecord, { id: recordID });
  const firstDataMs = performance.now() - start;
  await engine.query(McpSearch, { input: { parameters: { source: 'bench', lastName: 'Berger', address: {} } } });
  const firstSearchMs = performance.now() - start;
  return { engine, firstAnswerMs, firstDataMs, firstSearchMs };
}

export async function timeOfSearches(engine: RunningEngine, records: readonly RecordContent[]) {
  const client = new SpeedClient(engine.port, 1);
  const searches = records.map(({ firstName, lastName, dateOfBirth, email, phone, address }) => {
    const other = dateOfBirth ? { dateOfBirth } : email ? { email } : { phone };
    const parameters = {
      source: 'bench',
      firstName,
      lastName,
      ...other,
      address: address ? { city: address.city } : {},
    };
    return request(engine.port, McpSearch, { input: { parameters } });
  });
  const times = (await client.send(searches)).toSorted();
  const country = { source: 'bench', address: { country: 'DE' } };
  const [countryMs] = await client.send([request(engine.port, RecentSearchCount, { input: { parameters: country } })]);
  return {
    medianMs: times[times.length >> 1]!,
    slowMs: times[Math.floor(times.length * 0.99)]!,
    countryMs: countryMs!,
  };
}

/** As in a batch search: every row of a file, with all that it knows. */
export async function searchesPerSecond(engine: RunningEngine, records: readonly RecordContent[]): Promise<number> {
  const client = new SpeedClient(engine.port);
  const searches = records.map(({ id: _id, recordedAt: _recordedAt, address = {}, ...fields }) => {
    const { lat: _lat, lng: _lng, ...place } = address;
    return request(engine.port, McpSearch, { input: { parameters: { ...fields, address: place }, pageSize: 100 } });
  });
  const start = performance.now();
  await client.send(searches);
  const rate = perSecond(searches.length, start);
  return rate;
}

export function residentMB({ process: { pid } }: RunningEngine): number {
  return Number(execFileSync('ps', ['-o', 'rss=', '-p', String(pid)], { encoding: 'utf8' })) / 1024;
}

async function startEcho(): Promise<{ port: number; process: ChildProcess }> {
  const port = await freePort();
  const child = spawn(process.execPath, [join(import.meta.dirname, 'speed-echo.ts'), String(port)], {
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  await once(child.stdout, 'data');
  return { port, process: child };
}

function perSecond(count: number, start: number): number {
  return (1000 * count) / (performance.now() - start);
}

export function median(values: readonly number[]): number {
  return values.toSorted((a, b) => a - b)[values.length >> 1]!;
}
