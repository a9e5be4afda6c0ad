/*
 * Times how files of 100,000 rows are profiled and turned into records, and how long that blocks
 * the main process. The same rows are written once as CSV and once as a compressed spreadsheet.
 * Each piece of work is yielded twice, for its duration and for its longest block.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { utils, write } from '@e965/xlsx';
import type { Benchmark } from '../scripts/bench.ts';
import { fileReader } from '../src/main/file-reader/file-reader.ts';
import { toCsv } from '../src/shared/csv.ts';
import { duration, longestBlock } from './measures.ts';
import { PEOPLE_COLUMNS, peopleRows } from './people-rows.ts';

const ROWS = 100_000;

export async function* benchmarks(): AsyncGenerator<Benchmark> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-files-'));
  // Maps each column to itself, as the files use the same names in their headers.
  const mapping = Object.fromEntries(PEOPLE_COLUMNS.map((column) => [column, column]));
  const handOver = async (file: string) => {
    // Takes all slices and drops them, so that the hand-over is measured to its end.
    for await (const _ of (await fileReader.forPage('parseRecords', file, mapping)).slices);
  };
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
      { name: 'profile a CSV file', limitMs: 2_000, run: () => fileReader.ask('profileFile', csv) },
      { name: 'make records of a CSV file', limitMs: 3_000, run: () => handOver(csv) },
      { name: 'profile a spreadsheet', run: () => fileReader.ask('profileFile', xlsx) },
    ];
    // The rest collects limitMs where there is one; the spreadsheet has none and is measured
    // without a limit.
    for (const { name, run, ...limit } of work) {
      const measured = (measure: (run: () => Promise<unknown>) => Promise<number>) => async () => {
        // The thread keeps the file that it has read last.
        await fileReader.ask('profileFile', import.meta.filename);
        return measure(run);
      };
      yield { name: `${name} of ${ROWS} rows`, ...limit, measureMs: measured(duration) };
      yield { name: '  longest block of the main process', limitMs: 50, measureMs: measured(longestBlock) };
    }
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}
