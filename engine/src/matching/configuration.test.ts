import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it } from 'vitest';
import { TestEngine } from '../resolution/test-engine.ts';
import { readRuleBook } from './read-rule-book.ts';
import type { RuleBook } from './rule-book.ts';
import { alone, configFile, listFolder, person } from './test-records.ts';

const folder = mkdtempSync(join(tmpdir(), 'rules-'));
afterAll(() => rmSync(folder, { recursive: true }));

const shipped = readFileSync(configFile('person'), 'utf8');

/** The shipped rules with one text replaced. */
function readChanged(from: string | RegExp, to: string) {
  const file = join(folder, 'person.json');
  const changed = shipped.replace(from, to);
  expect(changed).not.toBe(shipped);
  writeFileSync(file, changed);
  return readRuleBook(file, listFolder);
}

it.each<[string, string | RegExp, string, string]>([
  ['an unknown matcher', '["m.firstName"]', '["m.x"]', 'rules[0].matcherIDs[0]: unknown matcher "m.x"'],
  [
    'an unknown resolver',
    '"resolverID": "firstName"',
    '"resolverID": "x"',
    'matchers[0].attributes.resolverID: unknown resolver "x"',
  ],
  [
    'an unknown rule in a set',
    /"ruleIDs": \[\s*"FIRST_NAME"/,
    '"ruleIDs": ["X"',
    'ruleSets[0].ruleIDs[0]: unknown rule "X"',
  ],
  ['an unknown rule set', '"default": "search"', '"default": "x"', 'searchRuleSetIDs.default: unknown rule set "x"'],
  ['an unknown matcher type', '"type": "firstName"', '"type": "forename"', 'matchers[0].type: unknown type "forename"'],
  [
    'an unknown level',
    '"levels": ["same"]',
    '"levels": ["equal"]',
    'rules[0].levels[0]: "m.firstName" has no level "equal"',
  ],
  ['a weight too few', /,\s*"unlike": \[[^\]]*\]/, '', 'matchers[0].attributes.weights: "unlike" is missing'],
  ['a misspelt field', '"path": "email"', '"path": "mail"', 'transformers[3].attributes.path: Invalid option'],
  ['a misspelt member', '"usualShare"', '"usualshare"', 'resolvers[1]: Unrecognized key: "usualshare"'],
  [
    'no resolver for what is compared',
    '"id": "strangeBirthday"',
    '"id": "oddBirthday"',
    'resolvers: "strangeBirthday" is missing',
  ],
  ['an unknown transformer type', '"normalizedate"', '"normalisedate"', 'unknown type "normalisedate"'],
  [
    'an unknown input',
    '"firstName": {',
    '"forename": {',
    '.inputPins.forename: "normalizename" has no input "forename"',
  ],
  [
    'an unknown output',
    '"sourcePin": "own"',
    '"sourcePin": "owned"',
    'resolvers[0].inputPin.sourcePin: "name" has no output "owned"',
  ],
  [
    'an unknown source',
    '"sourceID": "f.dateOfBirth"',
    '"sourceID": "f.x"',
    '.inputPin.sourceID: unknown transformer "f.x"',
  ],
  ['a node that feeds itself', '"sourceID": "f.dateOfBirth"', '"sourceID": "birth"', '"birth" is its own input'],
  [
    'an id that is there twice',
    '"id": "f.lastName"',
    '"id": "f.firstName"',
    'transformers[1].id: "f.firstName" is there twice',
  ],
  ['a strategy that does not exist', '"merge"', '"join"', 'review.joinStrategy: '],
  ['text that is no JSON', '{', '', 'no valid JSON'],
])('says where the configuration has %s', async (_what, from, to, message) => {
  await expect(readChanged(from, to)).rejects.toThrow(message);
  await expect(readChanged(from, to)).rejects.toThrow(/^person\.json: /);
});

it('reads a copy of an earlier configuration, which has levels that no comparison tells any more', async () => {
  const withLevel = readChanged(/("weights": \{)([\s\S]*?"levels": \["same")/, '$1 "equal": [1, 0, 0],$2, "equal"');
  expect((await withLevel).useCase).toBe('person');
});

it('names a file that it cannot read', async () => {
  await expect(readRuleBook(join(folder, 'company.json'), listFolder)).rejects.toThrow(/^company\.json: can't be read/);
  await expect(readRuleBook(configFile('person'), folder)).rejects.toThrow(/^[a-z-]+\.txt: can't be read/);
});

async function areLinked(rules: RuleBook, ...records: [string, string]): Promise<boolean> {
  const index = rules.createIndex(alone);
  for (const [handle, record] of records.entries()) index.add(handle, rules.values(person(record)));
  return index.partnersOf(1).get(0)?.isEnough === true;
}

/** Whether two records that say the same are linked when only these rules do it. */
async function areLinkedBy(text: string, ...ruleIDs: string[]): Promise<boolean> {
  const rules = await readChanged(/("id": "link",\s*"ruleIDs": )\[[^\]]*/, `$1${JSON.stringify(ruleIDs).slice(0, -1)}`);
  return areLinked(rules, text, text);
}

it('links by the rules of the set only: one that is switched off joins nothing', async () => {
  const [withEmail, bare] = ['Anna | Berger | 1980-03-14 | anna@example.com', 'Anna | Berger | 1980-03-14'];
  expect(await areLinkedBy(withEmail, 'FIRST_NAME', 'LAST_NAME', 'EMAIL')).toBe(true);
  expect(await areLinkedBy(withEmail, 'FIRST_NAME', 'LAST_NAME')).toBe(false);
  expect(await areLinkedBy(withEmail)).toBe(false);
  expect(await areLinkedBy(bare, 'FIRST_NAME', 'LAST_NAME', 'BIRTH')).toBe(true);
  expect(await areLinkedBy(bare, 'FIRST_NAME', 'LAST_NAME')).toBe(false);
});

it('leaves equal lines of a mailing list together, also when the rule that links them is switched off', async () => {
  const withoutEmail = await readChanged(/("id": "link"[^\]]*)"EMAIL",/, '$1');
  const test = await TestEngine.start(withoutEmail);
  const line = { source: 'list', email: 'anna@example.com', address: {} };
  await test.send({ ...line, id: 'a' }, { ...line, id: 'b' }, { id: 'c', source: 'list', address: { country: 'DE' } });
  await test.send({ id: 'd', source: 'list', address: { country: 'DE' } });
  expect(test.groups('a', 'c', 'd')).toEqual([['a', 'b'], ['c'], ['d']]);
  expect(test.entityOf('a').edges).toEqual(['a:b:EMAIL']);
  await test.remove();
});

it.each([
  [
    'a house in which another one may have the second name',
    'ADDRESS',
    'Anna Christa | Zander | 1978-05-09 || 0160 17545451 | Lindenallee 42, 80331 München',
    'Christa | Zander ||| 0160 17545451 | Lindenallee 42, 80331 München',
  ],
  [
    'other numbers, which the shared address would excuse',
    'EMAIL',
    'Anna | Berger | 1980-03-14 | anna@example.com | 030 1234567',
    'Anna | Berger | 1980-04-02 | anna@example.com | 040 7654321',
  ],
])('still takes against a link, without a rule, %s', async (_what, ruleID, ...records) => {
  const withoutRule = await readChanged(new RegExp(`("id": "link"[^\\]]*)"${ruleID}",`), '$1');
  expect(await areLinked(withoutRule, ...records)).toBe(false);
});

it('searches by the rules of the set only', async () => {
  const foundBy = async (...ruleIDs: string[]) => {
    const changed = `$1${JSON.stringify(ruleIDs).slice(0, -1)}`;
    const rules = await readChanged(/("id": "search",\s*"ruleIDs": )\[[^\]]*/, changed);
    const index = rules.createIndex(alone);
    for (const [handle, name] of ['Berger', 'Bergers'].entries())
      index.add(handle, rules.values(person(`Anna | ${name} | 1980-03-14`)));
    return [...index.search(person('Anna | Berger'), 'default')!.hits];
  };
  expect(await foundBy('WORDS', 'WORDS_LIKE', 'BIRTH')).toEqual([0, 1]);
  expect(await foundBy('WORDS', 'BIRTH')).toEqual([0]);
  expect(await foundBy()).toEqual([]);
});
