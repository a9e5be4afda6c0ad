/*
 * Builds a test world in which few customers fill many rows. Each customer gets one fixed row per
 * system when registered, and draftOf later picks one of these and only adds a fresh sourceID. A
 * typing error in a row therefore comes back in each of its repeats. Some customers share surname
 * and home with another one, and those pairs are kept in twins.
 */
import type { RecordContent } from '../src/record.ts';
import { createRandom, withTypingError } from './random.ts';
import {
  createPlace,
  createWorld,
  type Draft,
  dateIn,
  type World,
  type WorldOptions,
  words,
  writtenPlace,
} from './world.ts';

// Orders, visits and invoices of few customers: each row repeats what its system knows of the customer. Whoever orders
// often fills the file with his name, and is still one.

const firstNames = words(
  'Anna Peter Maria Thomas Sabine Michael Julia Andreas Petra Stefan Laura Markus Lisa Jan Monika Klaus Lena Tim Eva Paul Karin Felix Nina Uwe Ida Ralf Clara Jonas Heike Emil',
);
const surnames = words(
  'Müller Schmidt Schneider Fischer Weber Meyer Wagner Becker Schulz Hoffmann Schäfer Koch Bauer Richter Klein Wolf Schröder Neumann Schwarz Zimmermann Braun Krüger Hofmann Hartmann Lange Werner Krause Lehmann Köhler Huber Kaiser Fuchs Peters Lang Scholz Möller Weiß Jung Hahn Vogel',
);

type Row = Omit<RecordContent, 'id'>;

interface Customer {
  party: number;
  /** What each system writes into its rows, and what that tells rightly. */
  systems: { row: Row; facts: string[] }[];
}

/** 20 rows a customer. */
export function createOrders(options: WorldOptions): World {
  const random = createRandom(options.seed ?? 31);
  const { pick, chance, below, digits } = random;
  const customers: Customer[] = [];
  const twins: [number, number][] = [];

  const register = (firstName: string, lastName: string, home: ReturnType<typeof newHome>) => {
    const party = customers.length;
    const born = dateIn(1940, 2004, random);
    const mobile = `01${pick(['51', '60', '71', '76'])} ${digits(7)}`;
    // Drawn once per customer, so orders and visits carry the same phone. A landline belongs to
    // the home and is shared by both customers of a pair.
    const [phone, phoneFact] = chance(0.3) ? [home.landline, 'landline'] : [mobile, 'mobile'];
    const email = `${firstName}${below(10_000)}@${pick(['mail', 'post', 'web'])}.example`.toLowerCase();
    // A function, so that each system draws its own typing error.
    const name = () => ({ firstName, lastName: chance(0.05) ? withTypingError(lastName, random) : lastName });
    // When the chance fails this is false, and spreading false adds no field to the row.
    const mailbox = chance(0.6) && { email };
    customers.push({
      party,
      systems: [
        {
          row: { source: 'orders', ...name(), phone, ...mailbox },
          facts: [phoneFact, mailbox ? 'mailbox' : phoneFact],
        },
        { row: { source: 'visits', ...name(), phone, dateOfBirth: born }, facts: [phoneFact, 'birth'] },
        {
          row: { source: 'invoices', ...name(), email, address: writtenPlace(home.place, random) },
          facts: ['mailbox', 'home'],
        },
      ],
    });
    return party;
  };
  const newHome = () => ({ place: createPlace(random), landline: `0${pick(['30', '40', '89'])} ${digits(7)}` });

  // 50,000 records give 2,500 customers, or 2,501 if the last step adds a pair.
  while (customers.length < options.records / 20) {
    const [firstName, lastName, home] = [pick(firstNames), pick(surnames), newHome()];
    const first = register(firstName, lastName, home);
    // Same surname and home but a different first name; mobile, email and birth date are drawn
    // anew.
    if (chance(0.2))
      twins.push([first, register(pick(firstNames.filter((name) => name !== firstName)), lastName, home)]);
  }

  // One counter serves all systems, giving for example "orders-10000" and then "visits-10001".
  let number = 10_000;
  return createWorld(options, {
    parties: customers,
    twins,
    random,
    draftOf({ party, systems }): Draft {
      const { row, facts } = pick(systems);
      // The spread keeps sourceID out of the stored row. facts is the customer's own array, so
      // changing it would alter later drafts.
      return { party, record: { ...row, sourceID: `${row.source}-${number++}` }, facts };
    },
    tell: () => {},
  });
}
