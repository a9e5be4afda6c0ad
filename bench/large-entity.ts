/*
 * Builds a single entity of any size from the rows of peopleRows, with its edges as texts of two
 * record ids and a rule. Sources, rules and partners are drawn from one generator with a fixed
 * seed.
 */
import { seededRng } from '../src/renderer/lib/seeded-random.ts';
import type { Entity } from '../src/shared/record-fields.ts';
import { peopleRows } from './people-rows.ts';

const SOURCES = ['CRM Nord', 'Loyalty', 'Webshop', 'Claims Desk', 'Partner Feed', 'Newsletter'];
const RULES = ['NAME_MAIL', 'NAME_PHONE', 'NAME_BIRTH', 'NAME_ADDRESS'];

/** One person whose records are linked to some sixteen others each, as the engine does it, or every one to every other. */
export function largeEntity(count: number, links: 'usual' | 'all'): Entity {
  const random = seededRng('entity');
  const records = peopleRows(count).map(({ street, city, postalCode, country, ...row }, at) => ({
    id: `r${at}`,
    source: SOURCES[Math.floor(random() ** 2 * SOURCES.length)]!,
    firstName: row.firstName,
    lastName: row.lastName,
    dateOfBirth: row.dateOfBirth,
    recordedAt: row.recordedAt,
    email: `mail${at % 90}@example.org`,
    phone: row.phone,
    address: { street, city, postalCode, country },
  }));
  const edges: string[] = [];
  const link = (a: number, b: number) => edges.push(`r${a}:r${b}:${RULES[Math.floor(random() * RULES.length)]}`);
  for (let a = 0; a < count; a++) {
    // Gives count * (count - 1) / 2 edges, so 100 records already have 4950.
    if (links === 'all') for (let b = a + 1; b < count; b++) link(a, b);
    else {
      // Draws ten of the 24 following records; the Set drops repeats and at most eight stay.
      // Record 0 finds its partners among 1 to 24. As links only point forward, no pair comes
      // twice.
      const near = new Set(Array.from({ length: 10 }, () => a + 1 + Math.floor(random() * 24)));
      for (const b of [...near].slice(0, 8)) if (b < count) link(a, b);
    }
  }
  return { id: `entity-${count}`, records, edges };
}
