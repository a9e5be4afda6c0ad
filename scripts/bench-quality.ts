// Shows how well the engine links records whose parties are known, beside what it has to reach.
// `npm run bench:quality` measures all data sets, `npm run bench:quality fair` those with "fair" in their name,
// `npm run bench:quality people 20000` those of people with 20,000 records, `npm run bench:quality people x4` the mean of
// four worlds of each kind: in a single one, a family more or less makes a difference.
import { measureQuality, type Quality } from '../engine/bench/quality.ts';
import type { World, WorldOptions } from '../engine/bench/world.ts';
import { createCompaniesAbroad, createPeopleAbroad, createPeopleOfFewNames } from '../engine/bench/world-abroad.ts';
import { createCompanies } from '../engine/bench/world-companies.ts';
import { createOrders } from '../engine/bench/world-orders.ts';
import { createPeople } from '../engine/bench/world-people.ts';
import { createRegister } from '../engine/bench/world-register.ts';
import { createSites } from '../engine/bench/world-sites.ts';
import { createChronicle, createGuides, createShoppers } from '../engine/bench/world-sparse.ts';
import { createTown } from '../engine/bench/world-town.ts';
import { createUntidyPeople } from '../engine/bench/world-untidy-people.ts';
import { buildEngine } from '../engine/build.ts';
import type { UseCase } from '../engine/src/record.ts';

/**
 * One row or more of the table: a way to create a world, and the least precision and recall
 * expected of it. Falling short only marks the figure in the output; it doesn't end the run.
 */
interface DataSet {
  name: string;
  useCase: UseCase;
  create(options: WorldOptions): World;
  isFair: boolean;
  precision: number;
  recall: number;
  /** Absent: few and many. */
  sizes?: number[];
}

/**
 * Without "as const" the use case would widen to a plain string when it is spread into a data set,
 * and no longer fit its type.
 */
const people = { useCase: 'person', isFair: false } as const;
const companies = { useCase: 'company', isFair: false } as const;
const fairPeople = { ...people, isFair: true };
const fairCompanies = { ...companies, isFair: true };
/**
 * Replaces the default of 10,000 and 100,000 records. Sizes given on the command line still win
 * over it.
 */
const few = { sizes: [10_000] };
/**
 * Rows are printed in this order. The words of the command line are looked for in the names, so
 * renaming a set changes which calls select it.
 */
const dataSets: DataSet[] = [
  { name: 'people hard', create: createPeople, ...people, precision: 0.993, recall: 0.99 },
  { name: 'people fair', create: createPeople, ...fairPeople, precision: 0.998, recall: 0.988 },
  { name: 'companies hard', create: createCompanies, ...companies, precision: 0.989, recall: 0.992 },
  { name: 'companies fair', create: createCompanies, ...fairCompanies, precision: 0.998, recall: 0.992 },
  { name: 'people abroad hard', create: createPeopleAbroad, ...people, precision: 0.989, recall: 0.973 },
  { name: 'people abroad fair', create: createPeopleAbroad, ...fairPeople, precision: 0.996, recall: 0.986 },
  { name: 'people of few names', create: createPeopleOfFewNames, ...people, precision: 0.985, recall: 0.9, ...few },
  { name: 'companies abroad hard', create: createCompaniesAbroad, ...companies, precision: 0.997, recall: 0.997 },
  { name: 'companies abroad fair', create: createCompaniesAbroad, ...fairCompanies, precision: 0.998, recall: 0.998 },
  { name: 'people untidy', create: createUntidyPeople, ...people, precision: 0.995, recall: 0.976 },
  { name: 'companies sites', create: createSites, ...companies, precision: 0.999, recall: 0.993, ...few },
  { name: 'people shoppers', create: createShoppers, ...people, precision: 0.998, recall: 0.915, ...few },
  { name: 'people chronicle', create: createChronicle, ...people, precision: 0.999, recall: 0.9, ...few },
  { name: 'people of a town', create: createTown, ...people, precision: 0.997, recall: 0.968, ...few },
  { name: 'companies guides', create: createGuides, ...companies, precision: 0.995, recall: 0.958, ...few },
  { name: 'people orders', create: createOrders, ...people, precision: 0.999, recall: 0.99, ...few },
  // Among 100,000 people of so few names, nobody could tell who is who.
  { name: 'people register', create: createRegister, ...people, precision: 0.975, recall: 0.98, ...few },
];

/**
 * The words may come in any order, as their form tells them apart: "people 20000 x4" selects the
 * names with "people", one size of 20,000 and four worlds.
 */
const words = process.argv.slice(2);
/**
 * Words that aren't numbers become NaN, which is not greater than 0, and so drop out here.
 */
const wantedSizes = words.map(Number).filter((size) => size > 0);
/**
 * The first word such as "x4" counts; without one, a single world is measured.
 */
const worldCount = Number(words.find((word) => /^x\d+$/.test(word))?.slice(1) ?? 1);
const wanted = words.filter((word) => !/^x?\d+$/.test(word));

/** The first world is the usual one. */
async function meanQuality(useCase: UseCase, create: DataSet['create'], options: WorldOptions): Promise<Quality> {
  // Worlds are measured one after the other. With x4 the first keeps the options as they are and
  // the others get the seeds 101, 102 and 103, so that a repeated call asks for the same worlds.
  const all: Quality[] = [];
  while (all.length < worldCount)
    all.push(
      await measureQuality(useCase, create(all.length === 0 ? options : { ...options, seed: 100 + all.length })),
    );
  // Each figure is averaged by itself, so F1 is the mean of the worlds' F1 and not computed from
  // the mean precision and recall. A figure that is NaN in one world is NaN in the mean.
  const mean = (figure: keyof Quality) => all.reduce((sum, quality) => sum + quality[figure], 0) / all.length;
  return Object.fromEntries(
    Object.keys(all[0]!).map((figure) => [figure, mean(figure as keyof Quality)]),
  ) as unknown as Quality;
}

await buildEngine();
console.log(
  'Each figure stands before the least that it has to reach: a little less than it was when last looked at.\n',
);
// Spaced by hand to fit the padding of the rows below: "records" ends at column 33, after 24 for
// the name and 9 for the number. Change both together.
console.log(
  '                          records  precision        recall           F1      twins  cases  searches   order',
);
for (const { name, create, useCase, isFair, precision, recall, sizes = [10_000, 100_000] } of dataSets) {
  // A set has to contain every word, so "people fair" leaves out "people hard". Without words, all
  // sets pass.
  if (!wanted.every((word) => name.includes(word))) continue;
  for (const records of wantedSizes.length > 0 ? wantedSizes : sizes) {
    const quality = await meanQuality(useCase, create, { records, isFair });
    // The mark compares the unrounded value: 0.98796 against 0.988 is printed as "0.9880 < 0.988".
    // A value equal to the least passes.
    const figure = (value: number, least: number) =>
      `${value.toFixed(4)} ${value < least ? '<' : ' '} ${least.toFixed(3)}  `;
    // In the order of the last four column titles. Cases come as a count and are divided by the
    // records: 50 among 10,000 show as 0.5 %.
    const shares = [quality.twinsJoined, quality.casesRaised / records, quality.searchesRight, quality.placedByOrder];
    // NaN stands for a share that has no value in this world, and is shown as a dash instead of
    // "NaN %".
    const share = (value: number) => (Number.isNaN(value) ? '–' : `${(100 * value).toFixed(1)} %`).padStart(8);
    console.log(
      `${name.padEnd(24)}${String(records).padStart(9)}  ${figure(quality.precision, precision)}${figure(quality.recall, recall)}` +
        `${quality.f1.toFixed(4)}${shares.map(share).join('')}`,
    );
  }
}
