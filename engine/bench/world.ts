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

/** Puts the drafts in random order and numbers them. */
export function worldOf(drafts: readonly Draft[], twins: [number, number][], random: Random): World {
  const shuffled = random.shuffle([...drafts]);
  return {
    records: shuffled.map(({ record }, at) => ({ id: `r${at}`, ...record })),
    parties: shuffled.map(({ party }) => party),
    facts: shuffled.map(({ facts }) => facts),
    twins,
  };
}

export const shareFact = (a: readonly string[], b: readonly string[]) => a.some((fact) => b.includes(fact));

/** Calls `amend` for the records of each party that has two without a fact in common, or that is easily taken for another. */
export function makeFair(
  drafts: readonly Draft[],
  needsFact: (draft: Draft) => boolean,
  amend: (draft: Draft) => void,
): void {
  for (const ofParty of Map.groupBy(drafts, ({ party }) => party).values()) {
    const isFair = ofParty.every((draft, at) =>
      ofParty.slice(at + 1).every((other) => shareFact(draft.facts, other.facts)),
    );
    if (!isFair || ofParty.some(needsFact)) for (const draft of ofParty) amend(draft);
  }
}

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
