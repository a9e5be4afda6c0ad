// Prints what the engine promises about speed beside what this machine does. Takes about a minute;
// other work on the machine shows in every figure but the first, which compares two servers.
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import {
  compareSubmissions,
  importRecords,
  residentMB,
  searchesPerSecond,
  timeOfSearches,
  timeOfStart,
} from '../engine/bench/speed.ts';
import { largeEntityTimes, laterImportMs, openPeople } from '../engine/bench/speed-linking.ts';
import { createPeople } from '../engine/bench/world-people.ts';
import { buildEngine } from '../engine/build.ts';

/**
 * Large enough that the slices taken below, of 3,000 and 10,000 records, are only a part of what
 * the engine holds.
 */
const COUNT = 100_000;

await buildEngine();
const { records } = createPeople({ records: COUNT, isFair: false });
const folder = await mkdtemp(join(tmpdir(), 'engine-speed-'));
/**
 * A name of its own gives a measurement an empty place to start from. Only "imported" is used
 * twice, so that the second start finds the records which the first engine took in.
 */
const dataDir = (name: string) => join(folder, name);

/**
 * Pads to fixed columns of 62 and 24 characters. A longer text isn't cut but pushes the rest of
 * its row to the right.
 */
function print(what: string, figure: string, toReach: string) {
  console.log(`${what.padEnd(62)}${figure.padStart(24)}   ${toReach}`);
}
/**
 * Small times keep two decimals, since their targets are as low as 1 ms: 1.234 becomes "1.23 ms",
 * while 12.6 becomes "13 ms".
 */
const ms = (time: number) => `${time < 10 ? time.toFixed(2) : Math.round(time)} ms`;

try {
  print(`${COUNT.toLocaleString('en-US')} records, 16 requests in flight`, 'measured', 'to reach');

  // Has to come first: the rate of the bare server, rates.echo, is also the measure for the import
  // further down.
  const rates = await compareSubmissions(dataDir('compared'), records, 5_000);
  const share = `${Math.round(100 * rates.share)} %`;
  const bySecond = `${Math.round(rates.engine)} of ${Math.round(rates.echo)}/s`;
  print('submissions answered, of what a bare server echoes', `${share} (${bySecond})`, '70 %, better 80 %');

  const first = await timeOfStart(dataDir('imported'), 'none');
  const { answeredPerSecond, perSecond, untilReadyMs } = await importRecords(first.engine, records);
  print('submissions answered while all of them are imported', `${Math.round(answeredPerSecond)}/s`, '8,600/s');
  // Set against the bare server and not against a fixed rate, so that the share says something on
  // a slow machine too: 9,000 a second beside an echo of 12,000 gives "75 % (9000/s)".
  const importShare = `${Math.round((100 * perSecond) / rates.echo)} % (${Math.round(perSecond)}/s)`;
  print('the same for an import of all of them, linking included', importShare, '70 %, better 80 %');
  print('from the last answer of the import until all is linked', ms(untilReadyMs), '5 s');
  print('resident memory after it', `${Math.round(residentMB(first.engine))} MB`, '800 MB');
  // Stopped only after its memory was read, and before the next start opens the same folder.
  await first.engine.stop();

  const { engine, firstAnswerMs, firstDataMs, firstSearchMs } = await timeOfStart(dataDir('imported'), 'r1');
  const startTimes = [firstAnswerMs, firstDataMs, firstSearchMs].map(ms).join(', ');
  print('start: first answer, first with data, first search', startTimes, '1 s, 2 s, 6 s');
  const searches = await timeOfSearches(engine, records.slice(0, 3_000));
  const searchTimes = `${ms(searches.medianMs)}, ${ms(searches.slowMs)}`;
  print('search by name and one more field: median, 99th percentile', searchTimes, '2 ms, 20 ms');
  print('search by country alone', ms(searches.countryMs), '50 ms');
  const searchRate = await searchesPerSecond(engine, records.slice(0, 10_000));
  print('searches of a batch search', `${Math.round(searchRate)}/s`, '1,500/s');
  print('resident memory after a start and searches', `${Math.round(residentMB(engine))} MB`, '800 MB');
  await engine.stop();

  const inProcess = await openPeople(dataDir('linked'));
  print('a later import of 4,000, until all is linked', ms(await laterImportMs(inProcess, records, 4_000)), '6 s');
  await inProcess.engine.close();

  const large = await openPeople(dataDir('large'));
  const { joiningMs, leavingMs, readingMs } = await largeEntityTimes(large);
  print('one record joins an entity of 5,000, one leaves it', `${ms(joiningMs)}, ${ms(leavingMs)}`, '1 ms, 5 ms');
  print('all records and edges of that entity, read for an answer', ms(readingMs), '200 ms');
  await large.engine.close();
} finally {
  // Also runs when a measurement throws: the rows printed so far stay on the screen, and the data
  // of all engines goes with the one folder.
  await rm(folder, { recursive: true, force: true });
}
