// Runs the files in bench/ and shows each median beside the time that it may take.
// `npm run bench` runs all of them, `npm run bench golden` those with "golden" in their name.
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';

export type Benchmark = {
  name: string;
  /** Left out for a figure that only stands there for comparison. */
  limitMs?: number;
} & (
  | { run: () => unknown }
  /** Keeps the time itself, of a part of something that takes seconds. */
  | { measureMs: () => Promise<number> }
  /** Counts something other than time. */
  | { count: () => Promise<number>; unit: string; atLeast?: number; atMost?: number }
);

/**
 * What a bench file exports as `benchmarks`. As a generator it can prepare before the first measurement and clean up
 * after the last.
 */
export type Benchmarks = () => Iterable<Benchmark> | AsyncIterable<Benchmark>;

async function medianMs(measureMs: () => Promise<number>, { warmUps, runs }: { warmUps: number; runs: number }) {
  const times: number[] = [];
  for (let i = -warmUps; i < runs; i++) {
    const ms = await measureMs();
    if (i >= 0) times.push(ms);
  }
  return times.sort((a, b) => a - b)[(runs - 1) / 2]!;
}

const timed = (run: () => unknown) => async () => {
  const start = performance.now();
  await run();
  return performance.now() - start;
};

const folder = join(import.meta.dirname, '..', 'bench');
const wanted = process.argv[2] ?? '';
const files = readdirSync(folder).filter((file) => file.endsWith('.bench.ts') && file.includes(wanted));
if (files.length === 0) console.log(`No benchmark has "${wanted}" in its file name.`);

for (const file of files.sort()) {
  console.log(`\n${file.replace('.bench.ts', '')}`);
  const module: { benchmarks: Benchmarks } = await import(pathToFileURL(join(folder, file)).href);
  for await (const benchmark of module.benchmarks()) {
    const { name } = benchmark;
    let figure: number;
    let unit = 'ms';
    let atMost = benchmark.limitMs;
    let atLeast: number | undefined;
    if ('count' in benchmark) {
      figure = await benchmark.count();
      ({ unit, atMost, atLeast } = benchmark);
    } else {
      figure =
        'run' in benchmark
          ? await medianMs(timed(benchmark.run), { warmUps: 3, runs: 11 })
          : await medianMs(benchmark.measureMs, { warmUps: 0, runs: 5 });
    }
    const limit = atMost ?? atLeast;
    const misses = figure > (atMost ?? Number.POSITIVE_INFINITY) || figure < (atLeast ?? Number.NEGATIVE_INFINITY);
    const wanted =
      limit === undefined
        ? ''
        : `   at ${atMost === undefined ? 'least' : 'most '} ${String(limit).padStart(4)} ${unit}`;
    console.log(`  ${name.padEnd(60)}${figure.toFixed(1).padStart(9)} ${unit}${wanted}${misses ? '   MISSED' : ''}`);
  }
}
