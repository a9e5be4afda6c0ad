/*
 * Builds a repeatable test world of German companies, some of them pairs that are easily confused,
 * and the flawed records written about them. The loop in createCompanies first fills one array of
 * companies and notes the confusable pairs in twins; createWorld then gets both, with callbacks
 * that turn a company into a record. A company's party number is its index in that array, and the
 * pairs refer to it. All draws share one seeded Random, so adding, dropping or reordering a draw
 * changes the world that a seed gives.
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

const founders =
  'Berg Müller Schmidt Wagner Becker Hoffmann Schäfer Koch Bauer Richter Klein Wolf Schröder Neumann Schwarz Zimmermann Braun Krüger Hartmann Lange Krause Lehmann Köhler König Huber Kaiser Fuchs Scholz Möller Weiß Jung Hahn Vogel Keller Winkler Roth Beck Lorenz Baumann Franke Albrecht Schuster Böhm Winter Kraus Krämer Vogt Stein Jäger Sommer Groß Seidel Brandt Haas Schreiber Graf Ziegler Kuhn Pohl Engel Horn Busch Voigt Sauer Pfeiffer Nova Delta Sigma Optima Alpina Hansa Rhein Donau Elbe Isar Teutonia Saxonia Merkur Apollo Atlas Titan Phoenix Orion Polar Terra Aqua Solar Inno Vario Medi Pharma Logi Metro Trans Euro Inter Uni Multi Opti Tele Digi'.split(
    ' ',
  );
const trades =
  'Bau Elektro Holzbau Metallbau Maschinenbau Logistik Transporte Spedition Immobilien Software Consulting Druck Verlag Medien Reisen Möbel Textil Mode Schuhe Autohaus Reifen Fahrzeugtechnik Sanitär Heizung Klimatechnik Dach Fenster Türen Garten Gartenbau Landtechnik Agrar Lebensmittel Fleischwaren Backwaren Getränke Brauerei Kaffee Gastronomie Catering Hotel Pflege Medizintechnik Labor Optik Dental Apotheke Chemie Kunststoff Gummi Glas Keramik Stahl Guss Werkzeugbau Feinmechanik Messtechnik Elektronik Energie Solartechnik Umwelttechnik Recycling Entsorgung Reinigung Sicherheit Personal Marketing Werbung Film Musik Sport Spielwaren Papier Verpackung Handel Import Versicherungen Finanz Steuerberatung'.split(
    ' ',
  );
/**
 * Repeats act as weights: GmbH fills three of the nine entries.
 */
const legalForms = ['GmbH', 'GmbH', 'GmbH', 'GmbH & Co. KG', 'AG', 'KG', 'UG (haftungsbeschränkt)', 'OHG', 'e.K.'];
/**
 * Forms without an entry, such as KG, OHG and e.K., are written as they stand through the fallback
 * in draftOf.
 */
const writtenForms: Record<string, string[]> = {
  GmbH: ['GmbH', 'GmbH', 'G.m.b.H.', 'Gesellschaft mbH'],
  'GmbH & Co. KG': ['GmbH & Co. KG', 'GmbH & Co KG', 'GmbH+Co.KG'],
  AG: ['AG', 'Aktiengesellschaft'],
  'UG (haftungsbeschränkt)': ['UG (haftungsbeschränkt)', 'UG'],
};

interface Company {
  party: number;
  name: string;
  earlierName: string;
  legalForm: string;
  place: Place;
  earlierPlace: Place;
  register: string;
  /** Another company has the same name, or one that differs in little, at the same address. */
  hasDouble?: boolean;
}

/** 30,000 companies to 50,000 records: sisters at one address, numbered ones, two legal forms of a name, branches elsewhere. */
export function createCompanies(options: WorldOptions): World {
  const random = createRandom(options.seed ?? 1);
  const companies: Company[] = [];
  const twins: [number, number][] = [];
  const companyCount = Math.round(options.records * 0.6);

  const newName = () => {
    const founder = random.pick(founders);
    // Gives names such as "Berg Bau", "Berg & Koch Bau" or "Berg-Koch Bau". The trade has to stay
    // a single last word, because the sister case below cuts it off at the space.
    const second = random.chance(0.4) ? `${random.chance(0.5) ? ' & ' : '-'}${random.pick(founders)}` : '';
    return `${founder}${second} ${random.pick(trades)}`;
  };
  const found = (details: Partial<Company>): Company => {
    // The defaults are drawn even where details replaces them. party follows the spread, so
    // details cannot override it, and it is read before the push, which makes it the index of the
    // new company.
    const company: Company = {
      name: newName(),
      earlierName: newName(),
      legalForm: random.pick(legalForms),
      place: createPlace(random),
      earlierPlace: createPlace(random),
      // Numbers are given out by each court, so companies share them.
      register: `${random.pick(['HRB', 'HRB', 'HRA'])} ${1000 + random.below(90000)}`,
      ...details,
      party: companies.length,
    };
    companies.push(company);
    return company;
  };
  const foundTwin = (first: Company, details: Partial<Company>) => {
    twins.push([first.party, found(details).party]);
  };

  // Of 85 events, 70 bring one company and 15 bring two, which makes 100 companies; a band 7.5
  // wide thus stands for 15 of them. A pair drawn with one place left ends the loop one above
  // companyCount.
  while (companies.length < companyCount) {
    // Shares of the events; the special ones bring two companies each.
    const event = random.next() * 85;
    if (event < 70) found({});
    else if (event < 77.5) {
      const first = found({});
      const founder = first.name.split(' ').slice(0, -1).join(' ');
      // Without the filter the sister could get the very name of the first company.
      const trade = random.pick(
        ['Holding', 'Verwaltung', 'Immobilien', 'Service', ...trades].filter((other) => !first.name.endsWith(other)),
      );
      foundTwin(first, { name: `${founder} ${trade}`, place: first.place });
    } else if (event < 80) {
      const name = `${newName()} Beteiligung`;
      const number = 1 + random.below(20);
      const first = found({ name: `${name} ${number}` });
      // If number is 7, the names end in "Beteiligung 7" and "Beteiligung 8", with the same form
      // and place.
      foundTwin(first, { name: `${name} ${number + 1}`, legalForm: first.legalForm, place: first.place });
    } else if (event < 82.5) {
      const first = found({ legalForm: 'GmbH', hasDouble: true });
      foundTwin(first, { name: first.name, legalForm: 'GmbH & Co. KG', place: first.place, hasDouble: true });
    } else {
      const first = found({});
      // No place is passed, so the branch keeps the address drawn for it in found.
      foundTwin(first, { name: first.name, legalForm: first.legalForm });
    }
  }

  return createWorld(options, {
    parties: companies,
    twins,
    random,
    draftOf: (company) => draftOf(company, random),
    // Changes the given record and facts directly and returns nothing.
    tell(company, { record, facts }) {
      record.registrationNumber = company.register;
      facts.push('register');
    },
  });
}

function draftOf(company: Company, random: Random): Draft {
  const { chance } = random;
  const isRenamed = chance(0.03);
  let name = isRenamed ? company.earlierName : company.name;
  // Runs before the legal form is added, so the typing error can only hit the name proper.
  if (chance(0.05)) name = withTypingError(name, random);
  if (!chance(0.15)) name += ` ${random.pick(writtenForms[company.legalForm] ?? [company.legalForm])}`;
  const hasMoved = chance(0.08);
  // Capitals cover the legal form too and turn ß into SS: "Groß Bau" becomes "GROSS BAU".
  const record: Draft['record'] = {
    source: random.pick(['crm', 'erp', 'suppliers']),
    companyName: chance(0.08) ? name.toUpperCase() : name,
    address: writtenPlace(hasMoved ? company.earlierPlace : company.place, random),
  };
  // Under another name, the address alone tells nothing.
  const facts = isRenamed ? [] : [hasMoved ? 'earlier place' : 'place'];
  if (!chance(0.45)) {
    // "HRB 12345" may turn into "HRB12345". The number counts as a fact even for a renamed
    // company, whose list is empty up to here.
    record.registrationNumber = chance(0.3) ? company.register.replace(' ', '') : company.register;
    facts.push('register');
  }
  return { party: company.party, record, facts };
}
