/*
 * Makes up a register whose records hold just a name and a date of birth, drawn from short lists
 * of Danish names so that many people share a name. The first draft of a person is exact, and each
 * later one gets an error in one field. `isEntered` on the person carries that from draft to
 * draft, so the order in which `createWorld` asks for drafts decides which record is the exact
 * one.
 */
import { createRandom, type Random, withTypingError } from './random.ts';
import { createWorld, type World, type WorldOptions, words } from './world.ts';

// A register that holds names and dates of birth, and nothing else. Hundreds bear some names, one person others.

const men = words(
  'Lars Jens Peter Henrik Thomas Søren Jan Christian Martin Niels Anders Morten Jesper Hans Jørgen Per Ole Erik Torben Bjarne Kim Steen Carsten Flemming Bent Kurt Leif Finn Poul Knud Svend Kaj Viggo Holger Aksel Asger Gorm Troels Rasmus Mikkel Mads Emil Frederik Magnus Oskar Malthe Storm Valdemar Villads Birk',
);
const women = words(
  'Anne Kirsten Hanne Mette Anna Helle Susanne Lene Marianne Inge Lone Karen Pia Charlotte Camilla Birgit Ulla Gitte Bente Jytte Tove Lis Grethe Ruth Ellen Birthe Annette Tina Jette Dorthe Vibeke Karina Louise Maria Ida Sofie Freja Alberte Signe Astrid Ingeborg Ragnhild Gudrun Thyra Bodil Solvej Sigrid Agnete Merete Rikke',
);
const surnames = words(
  'Nielsen Jensen Hansen Pedersen Andersen Christensen Larsen Sørensen Rasmussen Jørgensen Petersen Madsen Kristensen Olsen Thomsen Christiansen Poulsen Johansen Møller Mortensen Knudsen Jakobsen Mikkelsen Frederiksen Laursen Lund Schmidt Eriksen Holm Kristiansen Clausen Simonsen Svendsen Andreasen Iversen Jeppesen Mogensen Jespersen Nissen Lauridsen Frandsen Østergaard Jepsen Carlsen Vestergaard Nørgaard Kjær Bach Dam Bertelsen Lauritsen Lind Mathiesen Dahl Bruun Friis Winther Toft Krogh Bang Ravn Skov Thorsen Steffensen Kirkegaard Lassen Bech Koch Beck Damgaard Skovgaard Kjeldsen Storm Berg Gade Overgaard Villadsen Hald Munk Juhl Lorenzen Danielsen Bonde Krarup Gregersen Brandt Riis Sommer Bisgaard Søndergaard Hjorth Balling Thygesen Balslev Ulrichsen Dalsgaard Hvidtfeldt Rosenkilde Fogh Abildgaard',
);

export function createRegister(options: WorldOptions): World {
  const random = createRandom(options.seed ?? 5);
  // Nine people for ten records, so few are entered more than once.
  const people = Array.from({ length: Math.round(options.records * 0.9) }, (_, party) => {
    const names = random.chance(0.5) ? men : women;
    const second = random.chance(0.06) ? ` ${random.pick(names)}` : '';
    // Years run from 1920 to 2007.
    const year = 1920 + random.below(88);
    return {
      party,
      firstName: random.pickCommon(names) + second,
      lastName: random.pickCommon(surnames),
      born: new Date(Date.UTC(year, random.below(12), 1 + random.below(28))).toISOString().slice(0, 10),
      isEntered: false,
    };
  });
  return createWorld(options, {
    parties: people,
    twins: [],
    random,
    draftOf(person) {
      const { party, firstName, lastName, born } = person;
      const record = { source: 'register', firstName, lastName, dateOfBirth: born };
      // Who was entered again wasn't found, mostly for an error.
      if (person.isEntered) {
        // A quarter of the errors go to the first name, a quarter to the last name and half to the
        // date.
        const event = random.next();
        if (event < 0.25) record.firstName = withTypingError(firstName, random);
        else if (event < 0.5) record.lastName = withTypingError(lastName, random);
        else record.dateOfBirth = withWrongPart(born, random);
      }
      // Set only after the check above; set earlier, even the first entry would get an error.
      person.isEntered = true;
      // All entries of a person carry the same single fact, so any two of them have it in common,
      // whatever the error.
      return { party, record, facts: ['entry'] };
    },
    tell: () => {},
  });
}

/** One digit of the date wrong. */
function withWrongPart(date: string, random: Random): string {
  const [year, month, day] = date.split('-') as [string, string, string];
  // Adds 1 to 9 and keeps the last digit, so the result always differs from the digit given: 7
  // plus 4 is 11, which gives 1.
  const other = (digit: string) => `${(Number(digit) + 1 + random.below(9)) % 10}`;
  // Functions, so that only the chosen one draws from `random`. The month and the tens of the day
  // are drawn freely and may come out as they were.
  const wrong = random.pick([
    () => `${year.slice(0, 3)}${other(year[3]!)}-${month}-${day}`,
    () => `${year.slice(0, 2)}${other(year[2]!)}${year[3]}-${month}-${day}`,
    () => `${year}-${`${1 + random.below(9)}`.padStart(2, '0')}-${day}`,
    () => `${year}-${month}-${day[0]}${other(day[1]!)}`,
    () => `${year}-${month}-${random.below(3)}${day[1]}`,
  ])();
  // Draws again, from the original date, when nothing changed, when the date can't be parsed, such
  // as one with day 00, or when the year lies after 2009: 2005 with another decade digit may give
  // 2035. Comparing the years as text works because they have four digits.
  return wrong === date || Number.isNaN(Date.parse(wrong)) || wrong.slice(0, 4) > '2009'
    ? withWrongPart(date, random)
    : wrong;
}
