/*
 * Makes a world of true persons first and damaged records of them afterwards. `createUntidyPeople`
 * fills the list of persons, some with a relative or namesake noted in `twins`; `createWorld` then
 * calls `draftOf` for each record it needs. A person's `party` must stay the index in that list,
 * because `createWorld` looks persons up by it. Gaps are drawn field by field, while the share of
 * errors is drawn once per record, so that errors pile up in some records and spare others.
 */
import { createRandom, type Random, withTypingError } from './random.ts';
import { createWorld, type Draft, dateIn, type World, type WorldOptions, words } from './world.ts';

// People as old card files and counters tell of them: no e-mail address, no phone, gaps in every field and several errors in
// one record. Towns, streets and most surnames are made up.

const men = words(
  'Aidan Alistair Angus Barnaby Brendan Bryn Callum Caspian Cillian Conall Corbin Cormac Declan Desmond Dougal Eamon Edmund Evander Fergal Fintan Gethin Godfrey Gwilym Hamish Hector Idris Ivor Jarvis Kenver Kester Lachlan Leander Lorcan Magnus Malachy Merrick Niall Oran Osric Padraig Peregrine Phineas Quentin Ranulf Ronan Rory Rufus Seamus Silas Tadhg Tavish Thaddeus Torin Ultan Wilfred Oliver George Harry Jack Thomas William James Henry Samuel Daniel Joseph Edward Matthew Luke Robert Peter John Michael Patrick Stephen',
);
const women = words(
  'Aine Alannah Anwen Aoife Beatrix Bettrys Brigid Briony Caoimhe Carys Ceridwen Clodagh Cordelia Delyth Demelza Eilidh Eirlys Elspeth Enid Eseld Fenella Finola Flora Grania Greer Gwendolyn Heulwen Iona Isolde Jacinta Jenifer Kerensa Lowenna Mabyn Maeve Mairead Marged Merryn Morag Morwenna Niamh Nuala Oona Orla Perpetua Rhiannon Roisin Rosalind Rowena Saoirse Seren Sorcha Tamsyn Tegan Thomasina Ursula Verity Winifred Alice Emily Sarah Mary Margaret Elizabeth Anne Jane Ruth Hannah Catherine Helen Rachel Grace Lucy Eleanor Charlotte Sophie Martha Nora',
);
/**
 * As `words` splits at blanks, an underscore stands for a blank within an ending: "Bay" and
 * "side_Flats" give "Bayside Flats".
 */
const combined = (starts: string, ends: string) =>
  words(ends).flatMap((end) => words(starts).map((start) => start + end.replace('_', ' ')));
const hills =
  'Ash Barr Black Bram Brook Carn Clay Cold Crow Dun East Elder Fair Fern Glen Gors Hart Hazel Heath Holm Kil Lang Larch Mar Mill Moor Nether Old Pen Quarn Raven Red Rook Rush Sedge Stan Thorn Tre Under Wether Whin Wood Yar';
const surnames = [
  ...words(
    'Murphy Kelly Byrne Ryan Walsh Doyle Nolan Quinn Daly Power Brennan Burke Collins Moran Hughes Evans Morgan Rees Owen Price Powell Griffiths Campbell Stewart Fraser Grant Reid Ross Murray Graham',
  ),
  ...combined(hills, 'bourne combe croft ford ham hurst ley stead ton well worth'),
];
const towns = combined(
  'Aber Bal Caer Dal Drum Inver Knock Lis Llan Pol Port Strath',
  'coll derry fallow garth morran nevis',
);
const townParts = ['', '', '', ' North', ' South', ' Heath', ' Harbour'];
const streets = combined(
  hills,
  'beck bury by cott dale den field gate hill lea low mere ridge side stow thwaite wick yard',
);
/**
 * Repeated entries are weights: three in 14 are a Street, two a Road.
 */
const streetKinds = words('Street Street Street Road Road Lane Avenue Crescent Terrace Close Place Drive Grove Court');
const houses = combined(
  'Alder Bay Beacon Chapel Cherry Falcon Harbour Ivy Linden Orchard Priory Rose Sea Swan Willow',
  '_Cottage _Lodge _House _Farm _Villas _Mews side_Flats',
);

interface Home {
  houseNumber: string;
  street: string;
  /** The name of the house or the estate, in front of the street or behind it. */
  house: string;
  city: string;
  postalCode: string;
}

interface Person {
  party: number;
  sex: 'm' | 'w';
  firstName: string;
  lastName: string;
  born: string;
  home: Home;
}

export function createUntidyPeople(options: WorldOptions): World {
  const random = createRandom(options.seed ?? 11);
  const people: Person[] = [];
  const twins: [number, number][] = [];
  const newHome = (): Home => {
    const town = random.below(towns.length);
    // Squaring favours low house numbers: a draw of 0.5 gives 51, not 101. Towns lie 83 postal
    // codes apart and use 80 each, so their codes never overlap: the first has 2000 to 2079, the
    // second starts at 2083. With more than 96 towns the codes would grow to five digits.
    return {
      houseNumber: `${1 + Math.floor(200 * random.next() ** 2)}`,
      street: `${random.pick(streets)} ${random.pick(streetKinds)}`,
      house: random.chance(0.6) ? random.pick(houses) : '',
      city: towns[town]! + random.pick(townParts),
      postalCode: `${2000 + town * 83 + random.below(80)}`,
    };
  };
  // Given details replace the drawn ones, but the draws are made all the same. `sex` is settled
  // beforehand so that the first name fits it, and `party` comes after the spread so that no
  // detail can override the index.
  const settle = (details: Partial<Person> = {}): Person => {
    const sex = details.sex ?? random.pick(['m', 'w'] as const);
    const person = {
      sex,
      firstName: random.pick(sex === 'm' ? men : women),
      lastName: random.pickCommon(surnames),
      born: dateIn(1920, 2005, random),
      home: newHome(),
      ...details,
      party: people.length,
    };
    people.push(person);
    return person;
  };
  /** Somebody else of the family: never of the same name. */
  const settleRelative = ({ party, firstName, lastName, home }: Person, details: Partial<Person>) => {
    const sex = random.pick(['m', 'w'] as const);
    const names = (sex === 'm' ? men : women).filter((name) => name !== firstName);
    twins.push([party, settle({ sex, firstName: random.pick(names), lastName, home, ...details }).party]);
  };

  while (people.length < options.records * 0.5) {
    const person = settle();
    // One draw decides among exclusive cases: 1.5% get a relative born on the same day, 13.5% one
    // born within six years, and 1% a namesake. The limit of 1965 keeps a namesake's birth, up to
    // 40 years later, before 2005.
    const event = random.next();
    const year = Number(person.born.slice(0, 4));
    if (event < 0.015) settleRelative(person, { born: person.born });
    else if (event < 0.15) settleRelative(person, { born: dateIn(year - 6, year + 6, random) });
    else if (event < 0.16 && year < 1965) {
      // Father and son, or neighbours of one name.
      const { sex, firstName, lastName, home } = person;
      // Even steps of 2 to 18 stay on the same side of the street: from 12 one gets to 14 at least
      // and 30 at most.
      const houseNumber = random.chance(0.5)
        ? home.houseNumber
        : `${Number(home.houseNumber) + 2 * (1 + random.below(9))}`;
      const born = dateIn(year + 20, year + 40, random);
      twins.push([person.party, settle({ sex, firstName, lastName, home: { ...home, houseNumber }, born }).party]);
    }
  }
  return createWorld(options, {
    parties: people,
    twins,
    random,
    // `createWorld` hands this to `map`, which passes the index as second argument; the wrapper
    // keeps it from taking the place of `random`.
    draftOf: (person) => draftOf(person, random),
    // In a fair world this runs for all records of a party as soon as two of them share no fact.
    // The true date replaces a missing or wrong one, and "birth" becomes the fact they share.
    tell(person, { record, facts }) {
      record.dateOfBirth = person.born;
      facts.push('birth');
    },
  });
}

function draftOf({ party, home, ...person }: Person, random: Random): Draft {
  const { chance } = random;
  const isKnown = { firstName: !chance(0.05), lastName: !chance(0.03), born: !chance(0.12), home: !chance(0.03) };
  // Some clerks make no errors, others one in every second field.
  const errorShare = random.pick([0, 0, 0.05, 0.15, 0.3, 0.45]);
  const typed = (text: string) => (chance(errorShare) ? withSlip(text, random) : text);
  const record: Draft['record'] = { source: random.pick(['cards', 'counter', 'ledger']) };
  if (isKnown.firstName) record.firstName = typed(person.firstName);
  if (isKnown.lastName) record.lastName = typed(person.lastName);
  if (chance(errorShare / 4)) {
    [record.firstName, record.lastName] = [record.lastName, record.firstName];
    // The swap moves gaps too: with "Kelly" as last name alone, the record ends with "Kelly" as
    // first name and no `lastName` key instead of an undefined one.
    for (const name of ['firstName', 'lastName'] as const) if (record[name] === undefined) delete record[name];
  }
  if (isKnown.born) record.dateOfBirth = chance(errorShare / 4) ? withWrongDigit(person.born, random) : person.born;
  if (isKnown.home) {
    const parts = [home.street, ...(home.house && !chance(0.15) ? [home.house] : [])].map(typed);
    const number = chance(errorShare / 4) ? `${1 + random.below(200)}` : home.houseNumber;
    // Spreading `false` adds nothing, so a few addresses lack the number or the city. The postal
    // code is there whenever the home is.
    record.address = {
      street: (chance(0.08) ? parts.reverse() : parts).join(' '),
      ...(!chance(0.04) && { houseNumber: number }),
      ...(!chance(0.03) && { city: typed(home.city) }),
      postalCode: chance(errorShare / 2) ? withNeighboursSwapped(home.postalCode, random) : home.postalCode,
    };
  }
  // Two names, or one with the date, are what tells a person; the home makes it sure.
  const { firstName, lastName, born, home: isHomeKnown } = isKnown;
  // Being present is what counts, not being spelt rightly. A record that lacks just the birth has
  // "names and home", one that lacks just the home has "names and birth": they share no fact, and
  // a fair world calls `tell`.
  const facts = [
    firstName && lastName && born && 'names and birth',
    firstName && lastName && isHomeKnown && 'names and home',
    firstName && born && isHomeKnown && 'first name, birth and home',
    lastName && born && isHomeKnown && 'last name, birth and home',
  ];
  return { party, record, facts: facts.filter((fact) => fact !== false) };
}

/** One or two letters wrong, or a blank in the wrong place. */
function withSlip(text: string, random: Random): string {
  // From 1 to the last index, so that an inserted blank falls inside the text, which must have two
  // characters or more.
  const at = 1 + random.below(text.length - 1);
  const blank = text.indexOf(' ');
  // For "Fern Road" the last two give "FernRoad" and "Fer nRoad".
  const kinds = [
    () => withTypingError(text, random),
    () => withTypingError(text, random),
    () => withTypingError(withTypingError(text, random), random),
    () => `${text.slice(0, at)} ${text.slice(at)}`,
    () => (blank < 0 ? withTypingError(text, random) : text.slice(0, blank) + text.slice(blank + 1)),
    () => (blank < 0 ? text : `${text.slice(0, blank - 1)} ${text[blank - 1]}${text.slice(blank + 1)}`),
  ];
  // A blank inserted beside another one is merged with it, so a slip can leave the text as it was.
  return random.pick(kinds)().replace(/ +/g, ' ').trim();
}

/** May give a day or a month that doesn't exist, as the clerks do. */
function withWrongDigit(date: string, random: Random): string {
  // The last two digits of the year, the month and the day; the century and the hyphens stay.
  // Adding 1 to 9 modulo 10 never gives the old digit: 1964-03-12 can become 1964-13-12.
  const at = random.pick([2, 3, 5, 6, 8, 9]);
  return `${date.slice(0, at)}${(Number(date[at]) + 1 + random.below(9)) % 10}${date.slice(at + 1)}`;
}

function withNeighboursSwapped(digits: string, random: Random): string {
  // Stops one short of the end so that there is a neighbour: at 1, "2083" becomes "2803". Equal
  // neighbours change nothing.
  const at = random.below(digits.length - 1);
  return digits.slice(0, at) + digits[at + 1] + digits[at] + digits.slice(at + 2);
}
