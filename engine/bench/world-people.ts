/*
 * Makes up a population with German names and hands it to `createWorld`, together with the
 * functions that write one person down as a record. `createPeople` fills `people` event by event,
 * and a person's index there is his party number. `draftOf` then turns the truth about a person
 * into a record with gaps, nicknames, old data and typing errors, and lists as facts what the
 * record tells. One `random` runs through all of it, so a draw added, dropped or moved changes
 * whatever is drawn after it.
 */
import { createRandom, type Random, withTypingError } from './random.ts';
import {
  createPlace,
  createWorld,
  type Draft,
  type Place,
  type World,
  type WorldOptions,
  writtenPlace,
} from './world.ts';

const men =
  'Michael Thomas Andreas Peter Wolfgang Klaus Jürgen Stefan Christian Uwe Werner Hans Frank Martin Bernd Matthias Alexander Daniel Manfred Ralf Dieter Heinz Markus Jörg Rainer Helmut Günter Gerhard Jan Holger Sebastian Florian Tobias Karl Horst Dirk Dennis Joachim Marco Patrick Tim Christoph Philipp Thorsten Sven David Jens Felix Marcel Johannes Maximilian Kevin Benjamin Robert Simon Jonas Lukas Paul Leon Niklas Julian Fabian Marvin Dominik Volker Georg Franz Josef Walter Hermann Kurt Friedrich Wilhelm Ernst Rolf Herbert Alfred Rudolf Erich Otto Max Moritz Emil Anton Jakob Elias Noah Finn Luis Ben Oskar Konstantin Vincent Till Henrik Ole Lars'.split(
    ' ',
  );
const women =
  'Maria Ursula Monika Petra Elisabeth Sabine Renate Helga Karin Brigitte Ingrid Erika Andrea Gisela Claudia Susanne Gabriele Christa Christine Hildegard Anna Birgit Barbara Ulrike Gertrud Angelika Heike Anja Stefanie Martina Nicole Julia Katharina Kerstin Marion Silke Jutta Sandra Melanie Christina Bettina Katrin Sarah Anke Lisa Laura Daniela Simone Silvia Nadine Jennifer Elke Tanja Kathrin Jana Lena Franziska Johanna Sophie Hannah Marie Charlotte Emma Mia Lea Clara Ida Frieda Greta Paula Mathilda Nele Lina Alina Theresa Antonia Magdalena Helene Margarete Annette Regina Dagmar Beate Ute Inge Waltraud Rosemarie Irmgard Edith Lieselotte Hannelore Anneliese Marlies Eva Carolin Vanessa Jessica Sabrina'.split(
    ' ',
  );
/**
 * Some short forms are also first names in their own right: a record with Max may belong to a
 * Maximilian or to somebody called Max. A name without an entry is kept as it is.
 */
const nicknames: Record<string, string> = {
  Michael: 'Michi',
  Andreas: 'Andi',
  Wolfgang: 'Wolfi',
  Klaus: 'Claus',
  Stefan: 'Stephan',
  Christian: 'Chris',
  Hans: 'Hansi',
  Alexander: 'Alex',
  Daniel: 'Dani',
  Manfred: 'Manni',
  Dieter: 'Didi',
  Sebastian: 'Basti',
  Florian: 'Flo',
  Tobias: 'Tobi',
  Josef: 'Sepp',
  Maximilian: 'Max',
  Benjamin: 'Ben',
  Robert: 'Rob',
  Johannes: 'Hannes',
  Friedrich: 'Fritz',
  Wilhelm: 'Willi',
  Joachim: 'Achim',
  Thomas: 'Tom',
  Philipp: 'Philip',
  Matthias: 'Mathias',
  Rudolf: 'Rudi',
  Ursula: 'Uschi',
  Monika: 'Moni',
  Elisabeth: 'Lisbeth',
  Gabriele: 'Gabi',
  Susanne: 'Susi',
  Barbara: 'Bärbel',
  Angelika: 'Geli',
  Stefanie: 'Steffi',
  Katharina: 'Kathi',
  Christine: 'Christl',
  Christina: 'Tina',
  Franziska: 'Franzi',
  Magdalena: 'Leni',
  Margarete: 'Grete',
  Johanna: 'Hanna',
  Theresa: 'Resi',
  Carolin: 'Caro',
  Jennifer: 'Jenny',
  Jessica: 'Jessi',
  Rosemarie: 'Rosi',
  Sabine: 'Bine',
  Charlotte: 'Lotte',
};
const commonSurnames =
  'Müller Schmidt Schneider Fischer Weber Meyer Wagner Becker Schulz Hoffmann Schäfer Koch Bauer Richter Klein Wolf Schröder Neumann Schwarz Zimmermann Braun Krüger Hofmann Hartmann Lange Schmitt Werner Schmitz Krause Meier Lehmann Schmid Schulze Maier Köhler Herrmann König Walter Mayer Huber Kaiser Fuchs Peters Lang Scholz Möller Weiß Jung Hahn Schubert Vogel Friedrich Keller Günther Frank Berger Winkler Roth Beck Lorenz Baumann Franke Albrecht Schuster Simon Ludwig Böhm Winter Kraus Martin Schumacher Krämer Vogt Stein Jäger Otto Sommer Groß Seidel Heinrich Brandt Haas Schreiber Graf Schulte Dietrich Ziegler Kuhn Kühn Pohl Engel Horn Busch Bergmann Thomas Voigt Sauer Arnold Wolff Pfeiffer'.split(
    ' ',
  );
const surnameStarts =
  'Berg Stein Feld Wald Hof Bach Linden Eichen Rosen Birken Brunn Burg Kirch Mühl Wies Acker Holz Eisen Silber Gold Kron Adler Falken Hirsch Fuchs Wolf Bären Löwen Sommer Winter Lichten Grün Weiß Schwarz Roth Blum Apfel Kirsch Korn Hafer Distel Dorn Ober Unter Nieder Hoch Tief Lang Breit Hinter'.split(
    ' ',
  );
const surnameEnds =
  'mann meier huber bauer müller maier berger hofer bacher felder hauser brunner steiner wald thal reuter schmidt koch er ner inger heim holz dorf'.split(
    ' ',
  );
/**
 * The real surnames come first, then each ending with all the starts: Bergmann, Steinmann,
 * Feldmann and so on. Doubles stay in: Bergmann is in both parts.
 */
const surnames = [...commonSurnames, ...surnameEnds.flatMap((end) => surnameStarts.map((start) => start + end))];

/**
 * The truth about one person, from which his records are drafted. People who live together hold
 * the very same `place` object, not an equal one, and `settleUnlike` relies on that.
 */
interface Person {
  party: number;
  sex: 'm' | 'w';
  given: string;
  surname: string;
  earlierSurname?: string;
  born: Date;
  place: Place;
  earlierPlace: Place;
  landline: string;
  mobile: string;
  mailbox: string;
  otherMailbox: string;
  /** Somebody of the same name lives in the same house. */
  hasDouble?: boolean;
}

/** 60,000 people to 100,000 records: alone, in households, twins, father and son, and namesakes across the country. */
export function createPeople(options: WorldOptions): World {
  const random = createRandom(options.seed ?? 1);
  const people: Person[] = [];
  const twins: [number, number][] = [];
  const peopleCount = Math.round(options.records * 0.6);

  // Both years are included. Days end at 28 so that each date exists in every month, which
  // `wrongDate` needs when it swaps the month.
  const birthday = (fromYear: number, toYear: number) =>
    new Date(Date.UTC(fromYear + random.below(toYear - fromYear + 1), random.below(12), 1 + random.below(28)));
  // Adds one person, with chance filling in what `details` leaves open. The defaults are drawn
  // even where `details` replaces them. `party` comes after the spread and is read before the
  // push, so it always equals the index in `people`.
  const settle = (details: Partial<Person>): Person => {
    const sex = details.sex ?? random.pick(['m', 'w'] as const);
    const given = details.given ?? random.pickCommon(sex === 'm' ? men : women);
    const surname = details.surname ?? random.pickCommon(surnames);
    // Jürgen Müller becomes juergen.mueller here, and juergenmueller in his other mailbox.
    const user = `${given}.${surname}`
      .toLowerCase()
      .replace(/[äöüß]/g, (letter) => ({ ä: 'ae', ö: 'oe', ü: 'ue', ß: 'ss' })[letter]!);
    const person: Person = {
      born: birthday(1935, 2005),
      place: createPlace(random),
      earlierPlace: createPlace(random),
      landline: `${random.pick(['30', '40', '89', '221', '69', '711', '351', '511'])}${random.digits(7)}`,
      mobile: `1${random.pick(['51', '60', '70', '71', '76', '79'])}${random.digits(8)}`,
      mailbox: `${user}${random.below(1000)}@${random.pick(['web.de', 'gmx.de', 'gmail.com', 't-online.de', 'posteo.de'])}`,
      otherMailbox: `${user.replace('.', '')}${random.below(1000)}@${random.pick(['firma.de', 'icloud.com', 'outlook.com'])}`,
      ...(sex === 'w' && { earlierSurname: random.pickCommon(surnames) }),
      ...details,
      party: people.length,
      sex,
      given,
      surname,
    };
    people.push(person);
    return person;
  };

  const settleHousehold = () => {
    const first = settle({ sex: 'm', born: birthday(1945, 1985) });
    const { surname, place, landline } = first;
    // Three in ten households also share one mailbox, so neither an equal address nor an equal
    // landline proves that two records mean the same person.
    const shared = { surname, place, landline, ...(random.chance(0.3) && { mailbox: first.mailbox }) };
    settle({ ...shared, sex: 'w', born: birthday(1945, 1985) });
    const year = first.born.getUTCFullYear();
    for (let child = random.below(4); child > 0; child--) {
      // None to three children, born 20 to 38 years after the first parent.
      settleUnlike(people, settle, { ...shared, born: birthday(year + 20, year + 38) });
    }
  };
  const settleTwins = () => {
    const first = settle({ born: birthday(1960, 2005) });
    const { surname, place, landline, born } = first;
    // Same surname, home, landline and birthday: only the first name, and perhaps the sex, sets
    // the two apart. The pair is noted by party number as two different people.
    twins.push([first.party, settleUnlike(people, settle, { surname, place, landline, born }).party]);
  };
  const settleFatherAndSon = () => {
    const father = settle({ sex: 'm', born: birthday(1935, 1970), hasDouble: true });
    const { given, surname, place, landline } = father;
    const year = father.born.getUTCFullYear();
    // Calls `settle` and not `settleUnlike`, because here the equal first name is intended. Beyond
    // the name and home, the date of birth is what tells the two apart.
    settle({ sex: 'm', given, surname, place, landline, born: birthday(year + 20, year + 38), hasDouble: true });
  };
  const settleNamesake = () => {
    // Picks among those already settled, so a name that many bear is more likely to be picked
    // again. This needs at least one person, hence the one settled before the loop.
    const { sex, given, surname } = random.pick(people);
    settle({ sex, given, surname });
  };

  settle({});
  while (people.length < peopleCount) {
    // Shares of the events; counted in people they are 45, 35, 6, 1 and 13 of a hundred.
    const event = random.next() * 71.5;
    // The bounds add up shares of events, while the comment above counts people. A household has
    // 3.5 people on average, so its 10 events make 35 people; twins make 6 out of 3. The last
    // event may be a household of five, so up to four people more than `peopleCount` can come out.
    if (event < 45) settle({});
    else if (event < 55) settleHousehold();
    else if (event < 58) settleTwins();
    else if (event < 58.5) settleFatherAndSon();
    else settleNamesake();
  }

  return createWorld(options, {
    parties: people,
    twins,
    random,
    draftOf: (person) => draftOf(person, random),
    // Adds the true date of birth to a record, with no gap or error left to chance.
    tell(person, { record, facts }) {
      record.dateOfBirth = iso(person.born);
      facts.push('birth');
    },
  });
}

/** People of one household have first names of their own. */
function settleUnlike(
  people: Person[],
  settle: (details: Partial<Person>) => Person,
  details: Partial<Person>,
): Person {
  const person = settle(details);
  // Looks at up to seven people before the new one, which covers a household, as it has five at
  // most. Whoever repeats a first name is taken out again before the next try, so that his party
  // number is given anew and no gap arises.
  const isTaken = people.slice(-8, -1).some((other) => other.place === person.place && other.given === person.given);
  if (!isTaken) return person;
  people.pop();
  return settleUnlike(people, settle, details);
}

function draftOf(person: Person, random: Random): Draft {
  // Taken off its object, so `chance` has to work without `this`.
  const { chance } = random;
  let given = chance(0.08) ? (nicknames[person.given] ?? person.given) : person.given;
  let surname = person.earlierSurname && chance(0.04) ? person.earlierSurname : person.surname;
  if (chance(0.07)) {
    if (chance(0.5)) given = withTypingError(given, random);
    else surname = withTypingError(surname, random);
  }
  // Capitals hit both names together, and ß turns into SS: Weiß is written WEISS.
  const isCapital = chance(0.08);
  const record: Draft['record'] = {
    source: random.pick(['crm', 'shop', 'billing', 'newsletter']),
    firstName: isCapital ? given.toUpperCase() : given,
    lastName: isCapital ? surname.toUpperCase() : surname,
  };
  const facts: string[] = [];
  /** Mostly what is true now, sometimes what is no longer or never was. */
  const told = <T>(fact: string, value: T, other: T, otherShare: number): T => {
    // The fact names which value was told, not how it was written: two records with "other
    // mailbox" hold the same second address. Both values are worked out before the call, so
    // `wrongDate` draws even when the true date is told.
    const isOther = chance(otherShare);
    facts.push(isOther ? `other ${fact}` : fact);
    return isOther ? other : value;
  };
  if (!chance(0.35)) {
    record.dateOfBirth = writtenDate(told('birth', person.born, wrongDate(person.born, random), 0.03), random);
  }
  if (!chance(0.35)) record.email = told('mailbox', person.mailbox, person.otherMailbox, 0.1);
  if (!chance(0.4)) record.phone = writtenPhone(told('mobile', person.mobile, person.landline, 0.5), random);
  if (!chance(0.2)) record.address = writtenPlace(told('place', person.place, person.earlierPlace, 0.12), random);
  // A wrong date is made up anew for each record, so two of them have nothing in common. Other
  // mailboxes, landlines and earlier places belong to the person and stay as facts.
  return { party: person.party, record, facts: facts.filter((fact) => fact !== 'other birth') };
}

/**
 * Dates are made with `Date.UTC` and read in UTC here, so the local time zone can't move them by a
 * day.
 */
const iso = (date: Date) => date.toISOString().slice(0, 10);

function writtenDate(date: Date, random: Random): string {
  const [year, month, day] = iso(date).split('-');
  return random.chance(0.3) ? `${day}.${month}.${year}` : iso(date);
}

function wrongDate(date: Date, random: Random): Date {
  const [year, month, day] = [date.getUTCFullYear(), date.getUTCMonth(), date.getUTCDate()];
  // The day stands twice, so half of the wrong dates differ in the day, a quarter in the month and
  // a quarter in the year.
  return new Date(
    random.pick([
      Date.UTC(year, month, 1 + random.below(28)),
      Date.UTC(year, month, 1 + random.below(28)),
      Date.UTC(year, random.below(12), day),
      Date.UTC(year + random.pick([-10, -1, 1, 10]), month, day),
    ]),
  );
}

/**
 * Numbers are kept without the leading 0. 301234567 becomes +49301234567, 0301234567, 0049
 * 301234567 or 0301/234567; the slash comes after three digits whatever the length of the area
 * code.
 */
const writtenPhone = (number: string, random: Random) =>
  random.pick([`+49${number}`, `0${number}`, `0049 ${number}`, `0${number.slice(0, 3)}/${number.slice(3)}`]);
