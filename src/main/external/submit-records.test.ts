/*
 * Runs submitRecords against a local deployment that answers over HTTP, to pin down how an import
 * counts, waits, repeats and ends. Each test sets the shared answer and refuse functions or the
 * faults of the deployment, then sends 100 small records unless it brings its own. As this state
 * outlives a test, whoever changes refuse or a fault has to put it back.
 */
import { afterAll, expect, it } from 'vitest';
import { type Answer, CLIENT, startDeployment } from '../../../test/deployments/deployment.ts';
import type { ExternalImportProgress } from '../../shared/ipc-contracts/external.ts';
import { clientTokens } from './client-credentials.ts';
import { submitRecords } from './submit-records.ts';

/**
 * Gives what submit returns for a record; null stands for an instance that doesn't say whether it
 * took it.
 */
let answer: (id: string) => object | null;
/**
 * Asked before answer: a value replaces the whole HTTP answer, and undefined lets the record
 * through.
 */
let refuse: (id: string) => Answer | undefined = () => undefined;
const deployment = await startDeployment(
  async (body) => {
    // Taking the first record is enough, because submitRecords sends each one in a request of its
    // own.
    const [{ id }] = JSON.parse(body).variables.input.records;
    return refuse(id) ?? { status: 200, body: JSON.stringify({ data: { submit: answer(id) } }) };
  },
  { tokenSeconds: 60 },
);
afterAll(deployment.close);
async function submitSome(
  records = Array.from({ length: 100 }, (_, at): object => ({ id: `r${at}` })),
  options?: { patienceMs: number },
  onProgress: (progress: ExternalImportProgress) => void = () => {},
) {
  const token = clientTokens({ ...deployment, clientId: CLIENT.clientId, secret: async () => CLIENT.clientSecret });
  const schema = {
    input: { id: 'custom' as const, label: 'Custom', fields: [], summaryFields: [] },
    ingest: { sourceField: null, renames: {}, required: [] },
  };
  const request = { records: records as Record<string, unknown>[], source: 'people', importId: 'i' };
  return submitRecords({ apiUrl: deployment.apiUrl, token }, schema, request, onProgress, options);
}

it('counts the records that it sent, whatever an instance counts', async () => {
  answer = (id) => (id === 'r7' ? null : { recordsAdded: id === 'r8' ? 0 : 5000 });
  // Only r7 fails. r8 counts as added although the instance reports 0, and the 5000 of the others
  // count as one each, which makes 99.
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
  // A time that can't be read doesn't fail its record: all four are added and two are reported.
  // Records are sent side by side, so either of the two may be the example.
  expect(await submitSome(times.map((recordedAt) => ({ recordedAt })))).toEqual({
    total: 4,
    added: 4,
    failed: 0,
    unreadTimes: { count: 2, example: expect.stringMatching(/24.6.19|yesterday/) },
  });
});

it.each([503, 429])('goes on when its token ends while the token endpoint answers %i for a moment', async (status) => {
  answer = (id) => {
    // From r50 on the old token is refused, and for 100 ms no new one can be had either. The
    // import has to outlast both.
    if (id === 'r50') {
      deployment.revokeTokens();
      deployment.faults.token = { status, body: '' };
      setTimeout(() => {
        deployment.faults.token = undefined;
      }, 100);
    }
    return { recordsAdded: 1 };
  };
  expect(await submitSome()).toEqual({ total: 100, added: 100, failed: 0 });
  // More than one distinct authorization shows that the import went on with a renewed token.
  expect(new Set(deployment.authorizations.graphql).size).toBeGreaterThan(1);
});

it('waits as a throttling instance asks, and loses no record; one that is refused costs no other', async () => {
  answer = () => ({ recordsAdded: 1 });
  const sent: number[] = [];
  let throttled = 0;
  refuse = (id) => {
    // The 429 in this message is bait: the status is 403, so the record has to fail at once and
    // not be taken for throttled.
    if (id === 'r9') return { status: 403, body: '{"errors":[{"message":"No house has the number 429"}]}' };
    sent.push(performance.now());
    // Each of those that are sent together, more often than any would be sent again for its own sake.
    if (throttled++ < 16 * 6) return { status: 429, body: '', retryAfter: 0.2 };
  };
  expect(await submitSome()).toEqual({ total: 100, added: 99, failed: 1, firstError: 'No house has the number 429' });
  // 96 throttled answers are six rounds for 16 parallel sends. Each round asks for 200 ms, so at
  // least 1200 ms pass; 50 are taken off for inexact timers.
  expect(sent.at(-1)! - sent[0]!).toBeGreaterThan(6 * 200 - 50);
  refuse = () => undefined;
});

it('sends again what an engine had no time for before it was restarted', async () => {
  answer = () => ({ recordsAdded: 1 });
  const waiting = new Set(['r7', 'r50']);
  const errors = [{ message: 'the engine is closing', path: ['submit'] }];
  // Set.delete is true only the first time, so r7 and r50 fail once each and pass when they are
  // sent again.
  refuse = (id) => (waiting.delete(id) ? { status: 200, body: JSON.stringify({ errors, data: null }) } : undefined);
  expect(await submitSome()).toEqual({ total: 100, added: 100, failed: 0 });
  refuse = () => undefined;
});

it('goes on after a silence, and ends after one that is too long', async () => {
  answer = (id) => {
    if (id === 'r50') {
      // The silence of 4.5 seconds is well within the default patience of two minutes, so no
      // record may be lost.
      deployment.faults.graphql = { status: 503, body: '' };
      setTimeout(() => {
        deployment.faults.graphql = undefined;
      }, 4_500);
    }
    return { recordsAdded: 1 };
  };
  const told: unknown[] = [];
  const result = await submitSome(undefined, undefined, ({ isWaiting }) => told.push(isWaiting));
  expect(result).toEqual({ total: 100, added: 100, failed: 0 });
  expect(told).toContain(true);

  deployment.faults.graphql = { status: 503, body: '' };
  // This time the fault stays, so the patience of 1.2 seconds runs out. All 100 count as failed,
  // also those that were never sent.
  const ended = await submitSome(undefined, { patienceMs: 1_200 });
  expect(ended).toEqual({ total: 100, added: 0, failed: 100, firstError: 'HTTP 503', isCutOff: true });
  deployment.faults.graphql = undefined;
});
