/*
 * Makes three kinds of worlds whose records hold few fields, with gaps and several errors:
 * shoppers, people in old books, and small businesses. The first two go through `fill`, where a
 * function makes up a person and returns another that writes a new record of him at each call.
 * `createGuides` builds its businesses first, each often derived from the one before, then
 * shuffles and writes their records. In each world `records`, `parties` and `facts` run in
 * parallel: the same index means the same record.
 */
import type { RecordContent } from '../src/record.ts';
import { createRandom, type Random, withTypingError } from './random.ts';
import { givenNames, type World, type WorldOptions, words } from './world.ts';

// Records that say little, each in its own way: as web shops, old books and city guides have them.

const starts = words(
  'Ash Barr Black Bram Brook Carn Clay Cold Crow Dun East Elder Fair Fern Glen Hart Hazel Heath Holm Kil Lang Mar Mill Moor Pen Quarn Raven Red Rook Stan Thorn Tre Under Whin Wood',
);
const ends = words('son ley ton man ford well er ing worth by ham shaw');
const surnames = [
  ...words(
    'Smith Jones Taylor Brown Williams Wilson Johnson Davies Patel Wright Walker White Green Hall Wood Thomas James Kelly King Lee Khan Ali Cox Bell',
  ),
  ...ends.flatMap((end) => starts.map((start) => start + end)),
];
/**
 * London stands three times, so it takes 3 of 20 picks.
 */
const cities = words(
  'London London London Leeds Derby Bristol Hull York Swansea Cardiff Belfast Glasgow Preston Dundee Exeter Norwich Luton Reading Bolton Oldham',
);
/**
 * Built from the same parts as the surnames, so Ashley is both a surname and a town. Only "son" is
 * swapped: Ashson is a surname, Ashstow a town.
 */
const towns = ends.flatMap((end) => starts.map((start) => start + end.replace('son', 'stow')));

/** Several errors in one text; with a share of 0 none. */
function withSlips(text: string, share: number, random: Random): string {
  let written = text;
  // Each error opens the chance of another: with a share of 0.3, about 9 texts in 100 get two or
  // more. The share has to stay below 1, or the loop wouldn't end.
  while (random.chance(share)) written = withTypingError(written, random);
  return written;
}

const isoDate = (date: Date) => date.toISOString().slice(0, 10);

/** Adds records until there are enough: `createPerson` makes up somebody and gives what writes his next record. */
function fill(
  { records: count }: WorldOptions,
  random: Random,
  mostCopies: number,
  createPerson: () => () => Omit<RecordContent, 'id' | 'source'>,
): World {
  const world: World = { records: [], parties: [], facts: [], twins: [] };
  for (let party = 0; world.records.length < count; party++) {
    const write = createPerson();
    // One to `mostCopies` records for each person, one after the other. The count is checked only
    // between people, so the world may end up to `mostCopies` - 1 records above it.
    for (let copies = 1 + random.below(mostCopies); copies > 0; copies--) {
      world.records.push({ id: `r${world.records.length}`, source: 'crm', ...write() });
      world.parties.push(party);
      world.facts.push(['person']); // all pairs count, also where nothing is left to join them by
    }
  }
  return world;
}

/** As web shops know people: an e-mail address made of the name, a city, gaps in every field, several errors in one record. */
export function createShoppers(options: WorldOptions): World {
  const random = createRandom(options.seed ?? 5);
  return fill(options, random, 7, () => {
    const first = random.pickCommon(givenNames);
    const last = random.pickCommon(surnames);
    const born = Date.UTC(1950 + random.below(60), random.below(12), 1 + random.below(28));
    const city = random.pick(cities);
    // For Mary Smith: mary.smith, marysmith, msmith, m.s or marys, often with a number up to 98
    // behind it. The address is settled once for each person; his records differ only by slips in
    // it.
    const users = [`${first}.${last}`, first + last, first[0] + last, `${first[0]}.${last[0]}`, first + last[0]];
    const user = random.pick(users).toLowerCase() + (random.chance(0.6) ? random.below(99) : '');
    const company = random.pick(surnames) + (random.chance(0.5) ? `-${random.pick(surnames)}` : '');
    const email = `${user}@${company.toLowerCase()}.${random.pick(['com', 'net', 'org', 'info'])}`;
    return () => {
      // One share for the whole record, so errors come in bunches: a quarter of the records have
      // none, while others err in several fields.
      const share = random.pick([0, 0.05, 0.15, 0.3]);
      // A new Date for each record, because the setters below change it in place and would
      // otherwise carry one record's error into the next.
      const date = new Date(born);
      // Moves the date by up to 30 days either way.
      if (random.chance(share)) date.setUTCDate(date.getUTCDate() + random.below(61) - 30);
      if (random.chance(share)) date.setUTCFullYear(date.getUTCFullYear() + random.pick([-10, -1, 1, 10]));
      const names = [withSlips(first, share, random), withSlips(last, share, random)];
      // Swaps first and last name before the gaps are drawn, so a surname may stand alone as
      // `firstName`.
      if (random.chance(share / 2)) names.reverse();
      return {
        ...(!random.chance(0.15) && { firstName: names[0] }),
        ...(!random.chance(0.15) && { lastName: names[1] }),
        ...(!random.chance(0.05) && { dateOfBirth: isoDate(date) }),
        ...(!random.chance(0.25) && { email: withSlips(email, share, random) }),
        address: random.chance(0.25) ? {} : { city: withSlips(city, share, random) },
      };
    };
  });
}

/** As old books and letters name people: many times, by one or all of their first names, a date half known. */
export function createChronicle(options: WorldOptions): World {
  const random = createRandom(options.seed ?? 9);
  return fill(options, random, 16, () => {
    const names = Array.from({ length: 1 + random.below(3) }, () => random.pickCommon(givenNames));
    const last = random.pickCommon(surnames);
    // Drawn once for each person, so the records that use the other surname agree on it, apart
    // from slips.
    const otherLast = random.pickCommon(surnames);
    const town = random.pickCommon(towns);
    const date = isoDate(new Date(Date.UTC(1800 + random.below(150), random.below(12), 1 + random.below(28))));
    // The postal code starts with the first two letters of the town: Ashley may give "AS7 4CD".
    const area = `${town.slice(0, 2).toUpperCase()}${1 + random.below(30)}`;
    const postalCode = `${area} ${random.below(9)}${random.pick(['AB', 'CD', 'EF', 'GH', 'JL'])}`;
    const [called, lastOne] = [names[0]!, names.at(-1)!];
    return () => {
      const share = random.pick([0, 0, 0.05, 0.15]);
      // Half of the records use the first of his names alone; the others use all names, the last
      // one, or the first with an initial, as in "Mary J".
      const first = random.pick([called, called, called, names.join(' '), lastOne, `${called} ${lastOne[0]}`]);
      // For 1843-06-12 this gives 1843-01-01, a year from 1840 to 1849, or a day from 10 to 27 in
      // June 1843.
      const wrongDate = random.pick([
        `${date.slice(0, 4)}-01-01`,
        `${date.slice(0, 3)}${random.below(10)}${date.slice(4)}`,
        `${date.slice(0, 8)}${10 + random.below(18)}`,
      ]);
      return {
        ...(!random.chance(0.05) && { firstName: withSlips(first, share, random) }),
        ...(!random.chance(0.05) && { lastName: withSlips(random.chance(0.08) ? otherLast : last, share, random) }),
        ...(!random.chance(0.2) && { dateOfBirth: random.chance(0.12) ? wrongDate : date }),
        address: {
          country: 'GB',
          ...(!random.chance(0.2) && { city: withSlips(town, share, random) }),
          ...(!random.chance(0.25) && { postalCode: withSlips(postalCode, share, random) }),
        },
      };
    };
  });
}

const kinds = [
  ['Deli', 'Delicatessen'],
  ['Hotel', 'Inn'],
  ['Pension', 'Guesthouse', 'Guest House'],
  ['Café', 'Coffee House', 'Coffee'],
  ['Bakery', 'Bakehouse', 'Bakers'],
  ['Hair Salon', 'Salon', 'Hair'],
  ['Pharmacy', 'Drugstore', 'Chemist'],
  ['Garage', 'Auto Repair'],
  ['Bookshop', 'Books'],
  ['Florist', 'Flowers'],
  ['Bar', 'Tavern', 'Pub'],
  ['Cleaners', 'Dry Cleaning', 'Laundry'],
];
const colours = words('Golden Blue Old Red Little Royal Silver Green White Black Happy Grand');
const things = words('Anchor Door Mill Lantern Rose Swan Bell Crown Oak Kettle Lion Wheel Star Bridge Pear Fox');
const everyday = words('Central Corner Garden Harbour Park Station Village City Market Sunrise');
const streets = words(
  'Main Oak Mill High Station Church Canal Orchard Prospect Signal Lake Union Hill 2nd 5th 12th 31st',
);
const wayTypes = [
  ['Street', 'St.', 'st'],
  ['Avenue', 'Ave.', 'av'],
  ['Road', 'Rd.'],
  ['Boulevard', 'Blvd.'],
];
/**
 * Five names for each area. `town` is an index into them, so this length and the `below(5)` calls
 * have to change together.
 */
const areas = ['Marrow', 'Kelsing', 'Tarnow', 'Ostrel', 'Brink'].map((name) => [
  name,
  `West ${name}`,
  `${name} Park`,
  `${name}ville`,
  `Port ${name}`,
]);

/** Small businesses as guides and directories name them: no register number, e-mail or postal code, each in its own words. */
export function createGuides(options: WorldOptions): World {
  const random = createRandom(options.seed ?? 11);
  const { pick, chance, below } = random;
  const newName = () => {
    const kind = below(10);
    // Leaves out "son" and turns "er" into "blick", which gives names such as Ashford or Ashblick.
    if (kind < 3) return pick(starts) + pick(ends.slice(1)).replace('er', 'blick');
    if (kind < 6)
      return pick([
        `${random.pickCommon(surnames)}'s`,
        `${pick(givenNames)}'s`,
        `${pick(givenNames)} ${random.pickCommon(surnames)}`,
      ]);
    // Only the four in ten names that got this far can be empty, so about 1 in 80 of all.
    if (chance(0.03)) return ''; // just The Bakery
    return kind < 8 ? `${pick(colours)} ${pick(things)}` : pick([...everyday, ...things]);
  };
  const newPlace = () => ({
    house: `${1 + below(900)}`,
    side: pick(['North', 'South', 'East', 'West', '', '']),
    street: pick(streets),
    way: pick(wayTypes),
    area: pick(areas),
    town: below(5),
  });
  // The loop needs a predecessor to derive from, so the first business is made before it. The
  // index in `parties` becomes the party number.
  const parties = [{ name: newName(), kind: pick(kinds), ...newPlace() }];
  const common = new Set([...colours, ...things, ...everyday]);
  const copies = () => pick([1, 1, 1, 2, 2, 3]);
  // The choices in `copies` average 10 / 6, about 1.67 records for each business, so the loop ends
  // when the expected number of records reaches `options.records`. It starts at 2 to count in the
  // first business.
  for (let count = 2; count < options.records; count += 1.67) {
    const last = parties.at(-1)!;
    const first = last.name.split(' ')[0]!;
    const event = below(100);
    // Later spreads win over earlier ones. Events 0 to 13 take over the address; of these, 0 to 2
    // may also share the first word, as Golden Anchor and Golden Swan do, and 3 to 5 the kind. 14
    // to 19 make a branch in the same town, 20 to 25 one of the same name and kind anywhere. The
    // rest are unrelated.
    parties.push({
      name: newName(),
      kind: pick(kinds),
      ...newPlace(),
      // A neighbour in the house; one named after the same thing; a branch in town; one elsewhere.
      ...(event < 14 && {
        house: last.house,
        side: last.side,
        street: last.street,
        way: last.way,
        area: last.area,
        town: last.town,
      }),
      ...(event > 2 && event < 6 && { kind: last.kind }),
      ...(event < 3 && common.has(first) && first !== last.name && { name: `${first} ${pick(things)}` }),
      ...(event >= 14 && event < 20 && { name: last.name, kind: last.kind, area: last.area, town: last.town }),
      ...(event >= 20 && event < 26 && { name: last.name, kind: last.kind }),
    });
  }
  const drafts = parties.flatMap((party, at) => Array.from({ length: copies() }, () => ({ at, party })));
  // Shuffled before the cut below, so that what is cut comes from all businesses and not just from
  // the last ones, and records of one business lie apart.
  random.shuffle(drafts);
  const world: World = { records: [], parties: [], facts: [], twins: [] };
  for (const {
    at,
    party: { name, kind, house, side, street, way, area, town },
  } of drafts.slice(0, options.records)) {
    const what = chance(0.7) ? kind[0]! : pick(kind);
    const whole =
      name === ''
        ? pick([what, `The ${what}`])
        : pick([
            `${name} ${what}`,
            `${name} ${what}`,
            `${name} ${what}`,
            `${name} ${what}`,
            name,
            name,
            `${what} ${name}`,
            `The ${name} ${what}`,
          ]);
    const tail = chance(0.12)
      ? ` ${pick([`on ${street}`, `of ${area[town]}`, '& Sons', `at the ${pick(things)}`, `- ${area[0]}`])}`
      : '';
    const companyName = withSlips(whole + tail, 0.04, random);
    // An empty side stays empty. Otherwise North becomes "North ", "N. " or "N ", each with its
    // own space, or is now and then left out.
    const sideText = side && pick([`${side} `, `${side[0]}. `, `${side[0]} `, chance(0.3) ? '' : `${side} `]);
    // Without the way the text ends in a space, which `trim` removes.
    const written = `${house} ${sideText}${street} ${chance(0.06) ? '' : pick(way)}`.trim();
    const isLower = chance(0.3);
    // About one record in eight draws the city anew from the five names of its area, so records of
    // one business may disagree on it.
    const city = area[chance(0.12) ? below(5) : town]!;
    world.records.push({
      id: `r${world.records.length}`,
      source: pick(['guide', 'directory', 'crm']),
      companyName: isLower ? companyName.toLowerCase() : companyName,
      address: { street: isLower ? written.toLowerCase() : written, city },
    });
    world.parties.push(at);
    world.facts.push(['place']);
  }
  return world;
}
