/*
 * Invents the households of one town and has `createWorld` draw records of their members. Families
 * are added until there are at least half as many people as records asked for; `draftOf` then
 * shows a random share of one person and notes in `facts` what it has shown. People and drafts
 * draw from one generator, so an added or moved draw changes what follows it for the same seed.
 */
import { createRandom, withTypingError } from './random.ts';
import { createWorld, type Draft, dateIn, givenNames, type World, type WorldOptions, words } from './world.ts';

// All people of one town: families with twins and with a son named after his father, cousins next door, and many of one
// name. Half of each record is missing, and what is there is often the family's.

// In the order of the alphabet, half of the town would be called Abbie, Abby or Abigail.
const firstNames = createRandom(1)
  .shuffle(givenNames.filter(({ length }) => length < 10))
  .map((name) => name[0]!.toUpperCase() + name.slice(1));
const starts = words('Ald Barn Cran Dray Ells Farr Gold Harl Kemp Lock Marl Nors Oakl Pend Rams Sher Thorn Wake Yarl');
const surnames = words('ey er ing ow man ton well ford').flatMap((end) => starts.map((start) => start + end));
const streets = words(
  'Abbey Bridge Castle Dock Ferry Grange Hill Kiln Lime Market North Priory Quay River School Tanner',
).flatMap((name) => [`${name} Street`, `${name} Road`, `${name} Lane`, `${name} Close`, `${name} Court`]);

interface Home {
  street: string;
  houseNumber: string;
  postalCode: string;
  landline: string;
  mailbox: string;
}

interface Townsman {
  party: number;
  firstName: string;
  lastName: string;
  born: string;
  mobile: string;
  mailbox: string;
  home: Home;
}

export function createTown(options: WorldOptions): World {
  const random = createRandom(options.seed ?? 21);
  const { pick, chance, below } = random;
  const people: Townsman[] = [];
  const twins: [number, number][] = [];
  const mailboxes = new Set<string>();
  // Draws again when an address is taken, so that no two people get the same one. A name has 303
  // to give: three domains, each bare or with one of 100 numbers.
  const newMailbox = (user: string): string => {
    const mailbox = `${user}${chance(0.5) ? below(100) : ''}@${pick(['mail', 'post', 'web'])}.example`;
    if (mailboxes.has(mailbox)) return newMailbox(user);
    mailboxes.add(mailbox);
    return mailbox;
  };
  const settle = (lastName: string, home: Home, born: string, name?: string): Townsman => {
    // Looking back on eight is enough: a home holds at most two adults and three children, each
    // with a twin. Homes are compared as objects, so a family must be given one and the same.
    const taken = people.slice(-8).flatMap((other) => (other.home === home ? other.firstName : []));
    let firstName = name ?? random.pickCommon(firstNames);
    while (name === undefined && taken.includes(firstName)) firstName = random.pickCommon(firstNames);
    const person = {
      party: people.length,
      firstName,
      lastName,
      born,
      home,
      mobile: `07${random.digits(9)}`,
      mailbox: newMailbox(`${firstName}.${lastName}`.toLowerCase()),
    };
    people.push(person);
    return person;
  };
  // A family once begun is finished: 1000 records give 500 to 507 people.
  while (people.length < 0.5 * options.records) {
    const lastName = random.pickCommon(surnames);
    const street = pick(streets);
    // The postal code hangs on the street alone: Castle Lane, at index 12, gets KB4 5XY. Streets
    // 63 places apart share a code.
    const home = {
      street,
      houseNumber: `${1 + below(120)}`,
      postalCode: `KB${1 + (streets.indexOf(street) % 9)} ${streets.indexOf(street) % 7}XY`,
      landline: `01632 ${random.digits(6)}`,
      mailbox: `${lastName.toLowerCase()}s${below(1000)}@home.example`,
    };
    const father = settle(lastName, home, dateIn(1930, 1985, random));
    if (chance(0.3)) continue;
    settle(lastName, home, dateIn(1930, 1985, random));
    const birthOfChild = () =>
      dateIn(Number(father.born.slice(0, 4)) + 22, Number(father.born.slice(0, 4)) + 40, random);
    for (let children = below(4); children > 0; children--) {
      const child = settle(lastName, home, birthOfChild(), chance(0.002) ? father.firstName : undefined);
      // The second twin gets no name from here, so `settle` draws one that differs from the first.
      if (chance(0.1)) twins.push([child.party, settle(lastName, home, child.born).party]);
    }
  }

  const misspelt = (text: string) => (chance(0.05) ? withTypingError(text, random) : text);
  return createWorld(options, {
    parties: people,
    twins,
    random,
    draftOf({ party, firstName, lastName, born, mobile, mailbox, home }): Draft {
      const facts: string[] = [];
      // A fact is noted just when its field is shown; otherwise spreading `undefined` adds nothing
      // to the record.
      const told = <T extends object>(share: number, fact: string, field: T): T | undefined => {
        if (!chance(share)) return undefined;
        facts.push(fact);
        return field;
      };
      // Drawn once for both fields, so that no record mixes the family's mailbox with a personal
      // mobile.
      const isFamilys = chance(0.25);
      const { street, houseNumber, postalCode } = home;
      const record = {
        source: pick(['library', 'clinic', 'club', 'council']),
        firstName: chance(0.04) ? firstName[0]! : misspelt(firstName),
        lastName: misspelt(lastName),
        ...told(0.55, 'birth', { dateOfBirth: born }),
        ...told(0.5, isFamilys ? 'family' : 'mailbox', { email: isFamilys ? home.mailbox : mailbox }),
        ...told(0.5, isFamilys ? 'family' : 'mobile', { phone: isFamilys ? home.landline : mobile }),
        ...told(0.7, 'home', { address: { street: misspelt(street), houseNumber, postalCode, city: 'Kelbridge' } }),
      };
      return { party, record, facts };
    },
    tell: () => {},
  });
}
