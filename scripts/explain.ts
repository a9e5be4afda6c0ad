// Shows what speaks for and against two records being of one party, among 10,000 others. Parts that are missing stay empty:
// npm run explain person "Anna | Berger | 1980-03-14 | anna@example.com | 030 123456 | Ring 9, 10115 Berlin" "A. | Berger"
// npm run explain company "Berg Bau GmbH | HRB 1234 | Ring 9, 10115 Berlin | DE" "Berg Bau || Ring 9, Berlin"
import { readFile } from 'node:fs/promises';
import { createCompanies } from '../engine/bench/world-companies.ts';
import { createPeople } from '../engine/bench/world-people.ts';
import { parseConfiguration } from '../engine/src/matching/configuration.ts';
import { strangersAmong } from '../engine/src/matching/evidence.ts';
import { alone, company, configFile, person, shippedRules } from '../engine/src/matching/test-records.ts';

const [useCase, one, other] = process.argv.slice(2);
if ((useCase !== 'person' && useCase !== 'company') || one === undefined || other === undefined) {
  console.error('npm run explain person|company "record" "record"');
  process.exit(1);
}
/**
 * The reader that turns an argument into a record and the generator of the crowd have to come from
 * the same use case, so they are chosen as a pair.
 */
const [read, createOthers] = useCase === 'person' ? [person, createPeople] : [company, createCompanies];
const rules = await shippedRules(useCase);
const index = rules.createIndex(alone);
/**
 * The position in this list becomes the handle in the index. The two records in question must stay
 * first, because they are asked for as 0 and 1 below; the crowd begins at 2.
 */
const records = [read(one), read(other), ...createOthers({ records: 10_000, isFair: false }).records];
for (const [handle, record] of records.entries()) index.add(handle, rules.values(record));

const { findings, points, isEnough, isDoubtful } = index.evidenceBetween(0, 1);
// Without findings there is no table to print, so the script gives the reason and ends here with
// status 0.
if (findings.length === 0) {
  const reason =
    useCase === 'person'
      ? 'their names tell that they are two.'
      : 'they share neither a registration number nor a place. Only equal names count without, and only where one of them has nothing else.';
  console.log(`Not linked: ${reason}`);
  process.exit();
}
const file = configFile(useCase);
const { weighing } = parseConfiguration(await readFile(file, 'utf8'), file);
/**
 * Prints one line of the table. Weights and rarities belong together by position, and a rarity of
 * zero or none is left out: weight 3 with rarity -1.5 reads `3 - 1.5`.
 */
const row = (name: string, weights: readonly number[], rarities: readonly number[], ruleID = '') => {
  const cells = weights.map((weight, at) => {
    const rarity = rarities[at] ?? 0;
    return `${weight}${rarity === 0 ? '' : ` ${rarity < 0 ? '-' : '+'} ${Math.abs(rarity).toFixed(1)}`}`.padEnd(12);
  });
  console.log(`${name.padEnd(26)}${cells.join('')}${ruleID}`);
};
console.log(`${''.padEnd(26)}stranger    close       namesake    rule`);
// The starting weights are corrected in the stranger column alone, by a figure that depends on how
// many records there are, the two included.
row('before comparing', weighing.start, [strangersAmong(records.length)]);
for (const { level, rarity, rarityNearby } of findings)
  row(`${level.field} ${level.name}`, level.weights, [rarity, rarityNearby ?? 0], level.ruleID);
/**
 * Reviewers come in only below the threshold, with a sum above zero, and when at least one of the
 * two records is bare.
 */
const isAsked = !isEnough && points > 0 && [0, 1].some((handle) => index.isBare(handle));
const notLinked = isAsked ? 'not linked, but reviewers are asked where few have the name' : 'not linked';
const verdict = isEnough ? (isDoubtful ? 'linked, but doubtful' : 'linked') : notLinked;
console.log(`\nThe lowest sum is ${points.toFixed(1)}: ${verdict}`);
// This compares the arguments as typed, so a different blank is enough to keep the line from
// appearing.
if (one === other && !isEnough) console.log('Two who are written the same are one entity all the same.');
