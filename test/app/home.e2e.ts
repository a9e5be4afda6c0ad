/*
 * Follows the home page through its states: without a profile, waiting for records, and with the
 * picture of the recently opened entity. Profile and recent entity are set through the bridge and
 * records go to the engine over HTTP, so the page has to pick up the changes itself. The order
 * matters, as each state rests on the one before.
 */
import { afterEach, expect, it } from 'vitest';
import { submitOnePerson } from './entity-records.ts';
import { Program } from './program.ts';

let program: Program | undefined;
afterEach(() => program?.remove());

const anna = { firstName: 'Anna', lastName: 'Berg', email: 'anna.berg@example.org', dateOfBirth: '1980-03-04' };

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
  const endpointUrl = (await endpoint.textContent())!;
  // All three share name, mail and birth date. Three records in one entity means two of three were
  // merged away, 2 / 3, which the page rounds to 67%.
  const entityId = await submitOnePerson(endpointUrl, [
    { id: 'r1', source: 'crm', ...anna },
    { id: 'r2', source: 'crm', ...anna },
    { id: 'r3', source: 'webshop', ...anna },
  ]);
  // Three records became one entity, and the page hears of it by itself.
  await page.getByText('67%').waitFor();
  // The count of 2 is out of date on purpose, as the entity has 3 records. The figures further
  // down show whether the page asks the engine or repeats what was stored.
  await page.evaluate(
    ([key, entityId]) =>
      window.vandrel!.recentEntity.set(key!, { entityId: entityId!, recordCount: 2, openedAt: Date.now() }),
    [profileId, entityId],
  );
  // Leaving and coming back makes the home page load the entity that was just stored.
  await page.getByRole('link', { name: 'Profiles' }).click();
  await page.getByRole('link', { name: 'Home' }).click();
  await page.getByRole('img', { name: `entity graph for ${entityId}` }).waitFor();
  expect(await page.getByRole('figure').innerText()).toMatch(
    /crm\s+2 records\s+1\s+webshop\s+1 record\s+3 records · 2 sources/,
  );
  expect(await page.getByRole('link', { name: 'Open in Exploration' }).getAttribute('href')).toContain(entityId);

  await page.getByRole('button', { name: 'Look Up an Identity' }).first().press('Enter');
  await expect.poll(() => page.url()).toMatch(/#\/exploration$/);
  // Not as many as there were when it was opened.
  const explored = page.getByRole('region', { name: 'Recently Explored' });
  await explored.getByText('3 records').waitFor();
  // The page stays open during this, so the count has to rise from 3 to 4 without navigation.
  await submitOnePerson(endpointUrl, [{ id: 'r4', source: 'webshop', ...anna }]);
  await explored.getByText('4 records').waitFor();
  expect(pageErrors).toEqual([]);
});
