import type { Address } from '../../record.ts';
import { POST_BOX } from '../addresses.ts';
import { fold, plainText } from '../letters/folding.ts';
import type { ReferenceLists } from '../reference-lists.ts';
import { MAX_LETTERS, rememberTexts, type Texts } from '../texts.ts';
import { distinct, NONE, rememberLatest, type TransformerType } from './transformer.ts';

export const normalizeAddress: TransformerType = {
  inputs: ['street', 'houseNumber', 'postalCode', 'city'],
  outputs: ['street', 'houseNumber', 'postalCode', 'city', 'door'],
  create(lists) {
    const words = streetWords(lists);
    const split = rememberLatest(splitStreet);
    const readableStreet = rememberTexts((street) => words.writtenOut(capitalized(street)));
    const readableCity = rememberTexts(capitalized);
    const streetOf = rememberTexts(words.folded);
    const ownNames = new Map(
      lists.pairs('city-names').flatMap(([city, others]) => others.map((other) => [fold(other), fold(city)] as const)),
    );
    const citiesOf = rememberTexts((city) => foldedCities(city, ownNames));
    return {
      readable([writtenStreet], [houseNumberText], [writtenCode], [writtenCity]) {
        const [streetText, postalCode, cityText] = separated(writtenStreet, writtenCode, writtenCity);
        const { street, houseNumber } = split(streetText, houseNumberText);
        const address: Address = {
          ...(street !== undefined && { street: readableStreet(street) }),
          ...(houseNumber !== undefined && { houseNumber }),
          ...(postalCode !== undefined && { postalCode: postalCode.toUpperCase() }),
          ...(cityText !== undefined && { city: readableCity(cityText) }),
        };
        return Object.keys(address).length > 0 ? { address } : {};
      },
      run([writtenStreet], [houseNumberText], [writtenCode], [writtenCity]) {
        const [streetText, postalCodeText, cityText] = separated(writtenStreet, writtenCode, writtenCity);
        const parts = split(streetText, houseNumberText);
        const street = parts.street === undefined ? '' : streetOf(parts.street).replace(postBox, POST_BOX);
        const houseNumber = parts.houseNumber === undefined ? '' : foldedHouseNumber(parts.houseNumber);
        const postalCode = postalCodeText === undefined ? '' : foldedPostalCode(postalCodeText);
        const cities = cityText === undefined ? NONE : citiesOf(cityText);
        const places = postalCode === '' ? cities : [postalCode, ...cities];
        const one = (text: string) => (text === '' ? NONE : [text]);
        // What is left of an address whose street is misspelt.
        const door = houseNumber === '' ? NONE : places.map((place) => `${houseNumber} ${place}`);
        return [one(street), one(houseNumber), one(postalCode), cities, door];
      },
    };
  },
};

/** 50667 Köln, D-50667 Köln, 111 22 Stockholm, 00-123 Warszawa, 1012 LG Amsterdam */
const codeAndCity = /^(?:\p{L}{1,2}\s?-\s?)?(\d{4,6}|\d{3} \d\d|\d\d-\d{3}|\d{4} ?\p{Lu}{2})\s+(\p{L}\D*)$/u;

type Place = [street: string | undefined, postalCode: string | undefined, city: string | undefined];

/** Many files have the postal code in the column of the city, or the whole address in one. */
function separated(street: string | undefined, postalCode: string | undefined, city: string | undefined): Place {
  if (city !== undefined) {
    const [, code, name] = /\d/.test(city) ? (codeAndCity.exec(city) ?? []) : [];
    return code === undefined ? [street, postalCode, city] : [street, postalCode ?? code, name];
  }
  const comma = street?.lastIndexOf(',') ?? -1;
  if (street === undefined || comma < 0 || postalCode !== undefined || flatFirst.test(street)) {
    return [street, postalCode, city];
  }
  const [, code, name] = codeAndCity.exec(street.slice(comma + 1).trim()) ?? [];
  return code === undefined ? [street, postalCode, city] : [street.slice(0, comma), code, name];
}

const further = String.raw`(?:\s?[-/+]\s?\d+\s?[a-z]?(?![\p{L}]))*`;
const letter = String.raw`/?[a-z](?![\p{L}])|\s?(?:bis|ter|quater)\b`;
// In front, a single letter belongs to the street: 222 N Lake Drive.
const houseFirst = new RegExp(
  String.raw`^(?:n[ro]\b\.?\s*)?(\d+(?:${letter})?${further})(?:\s*,\s*|\s+)(?=\D|\d+(?:st|nd|rd|th)\b)(.+)$`,
  'iu',
);
const houseLast = new RegExp(
  String.raw`^(.*?[^\d\s,])(?:\s*,\s*|\s+)(?:(?:n(?:[ro°º]\.?|[uú]m\.?|\.[ºo]?)|#)\s*)?(\d+(?:\s?${letter})?${further})$`,
  'iu',
);
/** The flat within a house: households don't need it, and half of all sources leave it out. */
const flatFirst = /^(?:(?:flat|apt|apartment|unit|suite)\b\.?\s*\w+|\d+(?:st|nd|rd|th)\s+floor)\s*[,/]\s*/i;
const flatLast = new RegExp(
  `[\\s,]+(?:${[
    String.raw`(?:(?:flat|apt|apartment|unit|suite|ste|floor|lok|whg|wohnung|lgh|piso|planta|app|appt|rm|room|interno|int|bte)\b\.?|m\.|#)\s*[\w-]+.*`,
    String.raw`\d+(?:st|nd|rd|th|[.e])?\s*(?:fl|floor|og|etage|étage|stock|piano)\b.*`,
    String.raw`\d+\s?[ºª°].*`,
    String.raw`(?<=\d )[a-z]\s?\d+`, // Mannerheimintie 3 A 5
  ].join('|')})$`,
  'i',
);

interface StreetParts {
  street?: string;
  houseNumber?: string;
}

/** Many sources have the house number in the street field, before or behind the street. */
function splitStreet(written: string | undefined, houseNumber: string | undefined): StreetParts {
  if (written === undefined) return { houseNumber };
  const streetText = written.replace(/^c\/\s*/i, 'Calle ').replace(/(?<![\s,])[\s,]+$/, '');
  if (streetText.length > MAX_LETTERS || !/\d/.test(streetText)) return { street: streetText, houseNumber };
  const street = streetText.replace(flatFirst, '').replace(flatLast, '') || streetText;
  const last = houseLast.exec(street);
  const first = houseFirst.exec(street);
  if (houseNumber !== undefined) {
    if (last?.[2] === houseNumber) return { street: last[1]!, houseNumber };
    if (first?.[1] === houseNumber) return { street: first[2]!, houseNumber };
    return { street, houseNumber };
  }
  if (first) return { street: first[2]!, houseNumber: first[1]! };
  return last ? { street: last[1]!, houseNumber: last[2]! } : { street };
}

/** P.O. Box, Postfach, Apartado de Correos */
const postBox =
  /^(?:g?p?o?box|pob|postbox|postfach|postbus|postboks|boitepostale|bp|casellapostale|(?:apartado|apdo)(?:de)?(?:correos|postal)?|caixapostal)(?=\d*$)/;

/** The house has none: sin número, senza numero civico, bez broja. */
const noNumber = /^(?:s\W?n\W?c?|b\W?b)\W?$/i;

/** 12-14 and 12/3 are found by the house they begin with. */
function foldedHouseNumber(text: string): string {
  if (noNumber.test(text)) return '';
  const [, digits, letter = ''] = /(\d+)[\s/]*(bis|ter|quater|[a-z](?![a-z]))?/.exec(text.toLowerCase()) ?? [];
  return digits === undefined ? plainText(text).replaceAll(' ', '') : digits.replace(/^0+(?=\d)/, '') + letter;
}

/** Spreadsheets drop leading zeros; US codes come with and without their last four digits. */
function foldedPostalCode(text: string): string {
  return text
    .toLowerCase()
    .replace(/^[a-z]{1,2}\s*-\s*(?=\d)/, '')
    .replace(/^(\d{5})-\d{4}$/, '$1')
    .replace(/[^\p{L}\p{N}]+/gu, '')
    .replace(/^0+(?=.)/, '');
}

/** Frankfurt am Main is also written Frankfurt, and Frankfurt a. M.; Munich is München, Praha 4 Praha, and La Grange LaGrange. */
function foldedCities(text: string, ownNames: ReadonlyMap<string, string>): Texts {
  const city = foldedCity(text);
  if (city === '') return NONE;
  const withoutAddition = foldedCity(text.replace(/(?:[(/,]| \d).*$/s, '')).replace(
    / (?:am|an|im|in|bei|ob|vor|upon|on|sur|[aiov]) .*$/s,
    '',
  );
  return distinct([city, withoutAddition || city].map((name) => (ownNames.get(name) ?? name).replaceAll(' ', '')));
}

const foldedCity = (text: string) => fold(text).replace(/^(?:saint|sankt) /, 'st ');

/** Kinds of streets that stand in front of the name, and the words between. */
const beforeNames = new Set(
  'rue boulevard blvd bld boul bd avenue ave av place pl quai cours chemin chem route rte faubourg calle avenida avda avd plaza via viale piazza rua praça de del du des la do da'
    .split(' ')
    .map(fold),
);

function streetWords(lists: ReferenceLists) {
  const fullWords = new Map<string, string>();
  const foldedWords = new Map<string, string>();
  for (const [word, [full]] of lists.pairs('street-words')) {
    if (full !== undefined) fullWords.set(plainText(word), full);
    foldedWords.set(fold(word), full === undefined ? '' : fold(full));
  }
  /** Where a name begins, st is a saint and dr a doctor: St Johns Road, Rue St-Denis, Calle Dr. Fleming. */
  const isTitle = (word: string, before: string | undefined, after: string | undefined) =>
    /^(?:st|dr)$/.test(word) && (!before || (Boolean(after) && beforeNames.has(before)));
  const writtenWord = (word: string, at: number, street: string) => {
    const plain = plainText(word);
    const full = fullWords.get(plain);
    // Shorter ones only serve comparing.
    if (full === undefined || full.length <= word.length) return word;
    const end = at + word.length;
    // Whole remarks may stand in the column of the streets.
    const [before, after] = [street.slice(Math.max(0, at - MAX_LETTERS), at), street.slice(end, end + MAX_LETTERS)];
    if (isTitle(plain, fold(before).split(' ').at(-1), fold(after))) return word;
    return /^\p{Lu}/u.test(word) ? full.replace(/^\p{L}/u, (letter) => letter.toUpperCase()) : full;
  };
  const germanStreet = /(?<=\p{L}{2})str(?:\.|$|(?=\s))/giu;
  /** Kirchg. is Kirchgasse and Marktpl. Marktplatz, but neither Weg., Ring. nor Bldg. is short for a lane. */
  const inFull = (street: string) =>
    street.includes('.')
      ? street
          .replace(/(?<!we|rin|stei|ber|bur)g\.(?!\p{L})(?<=[aeiouäöü]\p{L}*\.)/giu, 'gasse')
          .replace(/(?<=\p{L}{3})pl\.(?!\p{L})/giu, 'platz')
          // V.le Monza, P.zza Duomo
          .replace(/(?<!\p{L})\p{L}\.\p{L}+/gu, (word) => {
            const joined = word.replace('.', '');
            return foldedWords.has(fold(joined)) ? joined : word;
          })
      : street;
  return {
    writtenOut: (street: string) =>
      inFull(street)
        .replace(germanStreet, 'straße')
        .replace(/(?<!\d)[\p{L}\p{M}]+\.?(?![\p{L}\p{M}'’])/gu, writtenWord),
    folded(street: string) {
      const words = fold(inFull(street)).split(' ');
      const full = words
        .map((word, at) =>
          isTitle(word, words[at - 1], words[at + 1])
            ? word
            : (foldedWords.get(word) ?? word.replace(/(?<=..)str$/, 'strasse')),
        )
        .join('');
      return full === '' ? words.join('') : full;
    },
  };
}

const smallWords = new Set(
  'am an auf bei d da das de del dela della den der des di die do dos du el en et im in la las le les los ob of on sur the und upon van von y zu zum zur'.split(
    ' ',
  ),
);

/** A word in mixed letters was typed with care and stays. */
function capitalized(text: string): string {
  return text.replace(/[\p{L}\p{M}\p{N}]+/gu, (word, at: number) => {
    const lower = word.toLowerCase();
    if (word !== lower && word !== word.toUpperCase()) return word;
    return at > 0 && smallWords.has(lower) ? lower : lower.replace(/^\p{L}/u, (letter) => letter.toUpperCase());
  });
}
