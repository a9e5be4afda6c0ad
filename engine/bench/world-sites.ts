/*
 * Makes up places in one invented city and writes each of them under varying names and address
 * styles. `createSites` collects the places, and now and then adds a second one that shares the
 * house, the runner or the name with the one before; such pairs go into `twins` as different
 * parties. `draftOf` then picks a wording for the name, shortens the street and may leave out the
 * postal code.
 */
import { createRandom, type Random, withTypingError } from './random.ts';
import { createWorld, type Draft, type World, type WorldOptions, words } from './world.ts';

// Places of a city that each list names in its own way: by themselves, by who runs them, by what they are. Two of them may
// lie in one house.

const list = (text: string) => text.split(', ');
const runners = list(
  'Marrowbridge City Libraries, Harbour Trust, Society of Good Neighbours, Lantern Community Services, Marrowbridge Health Board, Parish Aid of Marrowbridge, Open Door Association, Oakum Foundation, Sisters of the Well, Marrowbridge Youth Network, Hollins Family Services, Anchor & Plough Centers',
);
/**
 * Words for the same kind of place; `draftOf` picks one anew for each record.
 */
const kinds = [
  ['Library', 'Branch Library', 'Lib.'],
  ['Clinic', 'Health Center', 'Health Ctr'],
  ['Youth Club', 'Youth Center', 'Youth Ctr.'],
  ['Playgroup', 'Day Care Center', 'Daycare'],
  ['Senior Center', 'Senior Services', 'Senior Svcs'],
  ['Community Garden', 'Garden', 'Garden & Greenhouse'],
];
const starts = words(
  'Amber Ansel Bellwether Briar Calder Candle Copper Corran Dapple Drover Ember Fallow Farrier Gantry Goose Grindle Harrow Heron Juniper Kestrel Lark Linnet Marl Mercer Nettle Osier Otter Pepper Quarry Rill Saffron Sorrel Sparrow Tanner Teasel Thistle Vesper Weaver Whistle Yarrow',
);
const ends = words('bank bridge field gate green hill mere moor pond ridge side stone vale well yard');
const people = list(
  'Amara Lowell, Tobias Finch, Rosalie Quill, Ignatius Marsh, Odette Barrow, Cornelius Pike, Minerva Stroud, Lucius Hale, Philomena Crane, Ambrose Tuttle, Henrietta Vance, Leopold Gunn, Clementine Rusk, Barnabas Yule',
);
const streets = [
  ...list(
    'Home Avenue, Canal Street, Tanyard Road, Prospect Boulevard, Ropewalk Lane, Mill Street, Signal Drive, Orchard Place',
  ),
  ...list('12th Street, 31st Street, 47th Street, 53rd Street, 78th Street, 102nd Street'),
];

interface Site {
  party: number;
  name: string;
  kind: string[];
  runner: string;
  houseNumber: string;
  side: string;
  street: string;
  postalCode: string;
}

export function createSites(options: WorldOptions): World {
  const random = createRandom(options.seed ?? 3);
  const sites: Site[] = [];
  const twins: [number, number][] = [];
  const open = (details: Partial<Site> = {}): Site => {
    // `details` replaces what was drawn, and `party` comes last so that it always matches the
    // index in `sites`.
    const site = {
      name: random.chance(0.2) ? random.pick(people) : random.pick(starts) + random.pick(ends),
      kind: random.pick(kinds),
      runner: random.pick(runners),
      houseNumber: `${1 + random.below(9000)}`,
      side: random.pick(['North', 'South', 'East', 'West']),
      street: random.pick(streets),
      postalCode: `${40100 + random.below(60)}`,
      ...details,
      party: sites.length,
    };
    sites.push(site);
    return site;
  };
  // A round adds one or two places, so the count can end slightly above the 35 for each 100
  // records.
  while (sites.length < options.records * 0.35) {
    const { party, name, houseNumber, side, street, postalCode, runner } = open();
    // Of a hundred rounds, 6 add a neighbour in the house, 3 a neighbour with the same runner and
    // 3 a place of the same name elsewhere. An event of 0.07 gives the second of these. The kind
    // is drawn anew in all three.
    const event = random.next();
    // Somebody else in the same house, or another place of the same name.
    if (event < 0.06) twins.push([party, open({ houseNumber, side, street, postalCode }).party]);
    else if (event < 0.09) twins.push([party, open({ houseNumber, side, street, postalCode, runner }).party]);
    else if (event < 0.12) twins.push([party, open({ name }).party]);
  }
  return createWorld(options, {
    parties: sites,
    twins,
    random,
    draftOf: (site) => draftOf(site, random),
    tell: () => {},
  });
}

function draftOf({ party, name, kind, runner, houseNumber, ...place }: Site, random: Random): Draft {
  const { chance, pick } = random;
  const what = pick(kind);
  // Only names of people contain a space: Amara Lowell may become "Lowell, Amara", while Amberbank
  // stays.
  const turned = name.includes(' ') && chance(0.5) ? name.replace(/(\S+) (\S+)/, '$2, $1') : name;
  // Entries that stand twice are twice as likely. The last one shortens the runner to its
  // initials: "Anchor & Plough Centers" first becomes "A& PC", then the second `replace` drops
  // what isn't a letter, which leaves APC.
  const written = pick([
    turned,
    turned,
    `${name} ${what}`,
    `${name} ${what}`,
    `${runner} - ${name}`,
    `${runner} ${turned}`,
    `${runner} - ${name} ${what}`,
    `Friends of ${name}`,
    `${runner.replace(/\b(\w)\w*\b ?/g, '$1').replace(/\W+/g, '')} ${name} ${what}`,
  ]);
  const companyName = chance(0.05) ? withTypingError(written, random) : written;
  const side = pick([place.side, place.side[0], `${place.side[0]}.`]);
  // Drops the last word if it has no digits: "12th Street" becomes 12th, and "Canal Street"
  // becomes Canal. This runs before the shortening, which then finds nothing to replace.
  const street = chance(0.2) ? place.street.replace(/ \D+$/, '') : place.street;
  const isShort = chance(0.6);
  // Lane, Drive and Place have no short form here and stay as they are.
  const shortened = isShort
    ? street
        .replace('Avenue', pick(['Av.', 'Ave']))
        .replace('Street', 'St')
        .replace('Boulevard', 'Blvd')
        .replace('Road', 'Rd.')
    : street;
  const record = {
    source: pick(['directory', 'grants', 'inspections']),
    companyName: chance(0.25) ? companyName.toUpperCase() : companyName,
    address: {
      houseNumber,
      street: `${side} ${chance(0.05) ? withTypingError(shortened, random) : shortened}`,
      city: 'Marrowbridge',
      ...(!chance(0.35) && { postalCode: place.postalCode }),
    },
  };
  // All records of a place share this one fact, so they belong together even when name and address
  // are written quite differently.
  return { party, record, facts: ['place'] };
}
