/*
 * Measures how long the query console takes to show a large answer once it has arrived. It starts
 * the program, imports 40 records that differ in nothing but their id, and puts a query into the
 * editor that asks for them 450 times. The first benchmark also notes the size that the page
 * displays; the second reports it, so it has to run afterwards.
 */
import type { Benchmark } from '../scripts/bench.ts';
import { build } from '../scripts/build.ts';
import { importRecords } from '../test/app/import-records.ts';
import { Program } from '../test/app/program.ts';
import { startProfile } from '../test/app/steps.ts';

const RECORDS = 40;
/** The same search so many times in one query. */
const SEARCHES = 450;

/**
 * The aliases a0 to a449 keep the searches apart, since GraphQL merges equal fields of the same
 * name. If one entity holds all 40 records, the answer lists 18,000. The input has a default, so
 * no variables are needed.
 */
const QUERY = `query ($input: SearchInput! = {
  parameters: { source: "crm", firstName: "Benjamin", lastName: "Clearwood", address: {} }
}) {
  ${Array.from({ length: SEARCHES }, (_, at) => `a${at}: search(input: $input) { entities { ...Found } }`).join('\n  ')}
}
fragment Found on Entity {
  id
  records { id source firstName lastName email address { city country } }
}`;

export async function* benchmarks(): AsyncGenerator<Benchmark> {
  await build('e2e');
  const program = await Program.start();
  const { page } = program;
  try {
    await startProfile(program);
    const person = { source: 'crm', firstName: 'Benjamin', lastName: 'Clearwood', email: 'b.clearwood@mail.example' };
    const records = Array.from({ length: RECORDS }, (_, at) => ({ id: `r${at}`, ...person, address: {} }));
    await importRecords(page, 'crm.csv', records);
    await page.keyboard.press('8');
    // Selects what the editor holds, so that the inserted text replaces it.
    await page.getByRole('textbox', { name: 'GraphQL query editor' }).press('Control+a');
    await page.keyboard.insertText(QUERY);

    let shownKb = 0;
    yield {
      name: 'an answer of 5 MB shown after its arrival',
      limitMs: 1000,
      async measureMs() {
        await page.waitForTimeout(1000);
        const { ms, kb } = await page.evaluate(async () => {
          // Without this, the entry found below could be that of an earlier run.
          performance.clearResourceTimings();
          const run = document.querySelector<HTMLButtonElement>('.gql-toolbar button')!;
          run.click();
          const nextFrame = () => new Promise(requestAnimationFrame);
          // A frame passes before the first check, because the button may not be disabled right
          // after the click.
          do await nextFrame();
          while (run.ariaDisabled === 'true' || !document.querySelector('.gql-answer .cm-line'));
          await nextFrame();
          const [answer] = performance.getEntriesByType('resource').filter(({ name }) => name.endsWith('/graphql'));
          const size = document.querySelector('.gql-meta')!.textContent.match(/([\d.]+) KB/)![1];
          // Both times count from the same origin. The time of the engine and the transfer lies
          // before responseEnd and stays out.
          return { ms: performance.now() - (answer as PerformanceResourceTiming).responseEnd, kb: Number(size) };
        });
        shownKb = kb;
        return ms;
      },
    };
    yield { name: 'size of that answer', unit: 'KB', atLeast: 5000, count: async () => shownKb };
  } finally {
    await program.remove();
  }
}
