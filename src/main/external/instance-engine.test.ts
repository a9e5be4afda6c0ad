/*
 * Runs the instance engine against local deployments that answer every request with prepared JSON,
 * so the tests see what the engine makes of an answer. The schema derived in each test decides
 * what the engine may ask for, such as pages or a named rule set. One deployment serves the first
 * and the last test and tells a search from an entity lookup by the text of the query. The second
 * test starts its own, with a far larger answer.
 */
import { afterAll, expect, it } from 'vitest';
import { startDeployment } from '../../../test/deployments/deployment.ts';
import { derive } from '../../shared/external-schema/test-instance.ts';
import { createInstanceEngine } from './instance-engine.ts';

const search = { entities: [{ id: 'e1', records: null }, null] };
/**
 * The outer key is the query's field, the inner one the entity in its answer: the engine takes the
 * first field, whatever its name.
 */
const entity = { entity: { id: 'e1', records: [null, { id: 'r1' }], edges: null } };
const answer = async (body: string) => {
  const data = JSON.parse(body).query.includes('search(') ? { search } : { entity };
  return { status: 200, body: JSON.stringify({ data }) };
};
const deployment = await startDeployment(answer, { isOpen: true });
afterAll(deployment.close);

it('takes a list that is null for an empty one', async () => {
  const schema = derive(`
    type Query { record: Record entity: Entity }
    type Entity { id: ID! records: [Record] edges: [String!] }
    type Record { id: ID! name: String }
  `);
  const engine = createInstanceEngine({ apiUrl: deployment.apiUrl, token: async () => undefined }, schema);
  // The null entity is dropped, and the records that are null become an empty list.
  expect((await engine.search({}, { page: 1, pageSize: 20 })).entities).toEqual([{ id: 'e1', records: [] }]);
  expect(await engine.entity('e1')).toEqual({ id: 'e1', records: [{ id: 'r1' }], edges: [] });
});

it('reads an entity of many records, and a total that comes as a text', async () => {
  const schema = derive(`
    type Query { record: Record entity: Entity }
    input SearchInput { page: Int pageSize: Int }
    type SearchOutput { totalCount: Long entities: [Entity!]! }
    scalar Long
    type Entity { id: ID! records: [Record] edges: [String!] search(input: SearchInput): SearchOutput }
    type Record { id: ID! name: String }
  `);
  const name = 'x'.repeat(20_000_000);
  // Both calls get this same body. The entity must stand first, because the engine reads an entity
  // from the first field of the answer, but a search by its name.
  const data = {
    entity: { entity: { id: 'e1', records: [{ id: 'r1', name }] } },
    search: { totalCount: '25', entities: [] },
  };
  const large = await startDeployment(async () => ({ status: 200, body: JSON.stringify({ data }) }), { isOpen: true });
  const engine = createInstanceEngine({ apiUrl: large.apiUrl, token: async () => undefined }, schema);
  const entity = await engine.entity('e1');
  const { totalCount } = await engine.search({}, { page: 1, pageSize: 20 });
  large.close();
  // Compared outside of the matcher, so that a failure doesn't print 20 million characters.
  expect(entity?.records[0]?.name === name).toBe(true);
  // Without paging the total would be the number of entities listed, here 0.
  expect(totalCount).toBe(25);
});

it('searches by a rule set only where the instance has it, and says so to whoever insists on it', async () => {
  const schemaWith = (member: string) =>
    derive(`
      type Query { record: Record }
      input SearchParams { name: String }
      input SearchInput { parameters: SearchParams! ${member} }
      type SearchOutput { entities: [Entity!]! }
      type Entity { id: ID! records: [Record] duplicates: String }
      type Record { id: ID! search(input: SearchInput): SearchOutput }
    `);
  const target = { apiUrl: deployment.apiUrl, token: async () => undefined };
  const rules = { rules: [], searchRuleSetNames: ['related'], duplicateLinkRules: { '': ['R1', 'R2'] } };
  const strictly = { page: 1, pageSize: 20, searchRules: 'close', strictRules: true };
  const named = createInstanceEngine(target, schemaWith('searchRules: String'), rules);
  // Both refusals below must come before a request is sent, so this count may not grow until they
  // are through.
  const asked = deployment.authorizations.graphql.length;
  await expect(named.search({}, strictly)).rejects.toMatchObject({
    reason: 'unknown',
    ruleSet: 'close',
    message: 'This profile\'s rule config defines no "close" search rule set.',
  });
  // These rules don't know "close" either, but a schema that takes no rule set at all is the
  // reason given first.
  await expect(createInstanceEngine(target, schemaWith(''), rules).search({}, strictly)).rejects.toMatchObject({
    reason: 'unsupported',
    message: 'This profile does not accept a named search rule set, so "close" cannot be used.',
  });
  expect(deployment.authorizations.graphql).toHaveLength(asked);
  // Without insisting, the search goes out with no rule set, and of the two entities answered the
  // null one is left out.
  expect((await named.search({}, { ...strictly, strictRules: false })).entities).toHaveLength(1);
});
