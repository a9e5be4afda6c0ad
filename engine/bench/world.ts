import { readFileSync } from 'node:fs';
import type { RecordContent } from '../src/record.ts';
import type { Random } from './random.ts';

/** Records whose true parties are known. */
export interface World {
  records: RecordContent[];
  /** For each record the number of its party. */
  parties: number[];
  /** For each record what it tells rightly of its party besides the name: "mobile", "place". */
  facts: string[][];
  /** Parties that are easily taken for each other. */
  twins: [number, number][];
}

export interface WorldOptions {
  records: number;
  /** In a fair world any two records of a party share more than the name; in a hard one nothing may tell them apart. */
  isFair: boolean;
  seed?: number;
}

export interface Draft {
  party: number;
  record: Omit<RecordContent, 'id'>;
  facts: string[];
}

export interface Party {
  party: number;
  /** Another party has the same name at the same address. */
  hasDouble?: boolean;
}

interface Deliveries<P extends Party> {
  parties: readonly P[];
  twins: [number, number][];
  random: Random;
  /** One more record of the party, with its gaps and errors. */
  draftOf(party: P): Draft;
  /** Puts a telling fact into the record: fair worlds have one that all records of the party share. */
  tell(party: P, draft: Draft): void;
}

/** Each party delivers at least one record; they come in random order. */
export function createWorld<P extends Party>(
  { records, isFair }: WorldOptions,
  { parties, twins, random, draftOf, tell }: Deliveries<P>,
): World {
  const drafts = parties.map(draftOf);
  while (drafts.length < records) drafts.push(draftOf(random.pick(parties)));
  if (isFair) {
    for (const [party, ofParty] of Map.groupBy(drafts, ({ party }) => party)) {
      const isApart = ofParty.some((draft, at) =>
        ofParty.slice(at + 1).some((other) => !shareFact(draft.facts, other.facts)),
      );
      if (isApart || parties[party]!.hasDouble) for (const draft of ofParty) tell(parties[party]!, draft);
    }
  }
  random.shuffle(drafts);
  return {
    records: drafts.map(({ record }, at) => ({ id: `r${at}`, ...record })),
    parties: drafts.map(({ party }) => party),
    facts: drafts.map(({ facts }) => facts),
    twins,
  };
}

export const shareFact = (a: readonly string[], b: readonly string[]) => a.some((fact) => b.includes(fact));

export const words = (text: string) => text.split(' ');

/** The common ones that are written in plain letters. */
export const givenNames = readFileSync(new URL('../reflists/given-names.txt', import.meta.url), 'utf8')
  .split('\n')
  .filter((name) => /^[a-z]{3,}$/.test(name));

/** As 1980-03-14, in one of the years from the first to the last. */
export const dateIn = (firstYear: number, lastYear: number, random: Random) =>
  new Date(Date.UTC(firstYear + random.below(lastYear - firstYear + 1), random.below(12), 1 + random.below(28)))
    .toISOString()
    .slice(0, 10);

export interface Place {
  street: string;
  houseNumber: string;
  postalCode: string;
  city: string;
}

const cities =
  'Berlin, Hamburg, München, Köln, Frankfurt am Main, Stuttgart, Düsseldorf, Leipzig, Dortmund, Essen, Bremen, Dresden, Hannover, Nürnberg, Duisburg, Bochum, Wuppertal, Bielefeld, Bonn, Münster, Mannheim, Karlsruhe, Augsburg, Wiesbaden, Mönchengladbach, Gelsenkirchen, Aachen, Braunschweig, Kiel, Chemnitz, Halle, Magdeburg, Freiburg im Breisgau, Krefeld, Mainz, Lübeck, Erfurt, Oberhausen, Rostock, Kassel, Hagen, Potsdam, Saarbrücken, Hamm, Ludwigshafen am Rhein, Oldenburg, Osnabrück, Leverkusen, Heidelberg, Darmstadt, Solingen, Regensburg, Herne, Paderborn, Neuss, Ingolstadt, Offenbach am Main, Fürth, Ulm, Würzburg, Heilbronn, Pforzheim, Wolfsburg, Göttingen, Bottrop, Reutlingen, Koblenz, Erlangen, Bremerhaven, Remscheid, Trier, Recklinghausen, Jena, Moers, Salzgitter, Siegen, Gütersloh, Hildesheim, Cottbus, Kaiserslautern, Witten, Hanau, Schwerin'.split(
    ', ',
  );
const streets =
  'Haupt Bahnhof Garten Schul Berg Dorf Linden Wald Kirch Ring Mühlen Wiesen Birken Feld Rosen Goethe Schiller Mozart Beethoven Friedrich Wilhelm Bismarck Lessing Eichen Buchen Tannen Ahorn Kastanien Amsel Finken Drossel Lerchen Meisen Falken Burg Schloss Markt Brunnen Bach See Ufer Brücken Graben Mauer Turm Nord Süd Ost West Industrie Hafen'.split(
    ' ',
  );
const streetEnds = ['straße', 'straße', 'straße', 'weg', 'weg', 'gasse', 'allee', 'platz', 'ring', 'damm'];

export function createPlace(random: Random): Place {
  const city = random.pickCommon(cities);
  return {
    street: random.pick(streets) + random.pick(streetEnds),
    houseNumber: `${1 + random.below(140)}${random.chance(0.12) ? random.pick(['a', 'b', 'c']) : ''}`,
    postalCode: `${(10000 + cities.indexOf(city) * 887 + random.below(60)).toString().padStart(5, '0')}`,
    city,
  };
}

/** The same address as other systems write it. */
export function writtenPlace(place: Place, random: Random): NonNullable<RecordContent['address']> {
  const street = random.chance(0.35) ? place.street.replace(/straße$/, 'str.') : place.street;
  const address = {
    postalCode: place.postalCode,
    city: random.chance(0.3) ? place.city.replace(/ (?:am|im) .*/, '') : place.city,
    ...(random.chance(0.7) && { country: random.pick(['DE', 'Germany', 'Deutschland']) }),
  };
  if (random.chance(0.2)) return { ...address, street: `${street} ${place.houseNumber}` };
  return { ...address, street, houseNumber: place.houseNumber };
}
