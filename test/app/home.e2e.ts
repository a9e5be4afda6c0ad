import { afterEach, expect, it, vi } from 'vitest';
import { httpQueryCore } from '../../src/main/vandrel/http-query.ts';
import { entityByRecordId } from '../../src/main/vandrel/reconcile.ts';
import { toRecordInput } from '../../src/shared/vandrel-adapters.ts';
import { submitMutation } from '../../src/shared/vandrel-documents.ts';
import { Program } from './program.ts';

let program: Program | undefined;
afterEach(() => program?.remove());

const anna = { firstName: 'Anna', lastName: 'Berg', email: 'anna.berg@example.org', dateOfBirth: '1980-03-04' };

async function submitAnna(endpointUrl: string): Promise<string> {
  for (const [id, source] of Object.entries({ r1: 'crm', r2: 'crm', r3: 'webshop' })) {
    const input = { records: [toRecordInput({ id, source, ...anna }, 'person')] };
    await httpQueryCore(endpointUrl, submitMutation('person'), { input });
  }
  // The engine joins them a moment later.
  return vi.waitFor(
    async () => {
      const entity = await entityByRecordId(endpointUrl, 'r3');
      expect(entity?.recordIds).toHaveLength(3);
      return entity!.id;
    },
    { timeout: 10_000 },
  );
}

it('leads from no profile to the picture of the entity that was opened last', async () => {
  program = await Program.start();
  const { page, pageErrors } = program;
  expect(await page.getByRole('link', { name: 'Create Profile' }).getAttribute('href')).toBe('/#/profiles/new');

  const profileId = await page.evaluate(async () => {
    const { profile } = await window.vandrel!.profiles.apply({ name: 'Customers', useCaseId: 'person' });
    return profile.id;
  });
  await page.getByRole('button', { name: 'Upload Records' }).waitFor();
  await page.getByText('Waiting for Your First Records').waitFor();

  const endpoint = page.getByText(/^http:\/\/localhost:\d+\/graphql$/);
  const entityId = await submitAnna((await endpoint.textContent())!);
  // Three records became one entity, and the page hears of it by itself.
  await page.getByText('67%').waitFor();
  await page.evaluate(
    ([key, entityId]) => window.vandrel!.recentEntity.set(key!, { entityId: entityId!, openedAt: Date.now() }),
    [profileId, entityId],
  );
  await page.getByRole('link', { name: 'Profiles' }).click();
  await page.getByRole('link', { name: 'Home' }).click();
  await page.getByRole('img', { name: `entity graph for ${entityId}` }).waitFor();
  expect(await page.getByRole('figure').innerText()).toMatch(
    /crm\s+2 records\s+1\s+webshop\s+1 record\s+3 records · 2 sources/,
  );
  expect(await page.getByRole('link', { name: 'Open in Exploration' }).getAttribute('href')).toContain(entityId);

  await page.getByRole('button', { name: 'Look Up an Identity' }).first().press('Enter');
  expect(page.url()).toMatch(/#\/exploration$/);
  expect(pageErrors).toEqual([]);
});
