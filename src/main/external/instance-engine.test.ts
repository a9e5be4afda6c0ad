import { afterAll, expect, it } from 'vitest';
import { startDeployment } from '../../../test/deployments/deployment.ts';
import { derive } from '../../shared/external-schema/test-instance.ts';
import { createInstanceEngine } from './instance-engine.ts';

const search = { entities: [{ id: 'e1', records: null }, null] };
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
  expect((await engine.search({}, { page: 1, pageSize: 20 })).entities).toEqual([{ id: 'e1', records: [] }]);
  expect(await engine.entity('e1')).toEqual({ id: 'e1', records: [{ id: 'r1' }], edges: [] });
});
