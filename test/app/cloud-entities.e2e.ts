/*
 * Drives the entity list of a cloud instance through filters, diagram regions, failures and
 * signing out. All tests share one program and one page and depend on their order: an agent sets
 * the sources and the filter, the next test adds a source and clears the filter, and later ones
 * start from the tab and the message left before them. Two tests read the instance's own data;
 * after that, `answer` replaces the analytics table and a refresh or a retry makes the page ask
 * for it.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { toRecordInput } from '../../src/shared/vandrel-adapters.ts';
import { DISASSEMBLE_MUTATION_STRING, submitMutation } from '../../src/shared/vandrel-documents.ts';
import { Agent } from '../agent.ts';
import { startCloudProgram } from './cloud-program.ts';
import { endpointOf } from './steps.ts';

// The list of all entities of a cloud instance, as its users meet it.

let cloud: Awaited<ReturnType<typeof startCloudProgram>>;
let page: Page;
beforeAll(async () => {
  cloud = await startCloudProgram();
  page = cloud.program.page;
});
afterAll(() => cloud.close());

const table = () => page.getByRole('tabpanel').locator('.vr-table');
const footer = () => table().locator('footer');
const regions = () => page.locator('.vr-venn-legend button');

/**
 * Returns once the menu item is clicked, not when a new list is there; callers wait for the text
 * they expect.
 */
async function refresh(): Promise<void> {
  await page.getByRole('button', { name: 'Dataset actions' }).click();
  await page.getByRole('menuitem', { name: 'Refresh' }).click();
}

/** What the instance's analytics answers from now on: entities with records of these sources. */
function answer(...sourcesOfEntities: string[][]): void {
  // CSV quoting: quotes inside a cell are doubled. ['A', 'B'] as third entity gives
  // "e2","2","{""A"":1,""B"":1}".
  const cell = (value: string) => `"${value.replaceAll('"', '""')}"`;
  const rows = sourcesOfEntities.map((sources, at) => {
    // `Object.fromEntries` defines own properties, so a source called __proto__ becomes an
    // ordinary key and reaches the JSON. Assigning to an object by that name would set its
    // prototype and lose the source.
    const counts = JSON.stringify(Object.fromEntries(sources.map((source) => [source, 1])));
    return [`e${at}`, `${sources.length}`, counts].map(cell).join();
  });
  const file = ['"entity_id","record_count","sources"', ...rows].map((row) => `${row}\n`);
  cloud.service.analytics.tables.set('claimsdb', () => () => file);
}

it('shows the sources and entities that an agent asked for before there was a list', async () => {
  const asked = {
    diagramMode: 'venn',
    vennDatasets: ['support', 'crm'],
    entitiesFilter: 'ab',
    entitiesSort: { key: 'size', dir: 'asc' },
  } as const;
  const agent = await Agent.connect(await endpointOf(cloud.program));
  // The "?" is no source of the instance. It is expected to be dropped, with the other two kept in
  // the order given.
  await agent.json('vandrel_amblet_navigate', { page: 'datasets', ...asked, vennDatasets: ['support', '?', 'crm'] });
  await footer().getByText('filtered from').waitFor();
  const shown = await agent.json('vandrel_amblet_get_current_page');
  expect(shown).toMatchObject({ page: 'datasets', params: asked });
  // Two sources make three regions: only the first, only the second, and both.
  expect(await regions().count()).toBe(3);
});

it('lists as many entities of a region as its diagram counts, and opens one', async () => {
  await page.getByRole('button', { name: 'Add Source' }).click();
  // The agent's filter "ab" is still in the field and would make the list shorter than the
  // diagram's count.
  await table().getByPlaceholder('Filter entities…').fill('');
  // Of the first and the second source, but not the third: more than a page of the table holds.
  const region = regions().nth(3);
  // The label ends in its count: "A ∩ B: 2" would give 2.
  const count = Number((await region.getAttribute('aria-label'))!.split(': ')[1]);
  expect(count).toBeGreaterThan(50);
  await region.click();
  await table().getByText(`${count} matched entities in this region`).waitFor();
  await expect
    .poll(async () => {
      // Further rows are loaded as the end of the table comes into view, so each poll scrolls down
      // again until the footer counts them all.
      await page.locator('.vr-table-box').evaluate((box) => box.scrollTo(0, box.scrollHeight));
      return footer().innerText();
    })
    .toContain(`Showing ${count} of ${count}`);
  expect(
    await table()
      .getByText(/more entit/)
      .count(),
  ).toBe(0);

  const last = table().locator('tbody tr[data-clickable]').last();
  await expect.poll(() => last.innerText()).toMatch(/rec {2}A·\d {2}C·\d/);
  // Entity ids have the 36 characters of a UUID. Filtering by a whole one leaves a single row.
  const id = /[\da-f-]{36}/.exec(await last.innerText())![0];
  await table().getByPlaceholder('Filter entities…').fill(id);
  await table().getByText(`Showing 1 of 1 matched entity · filtered from ${count}`).waitFor();
  await last.click();
  await page.getByRole('tabpanel').getByText(id).first().waitFor();
  // Back to the list, where the following tests expect the page to be.
  await page.getByRole('tab', { name: 'Datasets' }).click();
});

it('leads on from an entity that is gone to the one that has its record now', async () => {
  const { engine } = cloud.instance;
  const record = { id: 'moved', source: 'crm', firstName: 'Oda', lastName: 'Lindqvist' };
  // Called twice with the same record. Waiting for the engine to assemble ensures that the entity
  // exists before the page looks for it.
  const submit = async () => {
    await engine.query(submitMutation('person'), { input: { records: [toRecordInput(record, 'person')] } });
    await engine.assembled();
  };
  await submit();
  await page.evaluate(() => {
    location.hash = '#/exploration?recordId=moved';
  });
  const title = page.getByRole('heading', { name: 'Oda Lindqvist' });
  await title.waitFor();
  // Dissolves the entity behind the page's back. When the record is submitted again it belongs to
  // a new entity, while the page still holds the id of the old one, so it can offer a way to the
  // new one.
  await engine.query(DISASSEMBLE_MUTATION_STRING, { input: { recordIDs: ['moved'] } });
  const refreshEntity = async () => {
    await page.getByRole('button', { name: 'Entity actions' }).click();
    await page.getByRole('menuitem', { name: 'Refresh Entity' }).click();
  };
  await refreshEntity();
  await page.getByText('No entity found for').waitFor();
  await submit();
  await refreshEntity();
  await page.getByRole('button', { name: 'Open Oda Lindqvist' }).click();
  await title.waitFor();
  await page.getByRole('tab', { name: 'Datasets' }).click();
});

it('leaves the earlier list in view while there is no new one, and says why', async () => {
  // The query's final state stays open until the test resolves it, so the message about preparing
  // can be seen without a race.
  const failure = Promise.withResolvers<'FAILED'>();
  cloud.service.analytics.planNext(['QUEUED', failure.promise]);
  await refresh();
  await page.getByText('Preparing the entity list.').waitFor();
  failure.resolve('FAILED');
  await page.getByText('The analytics query failed.').waitFor();
  expect(await table().getByText('filtered from').count()).toBe(1);

  // The table is missing until `answer` sets it in the next test, which begins with the Try Again
  // button that this failure leaves in view.
  cloud.service.analytics.tables.delete('claimsdb');
  await page.getByRole('button', { name: 'Try Again' }).click();
  await page.getByText('Analytics is not enabled on this profile.').waitFor();
  await page.getByRole('tab', { name: 'Datasets' }).getByRole('button').click();
  await page.keyboard.press('6');
  await page.getByText('Analytics is not enabled on this profile.').waitFor();
  await table().getByText('entities in total').waitFor();
});

it('counts sources whatever they are called, and says that rare combinations are left out', async () => {
  // Entities per source: __proto__ 3, A|B 2, and one each for A, B and "Müller, Basel". The first
  // three fill the slots of the diagram. The names hold a separator, a comma and a property name
  // that is special in JavaScript.
  answer(['A|B', '__proto__'], ['A|B', '__proto__'], ['A', 'B'], ['Müller, Basel'], ['__proto__']);
  await page.getByRole('button', { name: 'Try Again' }).click();
  await table().getByText('5 entities in total').waitFor();
  const slots = page.locator('.vr-slot-picker select');
  // They follow the total a moment later.
  const chosen = () => slots.evaluateAll((all) => all.map((one) => (one as HTMLSelectElement).value));
  await expect.poll(chosen).toEqual(['__proto__', 'A|B', 'A']);
  await slots.nth(2).selectOption('Müller, Basel');
  const labels = () => regions().evaluateAll((all) => all.map(({ ariaLabel }) => ariaLabel));
  // The letters stand for slots, not for sources. A alone is e4, C alone is e3 now that the third
  // slot is "Müller, Basel", and A with B are e0 and e1.
  await expect.poll(labels).toEqual(expect.arrayContaining(['A Only: 1', 'B Only: 0', 'C Only: 1', 'A ∩ B: 2']));

  await regions().nth(3).click();
  await table().getByText('__proto__ ∩ A|B').waitFor();
  const listed = () => table().locator('tbody tr').allInnerTexts();
  await expect.poll(listed).toEqual([expect.stringMatching(/^e0\s.*A·1 {2}B·1/s), expect.stringMatching(/^e1\s/)]);

  await page.getByRole('button', { name: 'Venn Diagram' }).click();
  await page.getByText('UpSet Plot').click();
  await table().getByText('5 entities in total').waitFor();
  // In the plot, C and D are the third and fourth source, which happen to be called A and B. The
  // table names sources instead of slots, so the same region, holding e2, reads "A ∩ B" there.
  await page.getByRole('button', { name: 'C ∩ D: 1' }).click();
  await table().getByText('A ∩ B', { exact: true }).waitFor();
  await expect.poll(listed).toEqual([expect.stringMatching(/^e2\s/)]);

  const omitted = page.getByText('some rarer ones are omitted');
  expect(await omitted.count()).toBe(0);
  // 22,500 entities over 150 sources. Index 1 gives ['1', '0'] and index 150 gives ['0', '1'], the
  // same combination; 151 gives ['1', '1'], a single source. That leaves 150 × 149 / 2 + 150 =
  // 11,325 combinations, more than the plot shows.
  answer(...Array.from({ length: 150 * 150 }, (_, at) => [`${at % 150}`, `${Math.floor(at / 150)}`]));
  await refresh();
  await omitted.waitFor();
});

it('shows nothing of an instance to whoever has signed out', async () => {
  await page.evaluate(() => window.vandrel!.auth.signOut());
  await page.getByText('No active profile selected.').waitFor();
  await table().waitFor({ state: 'detached' });
  // The rows in view may still have been asking for their entities.
  const expected = /404|HTTP 401|no external instance is connected/;
  expect(cloud.program.pageErrors.filter((error) => !expected.test(error))).toEqual([]);
});
