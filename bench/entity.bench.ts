/*
 * Measures how the program opens an entity of some 5000 records. The setup builds and starts the
 * program, creates a profile through its page, reads the address of the engine from there and
 * submits the records to it. Opening the entity then gives two figures, the time until records are
 * listed and the longest block; the first benchmark stores both and the second reports the block,
 * so their order matters. Parsing a large JSON text in the same page gives a figure to compare
 * with.
 */
import type { Benchmark } from '../scripts/bench.ts';
import { build } from '../scripts/build.ts';
import { httpQueryCore } from '../src/main/vandrel/http-query.ts';
import { entityByRecordId } from '../src/main/vandrel/reconcile.ts';
import { mapWithPool } from '../src/shared/pool.ts';
import { toRecordInput } from '../src/shared/vandrel-adapters.ts';
import { submitMutation } from '../src/shared/vandrel-documents.ts';
import { Program } from '../test/app/program.ts';
import { addWatchAnswers } from './measures.ts';

const RECORDS = 5000;

/** Records of one person, who moved house often. */
const records = Array.from({ length: RECORDS }, (_, at) => ({
  id: `r${at}`,
  source: `source ${at % 4}`,
  firstName: 'Henrike',
  lastName: at % 7 === 0 ? 'Brandt' : 'Brand',
  dateOfBirth: '1984-11-07',
  email: 'henrike@example.org',
  phone: '+49 431 5550142',
  address: { street: 'Hafenstraße', houseNumber: `${at % 50}`, postalCode: '24103', city: 'Kiel', country: 'DE' },
}));

async function submitAll(endpointUrl: string): Promise<string> {
  // Each record travels in a mutation of its own, with 16 given as the size of the pool.
  await mapWithPool(records, 16, (record) =>
    httpQueryCore(endpointUrl, submitMutation('person'), { input: { records: [toRecordInput(record, 'person')] } }),
  );
  for (;;) {
    const entity = await entityByRecordId(endpointUrl, 'r0');
    // Asks every half second until r0 belongs to an entity of at least 4,501 records. There is no
    // entity at first, and the last few hundred records may still be missing when this returns.
    if (entity && entity.recordIds.length > RECORDS * 0.9) return entity.id;
    await new Promise((resolve) => setTimeout(resolve, 500));
  }
}

/** Opens the entity as a click does. Tells when its records are there, and the longest time without an answer. */
async function open({ page }: Program, entityId: string): Promise<{ ms: number; blockedMs: number }> {
  return page.evaluate(async (id) => {
    const blockedMs = window.watchAnswers();
    const start = performance.now();
    // A change of the hash does not reload the page, so the watcher installed earlier stays in
    // place.
    location.hash = `#/exploration?id=${id}`;
    while (!document.querySelector('.vr-record-id')) await new Promise((resolve) => setTimeout(resolve, 2));
    const ms = performance.now() - start;
    // The clock has stopped by now, but the watcher goes on, so blocks while charting are part of
    // blockedMs.
    await new Promise((resolve) => setTimeout(resolve, 3000)); // its columns are still charted
    return { ms, blockedMs: blockedMs() };
  }, entityId);
}

export async function* benchmarks(): AsyncGenerator<Benchmark> {
  await build('e2e');
  const program = await Program.start();
  try {
    const { page } = program;
    await page.evaluate(() => window.vandrel!.profiles.apply({ name: 'Large', useCaseId: 'person' }));
    // Waits up to a minute for the address to appear on the page, which is the sign that there is
    // an endpoint to submit to.
    const endpointUrl = await page.getByText(/^http:\/\/localhost:\d+\/graphql$/).textContent({ timeout: 60_000 });
    const entityId = await submitAll(endpointUrl!);
    await page.evaluate(addWatchAnswers);
    let opened = { ms: 0, blockedMs: 0 };
    yield {
      name: `an entity of ${RECORDS} records, until they are listed`,
      unit: 'ms',
      count: async () => {
        opened = await open(program, entityId);
        return opened.ms;
      },
    };
    yield { name: 'longest time without an answer', unit: 'ms', atMost: 200, count: async () => opened.blockedMs };
    yield {
      name: 'reading 10 MB of JSON beside it',
      measureMs: () =>
        page.evaluate(() => {
          const text = JSON.stringify(
            Array.from({ length: 200_000 }, (_, at) => `r${at}:r${at + 1}:a rule of some length`),
          );
          // Starts after the text has been made, so that parsing alone is timed.
          const start = performance.now();
          JSON.parse(text);
          return performance.now() - start;
        }),
    };
  } finally {
    await program.remove();
  }
}
