import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it } from 'vitest';
import { readRuleBook } from './read-rule-book.ts';
import { configFile, listFolder } from './test-records.ts';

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
  [
    'an unknown matcher',
    '"m.fullName", "m.further", "m.birth"',
    '"m.x"',
    'rules[0].matcherIDs[0]: unknown matcher "m.x"',
  ],
  [
    'an unknown resolver',
    '"resolverID": "r.fullName"',
    '"resolverID": "r.x"',
    'matchers[0].attributes.resolverID: unknown resolver "r.x"',
  ],
  [
    'an unknown rule in a set',
    /"ruleIDs": \[\s*"NAME_BIRTH"/,
    '"ruleIDs": ["X"',
    'ruleSets[0].ruleIDs[0]: unknown rule "X"',
  ],
  ['an unknown rule set', '"default": "search"', '"default": "x"', 'searchRuleSetIDs.default: unknown rule set "x"'],
  ['an unknown matcher type', '"type": "equal"', '"type": "equals"', 'matchers[0].type: '],
  ['an unknown transformer type', '"normalizedate"', '"normalisedate"', 'unknown type "normalisedate"'],
  [
    'an unknown input',
    '"firstName": {',
    '"forename": {',
    '.inputPins.forename: "normalizename" has no input "forename"',
  ],
  [
    'an unknown output',
    '"sourcePin": "full"',
    '"sourcePin": "fool"',
    'resolvers[0].inputPin.sourcePin: "name" has no output "fool"',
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
  ['an unknown list', '"given-names"', '"names"', 'unlessBothIn: unknown list "names"'],
  ['a strategy that does not exist', '"merge"', '"join"', 'review.joinStrategy: '],
  [
    'a rule that cannot link',
    /("id": "link",\s*"ruleIDs": \[)/,
    '$1 "SIMILAR_NAME",',
    'ruleSets[0].ruleIDs[0]: "SIMILAR_NAME" can\'t link',
  ],
  ['text that is no JSON', '{', '', 'no valid JSON'],
])('says where the configuration has %s', async (_what, from, to, message) => {
  await expect(readChanged(from, to)).rejects.toThrow(message);
  await expect(readChanged(from, to)).rejects.toThrow(/^person\.json: /);
});

it('names a file that it cannot read', async () => {
  await expect(readRuleBook(join(folder, 'company.json'), listFolder)).rejects.toThrow(/^company\.json: can't be read/);
  await expect(readRuleBook(configFile('person'), folder)).rejects.toThrow(/^[a-z-]+\.txt: can't be read/);
});

it('takes rules that are in no set, and sets without rules', async () => {
  const rules = await readChanged(/("id": "link",\s*"ruleIDs": \[)[^\]]*/, '$1');
  expect(rules.linkRuleIDs).toEqual([]);
  const index = rules.createIndex(() => 0);
  const record = { id: 'a', source: 'test', firstName: 'Anna', lastName: 'Berger', email: 'anna@example.com' };
  index.add(0, rules.values(record));
  index.add(1, rules.values(record));
  expect(index.partnersOf(1).size).toBe(0);
});
