/*
 * Prepares data for tests that drive the running program. One function applies a profile through
 * the page and reads the engine's address from the screen; the other posts records over HTTP to
 * that address and polls until one entity holds them. A profile has to be started first, because
 * its address is where the records go.
 */
import type { Page } from 'playwright-core';
import { vi } from 'vitest';
import { httpQueryCore } from '../../src/main/vandrel/http-query.ts';
import { entityByRecordId } from '../../src/main/vandrel/reconcile.ts';
import type { UseCaseId } from '../../src/shared/use-cases.ts';
import { toRecordInput } from '../../src/shared/vandrel-adapters.ts';
import { submitMutation } from '../../src/shared/vandrel-documents.ts';
import { PATIENCE_MS } from '../patience.ts';

/** Creates a profile, and tells where its engine answers. */
export async function startProfile(
  page: Page,
  name: string,
  useCaseId: UseCaseId = 'person',
): Promise<{ profileId: string; endpointUrl: string }> {
  const profileId = await page.evaluate(
    async (settings) => (await window.vandrel!.profiles.apply(settings)).profile.id,
    { name, useCaseId },
  );
  const endpointUrl = await page.getByText(/^http:\/\/localhost:\d+\/graphql$/).textContent();
  return { profileId, endpointUrl: endpointUrl! };
}

/** Waits until the engine has joined the records, which all describe one person, and tells the entity's id. */
export async function submitOnePerson(endpointUrl: string, records: { id: string; source: string }[]): Promise<string> {
  for (const record of records) {
    const input = { records: [toRecordInput(record, 'person')] };
    await httpQueryCore(endpointUrl, submitMutation('person'), { input });
  }
  return vi.waitFor(
    async () => {
      const entity = await entityByRecordId(endpointUrl, records[0]!.id);
      // Only the first record's entity is looked up, so it has to list the others too. A missing
      // entity also throws here, and waitFor then tries again until the timeout.
      if (records.some(({ id }) => !entity?.recordIds.includes(id))) throw new Error('not joined yet');
      return entity!.id;
    },
    { timeout: PATIENCE_MS },
  );
}
