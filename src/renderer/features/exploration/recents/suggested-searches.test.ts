/*
 * Checks with the person schema which recent entities lead to a suggested search, and how each
 * suggestion is labelled.
 */
import { expect, it } from 'vitest';
import type { RecentEntityEntry, RecentSearchEntry } from '../../../../shared/ipc-contracts/recents.ts';
import { getUseCaseConfig } from '../../../../shared/use-cases.ts';
import { suggestedSearches } from './suggested-searches.ts';

const person = getUseCaseConfig('person');

it('suggests the searches of recent entities that nobody has run, each once and by its values', () => {
  const entity = (entityId: string, searchParams?: object) =>
    ({ entityId, openedAt: 0, searchParams }) as RecentEntityEntry;
  // Has the values of e1 in another order, so e1 must not be suggested.
  const run = { id: 's1', params: { lastName: 'Berg', firstName: 'Anna' } } as unknown as RecentSearchEntry;
  // e2 has no search, and e4 repeats e3 with its fields in another order, so only e3 and e5
  // remain. The label of e5 takes phone, street and city and leaves out the country, although the
  // country comes first in the address.
  const entities = [
    entity('e1', { firstName: 'Anna', lastName: 'Berg' }),
    entity('e2'),
    entity('e3', { firstName: 'Bela', lastName: 'Holm', address: { city: 'Kiel' } }),
    entity('e4', { address: { city: 'Kiel' }, lastName: 'Holm', firstName: 'Bela' }),
    entity('e5', { phone: '1', address: { country: 'DE', city: 'Kiel', street: 'Markt' } }),
  ];
  expect(suggestedSearches(entities, [run], person).map(({ id, label }) => [id, label])).toEqual([
    ['suggested:e3', 'Bela, Holm'],
    // Without a name, the first three fields tell it apart.
    ['suggested:e5', '1, Markt, Kiel'],
  ]);
});
