// Runs the files in bench/ and shows each median beside the time that it may take.
// `npm run bench` runs all of them, `npm run bench golden` those with "golden" in their name.
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';

export interface Benchmark {
  name: string;
  /** Left out for a figure that only stands there for comparison. */
  limitMs?: number;
  run: () => unknown;
}

/**
 * What a bench file exports as `benchmarks`. As a generator it can prepare before the first measurement and clean up
 * after the last.
 */
export type Benchmarks = () => Iterable<Benchmark> | AsyncIterable<Benchmark>;

const WARM_UPS = 3;
const RUNS = 11;

async function medianMs(run: Benchmark['run']): Promise<number> {
  const times: number[] = [];
  for (let i = -WARM_UPS; i < RUNS; i++) {
    const start = performance.now();
    await run();
    if (i >= 0) times.push(performance.now() - start);
  }
  return times.sort((a, b) => a - b)[(RUNS - 1) / 2]!;
}

const folder = join(import.meta.dirname, '..', 'bench');
const wanted = process.argv[2] ?? '';
const files = readdirSync(folder).filter((file) => file.endsWith('.bench.ts') && file.includes(wanted));
if (files.length === 0) console.log(`No benchmark has "${wanted}" in its file name.`);

for (const file of files.sort()) {
  console.log(`\n${file.replace('.bench.ts', '')}`);
  const module: { benchmarks: Benchmarks } = await import(pathToFileURL(join(folder, file)).href);
  for await (const { name, limitMs, run } of module.benchmarks()) {
    const ms = await medianMs(run);
    const limit = limitMs === undefined ? '' : `   at most ${String(limitMs).padStart(5)} ms`;
    const isTooSlow = limitMs !== undefined && ms > limitMs;
    console.log(`  ${name.padEnd(60)}${ms.toFixed(1).padStart(9)} ms${limit}${isTooSlow ? '   TOO SLOW' : ''}`);
  }
}
