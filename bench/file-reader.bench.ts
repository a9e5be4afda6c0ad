import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { utils, write } from '@e965/xlsx';
import type { Benchmark } from '../scripts/bench.ts';
import { readInThread } from '../src/main/file-reader/file-reader.ts';
import { toCsv } from '../src/shared/csv.ts';
import { PEOPLE_COLUMNS, peopleRows } from './people-rows.ts';

const ROWS = 100_000;

/** The longest time for which the main process answered nobody meanwhile. */
async function longestBlock(work: () => Promise<unknown>): Promise<number> {
  const delay = monitorEventLoopDelay({ resolution: 1 });
  delay.enable();
  await work();
  delay.disable();
  return delay.max / 1e6;
}

export async function* benchmarks(): AsyncGenerator<Benchmark> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-files-'));
  const mapping = Object.fromEntries(PEOPLE_COLUMNS.map((column) => [column, column]));
  const rows = peopleRows(ROWS).map((row) => PEOPLE_COLUMNS.map((column) => row[column]!));
  const [csv, xlsx] = [join(folder, 'people.csv'), join(folder, 'people.xlsx')];
  try {
    writeFileSync(csv, toCsv(PEOPLE_COLUMNS, rows));
    const sheet = utils.aoa_to_sheet([PEOPLE_COLUMNS, ...rows], { dense: true });
    writeFileSync(
      xlsx,
      write({ SheetNames: ['People'], Sheets: { People: sheet } }, { compression: true, type: 'buffer' }),
    );
    const work = [
      { name: 'profile a CSV file', limitMs: 2_000, run: () => readInThread('profileFile', csv) },
      { name: 'make records of a CSV file', limitMs: 3_000, run: () => readInThread('parseRecords', csv, mapping) },
      { name: 'profile a spreadsheet', run: () => readInThread('profileFile', xlsx) },
    ];
    for (const { name, limitMs, run } of work) {
      const other = () => readInThread('profileFile', import.meta.filename);
      yield {
        name: `${name} of ${ROWS} rows`,
        limitMs,
        measureMs: async () => {
          await other();
          const start = performance.now();
          await run();
          return performance.now() - start;
        },
      };
      yield {
        name: '  longest block of the main process',
        limitMs: 50,
        measureMs: async () => {
          await other();
          return longestBlock(run);
        },
      };
    }
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}
