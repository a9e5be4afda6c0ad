/*
 * Measures how a list of a million entities in a CSV file is indexed, paged and searched. A
 * generator writes the file line by line, then one build outside the benchmarks gives the row
 * count, checkpoints and source combinations that the readers need. Paging and filtering share one
 * reader, while the last page of a region gets a new one in each run.
 */
import { createReadStream, createWriteStream, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { Benchmark } from '../scripts/bench.ts';
import { EntityListBuilder } from '../src/main/external/datasets/entity-list/builder.ts';
import { EntityListReader } from '../src/main/external/datasets/entity-list/reader.ts';
import { longestBlock } from './measures.ts';

const ENTITIES = 1_000_000;
const SOURCES = Array.from({ length: 12 }, (_, n) => `Source ${n + 1}`);
const ROWS = 25;

/** As the service writes them: the largest first, and the identifiers in no order. */
function* listLines(): Generator<string> {
  yield '"entity_id","record_count","sources"\n';
  for (let n = 0; n < ENTITIES; n++) {
    // Multiplying by an odd number modulo 2 ** 32 gives no identifier twice. The product stays
    // below 2 ** 53, so it is exact. Seven digits in base 36 hold any result.
    const id = ((n * 2_654_435_761) % 2 ** 32).toString(36).padStart(7, '0');
    // Falls from 7 records for the first entity to 1 for the last, which gives the descending
    // order.
    const size = 1 + Math.floor((ENTITIES - n) / 150_000);
    const counts: { [source: string]: number } = {};
    for (let record = 0; record < size; record++) {
      // Records at even positions come from the first two sources, the others from any of the 12.
      // For n = 5 the first three are Source 2, Source 11 and Source 2.
      const source = SOURCES[(n * (record + 1)) % (record % 2 ? 12 : 2)]!;
      counts[source] = (counts[source] ?? 0) + 1;
    }
    const cells = [`entity-${id}`, String(size), JSON.stringify(counts)];
    yield `${cells.map((cell) => `"${cell.replaceAll('"', '""')}"`).join(',')}\n`;
  }
}

/** The list of all entities of a cloud instance. */
export async function* benchmarks(): AsyncGenerator<Benchmark> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-entity-list-'));
  const path = join(folder, 'entities.csv');
  try {
    // The generator is read as the file is written, so the list is never in memory as a whole.
    await pipeline(Readable.from(listLines()), createWriteStream(path));
    const build = async () => {
      const builder = new EntityListBuilder(true);
      for await (const chunk of createReadStream(path)) builder.consume(chunk);
      // finish is called first, as the fields of a literal are evaluated in order; checkpoints and
      // combinations are read from the finished builder.
      return { ...builder.finish(), checkpoints: builder.checkpoints, overlap: builder.sourceAggregate()! };
    };
    const { totalRows, checkpoints, overlap } = await build();
    const newReader = () => new EntityListReader(path, totalRows, checkpoints);
    const largest = overlap.combos.toSorted((a, b) => b.count - a.count)[0]!;

    yield {
      name: `count ${ENTITIES} entities, index them and find out how sources overlap`,
      limitMs: 2_400,
      run: build,
    };
    yield { name: '  longest block of the main process', limitMs: 47, measureMs: () => longestBlock(build) };

    const reader = newReader();
    let offset = 0;
    yield {
      name: `read a page of ${ROWS} anywhere`,
      limitMs: 20,
      run() {
        // Jumps to 649,999, then 299,998, then 949,997. The step shares no factor with a million,
        // so an offset returns only after all others.
        offset = (offset + 649_999) % ENTITIES;
        return reader.page(offset, ROWS, 'desc');
      },
    };
    const filter = () => reader.filter('zzzz', 500);
    yield { name: 'find a part of an identifier', limitMs: 800, run: filter };
    yield { name: '  longest block of the main process', limitMs: 47, measureMs: () => longestBlock(filter) };
    yield {
      name: '  the last of four that are typed in a row',
      limitMs: 800,
      async run() {
        // allSettled waits for all four, even if one that has been overtaken rejects.
        await Promise.allSettled(['z', 'zz', 'zzz', 'zzzz'].map((text) => reader.filter(text, 500)));
      },
    };
    const { sources, count } = largest;
    yield {
      name: `read the last page of a region of ${count}`,
      run: () => newReader().pageByCombo(sources, null, count - ROWS, ROWS),
    };
    yield {
      name: '  the page before it',
      limitMs: 20,
      // Ends where the last page begins: for a region of 1,000 it starts at 950.
      run: () => reader.pageByCombo(sources, null, count - 2 * ROWS, ROWS),
    };
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}
