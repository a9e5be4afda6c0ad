import { afterAll, expect, it } from 'vitest';
import { CLIENT, startDeployment } from '../../../test/deployments/deployment.ts';
import { clientTokens } from './client-credentials.ts';
import { submitRecords } from './submit-records.ts';

let answer: (id: string) => object | null;
const deployment = await startDeployment(
  async (body) => {
    const [{ id }] = JSON.parse(body).variables.input.records;
    return { status: 200, body: JSON.stringify({ data: { submit: answer(id) } }) };
  },
  { tokenSeconds: 60 },
);
afterAll(deployment.close);
async function submitSome(records = Array.from({ length: 100 }, (_, at): object => ({ id: `r${at}` }))) {
  const token = clientTokens({ ...deployment, clientId: CLIENT.clientId, secret: async () => CLIENT.clientSecret });
  const schema = {
    input: { id: 'custom' as const, label: 'Custom', fields: [], summaryFields: [] },
    ingest: { sourceField: null, renames: {}, required: [] },
  };
  const request = { records: records as Record<string, unknown>[], source: 'people', importId: 'i' };
  return submitRecords({ apiUrl: deployment.apiUrl, token }, schema, request, () => {});
}

it('counts the records that it sent, whatever an instance counts', async () => {
  answer = (id) => (id === 'r7' ? null : { recordsAdded: id === 'r8' ? 0 : 5000 });
  expect(await submitSome()).toEqual({
    total: 100,
    added: 99,
    failed: 1,
    firstError: expect.stringContaining('did not say'),
  });
  // Not one for each record, however short their life is.
  expect(deployment.authorizations.token).toHaveLength(1);
});

it('counts the times of recording that nobody can read', async () => {
  answer = () => ({ recordsAdded: 1 });
  const times = ['2019-06-24 9:15', '24.6.19', '', 'yesterday'];
  expect(await submitSome(times.map((recordedAt) => ({ recordedAt })))).toEqual({
    total: 4,
    added: 4,
    failed: 0,
    unreadTimes: { count: 2, example: expect.stringMatching(/24.6.19|yesterday/) },
  });
});

it('goes on when its token ends while the token endpoint is away for a moment', async () => {
  answer = (id) => {
    if (id === 'r50') {
      deployment.revokeTokens();
      deployment.faults.token = { status: 503, body: '' };
      setTimeout(() => {
        deployment.faults.token = undefined;
      }, 100);
    }
    return { recordsAdded: 1 };
  };
  expect(await submitSome()).toEqual({ total: 100, added: 100, failed: 0 });
  expect(new Set(deployment.authorizations.graphql).size).toBeGreaterThan(1);
});
