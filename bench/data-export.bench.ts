/*
 * Measures the export of 100,000 records in two settings, one after the other. The first stores a
 * profile with one dataset in a temporary folder, then times the exports to files and as one CSV
 * text, along with how long they block the main process. The second serves a CSV result from a
 * local server and tells how many records a second are written from it. Each setting makes its own
 * folder and removes it when its generator ends.
 */
import { once } from 'node:events';
import { createReadStream, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Benchmark } from '../scripts/bench.ts';
import type { BatchHistoryEntry } from '../src/shared/ipc-contracts/batches.ts';
import type { Profile } from '../src/shared/ipc-contracts/profiles.ts';
import { getUseCaseConfig } from '../src/shared/use-cases.ts';
import { toRecordInput } from '../src/shared/vandrel-adapters.ts';
import { duration, longestBlock } from './measures.ts';
import { peopleRows } from './people-rows.ts';

const RECORDS = 100_000;

export async function* benchmarks(): AsyncGenerator<Benchmark> {
  yield* localProfile();
  yield* cloudInstance();
}

/** A full installation, whose records all belong to an entity. */
async function* localProfile(): AsyncGenerator<Benchmark> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-export-'));
  // Has to stand before the dynamic imports: modules imported statically would be evaluated ahead
  // of this assignment.
  process.env.VANDREL_USER_DATA = folder;
  const { writeReconciled, writeRecords } = await import('../src/main/vandrel/datasets/batch-files.ts');
  const { persistence } = await import('../src/main/persistence/index.ts');
  const { startDataExport } = await import('../src/main/services/data-export/file-export.ts');
  const { exportAllDatasetsCsv } = await import('../src/main/services/data-export/run-data-export.ts');
  const passOn = async () => {
    // The loop has no body. It takes slice after slice and drops it, so that the whole text is
    // produced without being kept.
    for await (const _ of (await exportAllDatasetsCsv('bench')).slices);
  };
  const write = (format: 'csv' | 'jsonl') => () =>
    startDataExport({
      runId: 'bench',
      subject: { kind: 'profile', profileId: 'bench' },
      targetDir: join(folder, 'exports'),
      baseName: `people.${format}`,
      options: { format, enrichEntityId: true, limit: null, recordsPerFile: null },
    });
  try {
    const records = peopleRows(RECORDS).map((row, n) => toRecordInput({ ...row, id: `r${n}` }, 'person'));
    await writeRecords('bench', 'people', records);
    // Two neighbours share an entity: r0 and r1 belong to entity-0, r2 and r3 to entity-1. That
    // makes 50,000 entities.
    await writeReconciled(
      'bench',
      'people',
      records.map(({ id }, n) => [id, `entity-${n >> 1}`]),
    );
    persistence.saveProfiles([{ id: 'bench', name: 'Bench', useCaseId: 'person' } as Profile]);
    const entry = { id: 'people', profileId: 'bench', useCaseId: 'person', fileName: 'people.csv' };
    persistence.saveBatch({ ...entry, totalRecords: RECORDS } as BatchHistoryEntry);

    const work = [
      { name: 'export %s records as JSON Lines', run: write('jsonl') },
      { name: 'export %s records as CSV', run: write('csv') },
      { name: 'give %s records as one CSV text', run: passOn },
    ];
    for (const { name, run } of work) {
      yield { name: name.replace('%s', String(RECORDS)), measureMs: () => duration(run) };
      // Runs the same work a second time, since one run yields either its duration or its longest
      // block.
      yield { name: '  longest block of the main process', limitMs: 50, measureMs: () => longestBlock(run) };
    }
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}

/** From the end of the query on, as the thread that writes the files sees it. */
async function* cloudInstance(): AsyncGenerator<Benchmark> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-export-'));
  const { FilePartSink } = await import('../src/main/services/data-export/export-sinks.ts');
  const { instanceSource } = await import('../src/main/services/data-export/instance-source.ts');
  const { writeExport } = await import('../src/main/services/data-export/write-export.ts');
  const result = join(folder, 'result.csv');
  // Port 0 lets the system pick a free one, which is read from the address later. Any request is
  // answered with the whole file.
  const server = createServer((_request, response) => createReadStream(result).pipe(response)).listen(0, '127.0.0.1');
  try {
    // Nothing is awaited between listen and this line, so the event cannot have passed already.
    await once(server, 'listening');
    const rows = peopleRows(RECORDS).map((row, n) => {
      const data = JSON.stringify(toRecordInput({ ...row, id: `r${n}` }, 'person'));
      // Inside a quoted CSV cell a quote is doubled: {"id":"r0"} is written as "{""id"":""r0""}".
      return `"entity-${n >> 1}","${data.replaceAll('"', '""')}"\n`;
    });
    // The file has to be complete before the first write, which fetches it through the server.
    writeFileSync(result, ['"entity_id","data"\n', ...rows].join(''));
    const source = {
      instanceId: 'benchone',
      config: getUseCaseConfig('person'),
      total: RECORDS,
      hasEntityIds: true,
      downloadURL: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    };
    for (const [format, atLeast] of [
      ['jsonl', 102_000],
      ['csv', 76_000],
    ] as const) {
      const options = { format, enrichEntityId: true, limit: null, recordsPerFile: null };
      // Every write gets a new source and a new sink, so no state of theirs passes from the first
      // write to the timed one.
      const write = () => writeExport(instanceSource(source), options, new FilePartSink(folder, 'records', null), {});
      yield {
        name: `records of a cloud instance that are written as ${format}`,
        unit: 'a second',
        atLeast,
        async count() {
          // This first write is not timed; it leaves loading and warming up out of the figure.
          await write();
          // The duration is in milliseconds. 100,000 records in 980 ms are some 102,040 a second,
          // just enough for JSON Lines; CSV may take about 1,315 ms.
          return RECORDS / ((await duration(write)) / 1000);
        },
      };
    }
  } finally {
    server.close();
    rmSync(folder, { recursive: true, force: true });
  }
}
