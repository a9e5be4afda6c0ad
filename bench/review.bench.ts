/*
 * Measures reviewing doubtful matches in the program: opening a long queue, opening a case with
 * many candidates, deciding its links one by one, and rejecting the links of many cases in a
 * single run. Two profiles are filled straight through the engine's endpoint, one of many pairs
 * and one of a single group. The benchmarks share one page and build on each other, so each has to
 * be measured before the generator goes on. Times are taken inside the page, which keeps the round
 * trips of the remote control out of them.
 */
import type { Page } from 'playwright-core';
import type { Benchmark } from '../scripts/bench.ts';
import { build } from '../scripts/build.ts';
import { openBulkEngine } from '../src/renderer/connection/bulk-engine.ts';
import { submitRecord, waitForAssemblyReady } from '../src/renderer/connection/vandrel-graphql.ts';
import { mapWithPool } from '../src/shared/pool.ts';
import type { RecordInput } from '../src/shared/vandrel-adapters.ts';
import { Program } from '../test/app/program.ts';

const CASES = 5000;
/** The engine asks about no more at once. */
const CANDIDATES = 9;
const RESOLVED = 500;

/** They share a name and a phone number, and their e-mail addresses speak against it: doubtful, one and all. */
const namesakes = (family: string, phone: string, count: number): RecordInput[] =>
  Array.from({ length: count }, (_, at) => ({
    id: `${family}${at}`,
    source: 'crm',
    firstName: 'Anna',
    lastName: family,
    phone,
    email: `${family}${at}@example${at}.org`.toLowerCase(),
    address: {},
  }));

/** A family name without digits, which the engine would leave out. */
const familyName = (number: number) =>
  `Berg${[...String(number)].map((digit) => 'abcdefghij'[Number(digit)]).join('')}`;

async function startProfileWith(
  page: Page,
  joinStrategy: 'merge' | 'defer',
  records: readonly RecordInput[],
): Promise<string> {
  // The strategy also serves as the profile's name, so the calls with merge and defer ask for two
  // differently named profiles.
  const { endpointUrl, profileId } = await page.evaluate(async (strategy) => {
    const { profile } = await window.vandrel!.profiles.apply({
      name: strategy,
      useCaseId: 'person',
      joinStrategy: strategy,
    });
    await window.vandrel!.runtime.activate(profile.id);
    const state = await window.vandrel!.runtime.status();
    return { endpointUrl: state.status === 'ready' ? state.endpointUrl : '', profileId: profile.id };
  }, joinStrategy);
  const engine = openBulkEngine(endpointUrl);
  await mapWithPool(records, 16, (record) => submitRecord(engine, 'person', record));
  // Has to come before the close, as it asks over the same connection whether the engine is
  // through with the submitted records.
  await waitForAssemblyReady(engine);
  engine.close();
  await page.waitForTimeout(3000); // what follows the engine's changes comes to rest
  return profileId;
}

/** From a click until an element is there. */
function timeUntil(page: Page, clicked: string, awaited: string): Promise<number> {
  // The clock starts and stops in the page, right around the click. The awaited element must not
  // be there beforehand, or the loop would end at once and the time would be close to nothing.
  return page.evaluate(
    async ([from, to]) => {
      const start = performance.now();
      document.querySelector<HTMLElement>(from)!.click();
      while (!document.querySelector(to)) {
        // Ends the wait after a minute with an error that names the selector, instead of looping
        // for good.
        if (performance.now() - start > 60_000) throw new Error(`${to} does not come`);
        await new Promise((resolve) => setTimeout(resolve, 2));
      }
      return performance.now() - start;
    },
    [clicked, awaited] as const,
  );
}

/** The longest of all decisions of a case, each from the click until it counts. */
function longestDecision(page: Page): Promise<number> {
  // Needs a case that is open and still undecided, since it expects the counter to go from 1 to 9
  // in step with its clicks.
  return page.evaluate(async (links) => {
    let longest = 0;
    for (let decided = 1; decided <= links; decided++) {
      const start = performance.now();
      document.querySelector<HTMLElement>('[data-verdict=reject]')!.click();
      // After the third click this waits for a text that starts with "3 of". The space and the
      // word keep 1 from matching 10.
      const counts = () => document.querySelector('.vr-decided')!.textContent.startsWith(`${decided} of`);
      while (!counts()) await new Promise((resolve) => setTimeout(resolve, 1));
      longest = Math.max(longest, performance.now() - start);
      // Lies outside the measured span, and gives the page time to settle before the next click.
      await new Promise((resolve) => setTimeout(resolve, 50));
    }
    return longest;
  }, CANDIDATES);
}

/** Rejects the links of many cases in one run; it leaves the page to itself for good. */
async function resolveAutomatically(program: Program): Promise<{ ms: number; longestBlockMs: number }> {
  const { page } = program;
  await page.getByRole('button', { name: 'Review actions' }).click();
  await page.getByText('Resolve Automatically').click();
  await page.getByRole('radio', { name: 'Reject All Links' }).check();
  await page.getByRole('textbox', { name: 'Max Cases Handled' }).fill(String(RESOLVED));
  await page.waitForTimeout(1000);
  const button = page.getByRole('button', { name: 'Run' });
  // The observer is set up before the click, so that the first long task of the run is counted as
  // well.
  await button.evaluate((run: HTMLElement) => {
    let longestBlockMs = 0;
    new PerformanceObserver((list) => {
      for (const { duration } of list.getEntries()) longestBlockMs = Math.max(longestBlockMs, duration);
    }).observe({ type: 'longtask' });
    const runAndTell = async () => {
      const start = performance.now();
      run.click();
      while (!document.querySelector('.vr-outcome')) await new Promise((resolve) => setTimeout(resolve, 10));
      // The title carries both figures out of the page: "resolved 4200 130" stands for 4200 ms in
      // all and a longest block of 130 ms.
      document.title = `resolved ${performance.now() - start} ${longestBlockMs}`;
    };
    // Lets evaluate return first; the click follows two seconds later, when nobody is asking the
    // page anything.
    setTimeout(runAndTell, 2000);
  });
  const [ms, longestBlockMs] = (await program.unwatchedUntilTitle('resolved ')).split(' ').map(Number);
  return { ms: ms!, longestBlockMs: longestBlockMs! };
}

export async function* benchmarks(): AsyncGenerator<Benchmark> {
  await build('e2e');
  const program = await Program.start();
  const { page } = program;
  const navigation = (label: string) => page.getByRole('navigation').getByText(label);
  // Leaves out the tab panels that are hidden, whose rows would otherwise end the wait too early.
  const row = '.vr-tab-panel:not([hidden]) tbody .vr-row';
  try {
    // Each number gives one pair with a family name and a phone number of its own. Number 12
    // becomes Bergbc with a phone number ending in 5000012, so two records match each other and no
    // other pair.
    const pairs = Array.from({ length: CASES }, (_, at) =>
      namesakes(familyName(at), `+49 431 5${String(at).padStart(6, '0')}`, 2),
    );
    const profileId = await startProfileWith(page, 'merge', pairs.flat());
    // timeUntil finds what it clicks by a CSS selector, while the entry is found by its text here;
    // the attribute makes it reachable for both.
    await navigation('Review').evaluate((entry) => entry.closest('a, button')!.setAttribute('data-opens-review', ''));
    yield {
      name: `opening a queue of ${CASES} cases`,
      limitMs: 500,
      measureMs: async () => {
        // The queue has to be left before each measurement, as its rows would be there already.
        await navigation('Home').click();
        await page.waitForTimeout(500);
        return timeUntil(page, '[data-opens-review]', row);
      },
    };

    await startProfileWith(page, 'defer', namesakes('Berg', '+49 431 5550142', CANDIDATES + 1));
    await navigation('Review').click();
    // The ten namesakes are Berg0 to Berg9. Asking for the last one leaves the other nine as its
    // candidates.
    await page.getByPlaceholder('Filter loaded cases').fill(`record=Berg${CANDIDATES}`);
    await page.keyboard.press('Enter');
    await page.waitForTimeout(3000);
    yield {
      name: `opening a case with ${CANDIDATES} candidates`,
      unit: 'ms',
      atMost: 1000,
      // Also opens the case on which the next benchmark decides.
      count: () => timeUntil(page, row, '.vr-decided'),
    };
    yield { name: '  longest decision', unit: 'ms', atMost: 100, count: () => longestDecision(page) };

    // Goes back to the profile with the pairs, because the one with the namesakes has been active
    // since.
    await page.evaluate((id) => window.vandrel!.runtime.activate(id), profileId);
    await navigation('Review').click();
    // One run gives both figures below; its cases are decided afterwards, so it could not simply
    // be repeated.
    const { ms, longestBlockMs } = await resolveAutomatically(program);
    yield { name: `resolving ${RESOLVED} cases in one run`, unit: 'ms', atMost: 10_000, count: async () => ms };
    yield { name: '  longest block of the page', unit: 'ms', atMost: 200, count: async () => longestBlockMs };
  } finally {
    await program.remove();
  }
}
