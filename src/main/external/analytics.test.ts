/*
 * Runs the analytics queries against a local account service, from the check of an instance to the
 * bytes of a result. The service starts first, then `signInTo` runs, and only then are the tested
 * modules loaded. `planNext` sets the states that the next query goes through, and the tests share
 * one service and one signed-in account.
 */
import { text } from 'node:stream/consumers';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { startAccountService } from '../../../test/account-service/account-service.ts';
import type { PlannedQuery } from '../../../test/account-service/analytics-api.ts';
import { signInTo } from '../../../test/account-service/main-process.ts';
import { recordTables } from '../../../test/account-service/record-tables.ts';
import { freePort } from '../../../test/free-port.ts';

const service = await startAccountService({ redirectPorts: [await freePort()] });
afterAll(() => service.close());
const { tables, planNext } = service.analytics;
const { signInAs } = await signInTo(service);
const { checkAnalytics, runAthenaQuery } = await import('./analytics.ts');
const { openAthenaResult } = await import('./analytics-result.ts');

const STATEMENT = 'SELECT entity_id, record_count FROM entities';
beforeAll(async () => {
  tables.set(
    'claimsdb',
    recordTables(() => [{ entityId: 'a "b"', data: {} }]),
  );
  // The same tables as `claimsdb`, yet `checkAnalytics` is expected to answer `not-ready` for it:
  // having tables is not enough.
  tables.set('partners', tables.get('claimsdb')!);
  await signInAs('u-priya');
});

it('waits for a query, and reads its result without telling the store who asks', async () => {
  await checkAnalytics('claimsdb');
  planNext(['RUNNING']);
  const states: string[] = [];
  const asked = { reuseMinutes: 0, onState: (state: string) => void states.push(state) };
  const { downloadURL, resultTime } = await runAthenaQuery('claimsdb', STATEMENT, asked);
  // Only the planned waiting state is reported; the successful end shows in the result alone.
  expect(states).toEqual(['RUNNING']);
  expect(Date.parse(resultTime ?? '')).not.toBeNaN();
  // The quotes in `a "b"` come back doubled, as CSV writes them.
  expect(await text(await openAthenaResult(downloadURL))).toBe('"entity_id","record_count"\n"a ""b""","1"\n');
  await expect(openAthenaResult(`${downloadURL}x`)).rejects.toMatchObject({ code: 'sql-failed' });
});

it.each<[string, string]>([
  ['priyalab', 'unsupported'],
  ['partners', 'not-ready'],
  ['nosuchid', 'unsupported'],
])('says why %s can’t be asked', async (instanceId, code) => {
  await expect(checkAnalytics(instanceId)).rejects.toMatchObject({ code });
});

it.each<[string, PlannedQuery, object]>([
  ['fails', ['FAILED'], { code: 'sql-failed' }],
  ['was cancelled at the service', ['CANCELLED'], { code: 'sql-failed' }],
  ['is refused', { refusal: 'too many queries' }, { message: expect.stringContaining('too many queries') }],
])('passes on that a query %s', async (_case, plan, error) => {
  planNext(plan);
  await expect(runAthenaQuery('claimsdb', STATEMENT)).rejects.toMatchObject(error);
});

it('keeps a query whose state could not be asked for once', async () => {
  service.answerNext('/graphql', Promise.resolve());
  // Queued second, so that the 401 meets the question for the state and not the call that starts
  // the query.
  service.answerNext('/graphql', { status: 401 });
  expect(await runAthenaQuery('claimsdb', STATEMENT)).toMatchObject({ downloadURL: expect.any(String) });
});

it('ends at once when nobody waits any more', async () => {
  const given = new AbortController();
  // Two waiting states are planned, but `onState` gives up at the first.
  planNext(['QUEUED', 'QUEUED']);
  const asked = service.requests.length;
  const query = runAthenaQuery('claimsdb', STATEMENT, { signal: given.signal, onState: () => given.abort() });
  await expect(query).rejects.toMatchObject({ code: 'aborted' });
  // One request starts the query and one asks for its state. A third would mean that it went on
  // asking after the abort.
  expect(service.requests).toHaveLength(asked + 2);
  // The signal is aborted already, so the code must be `aborted` and not the `sql-failed` of other
  // failures.
  await expect(openAthenaResult(service.env.VANDREL_SIGN_IN_URL, given.signal)).rejects.toMatchObject({
    code: 'aborted',
  });
});
