import type { Page } from 'playwright-core';
import type { Benchmark } from '../scripts/bench.ts';
import { build } from '../scripts/build.ts';
import { openBulkEngine } from '../src/renderer/lib/bulk-engine.ts';
import { submitRecord, waitForAssemblyReady } from '../src/renderer/lib/vandrel-graphql.ts';
import { mapWithPool } from '../src/shared/pool.ts';
import type { RecordInput } from '../src/shared/vandrel-adapters.ts';
import { Program } from '../test/app/program.ts';

const CASES = 5000;
const CANDIDATES = 49;

/** One rule links them, and their e-mail addresses speak against it. */
const namesakes = (family: string, phone: string, count: number): RecordInput[] =>
  Array.from({ length: count }, (_, at) => ({
    id: `${family}${at}`,
    source: 'crm',
    firstName: 'Anna',
    lastName: family,
    phone,
    email: `${family}${at}@example${at}.org`.toLowerCase(),
    address: { city: 'Kiel' },
  }));

/** A family name without digits, which the engine would leave out. */
const familyName = (number: number) =>
  `Berg${[...String(number)].map((digit) => 'abcdefghij'[Number(digit)]).join('')}`;

async function startProfileWith(
  page: Page,
  joinStrategy: 'merge' | 'defer',
  records: readonly RecordInput[],
): Promise<void> {
  const endpointUrl = await page.evaluate(async (strategy) => {
    const { profile } = await window.vandrel!.profiles.apply({
      name: strategy,
      useCaseId: 'person',
      joinStrategy: strategy,
    });
    await window.vandrel!.runtime.activate(profile.id);
    const state = await window.vandrel!.runtime.status();
    return state.status === 'ready' ? state.endpointUrl : '';
  }, joinStrategy);
  const engine = openBulkEngine(endpointUrl);
  await mapWithPool(records, 16, (record) => submitRecord(engine, 'person', record));
  await waitForAssemblyReady(engine);
  engine.close();
  await page.waitForTimeout(3000); // what follows the engine's changes comes to rest
}

/** From a click until an element is there. */
function timeUntil(page: Page, clicked: string, awaited: string): Promise<number> {
  return page.evaluate(
    async ([from, to]) => {
      const start = performance.now();
      document.querySelector<HTMLElement>(from)!.click();
      while (!document.querySelector(to)) await new Promise((resolve) => setTimeout(resolve, 2));
      return performance.now() - start;
    },
    [clicked, awaited] as const,
  );
}

/** The longest of all decisions of a case, each from the click until it counts. */
function longestDecision(page: Page): Promise<number> {
  return page.evaluate(async (links) => {
    let longest = 0;
    for (let decided = 1; decided <= links; decided++) {
      const start = performance.now();
      document.querySelector<HTMLElement>('[data-verdict=reject]')!.click();
      const counts = () => document.querySelector('.vr-decided')!.textContent.startsWith(`${decided} of`);
      while (!counts()) await new Promise((resolve) => setTimeout(resolve, 1));
      longest = Math.max(longest, performance.now() - start);
      await new Promise((resolve) => setTimeout(resolve, 50));
    }
    return longest;
  }, CANDIDATES);
}

export async function* benchmarks(): AsyncGenerator<Benchmark> {
  await build('e2e');
  const program = await Program.start();
  const { page } = program;
  const navigation = (label: string) => page.getByRole('navigation').getByText(label);
  const row = '.vr-tab-panel:not([hidden]) tbody .vr-row';
  try {
    const pairs = Array.from({ length: CASES }, (_, at) =>
      namesakes(familyName(at), `+49 431 5${String(at).padStart(6, '0')}`, 2),
    );
    await startProfileWith(page, 'merge', pairs.flat());
    await navigation('Review').evaluate((entry) => entry.closest('a, button')!.setAttribute('data-opens-review', ''));
    yield {
      name: `opening a queue of ${CASES} cases`,
      limitMs: 500,
      measureMs: async () => {
        await navigation('Home').click();
        await page.waitForTimeout(500);
        return timeUntil(page, '[data-opens-review]', row);
      },
    };

    await startProfileWith(page, 'defer', namesakes('Berg', '+49 431 5550142', CANDIDATES + 1));
    await navigation('Review').click();
    await page.getByPlaceholder('Filter loaded cases').fill(`record=Berg${CANDIDATES}`);
    await page.keyboard.press('Enter');
    await page.waitForTimeout(3000);
    yield {
      name: `opening a case with ${CANDIDATES} candidates`,
      unit: 'ms',
      atMost: 1000,
      count: () => timeUntil(page, row, '.vr-decided'),
    };
    yield { name: '  longest decision', unit: 'ms', atMost: 100, count: () => longestDecision(page) };
  } finally {
    await program.remove();
  }
}
