import { once } from 'node:events';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { buildEngine } from '../../engine/build.ts';
import { appDataDir } from '../../src/main/app-data-dir.ts';
import { broadcastTo } from '../../src/main/broadcast.ts';
import { registerAllIpcHandlers } from '../../src/main/ipc/index.ts';
import { HandlerRegistry } from '../../src/main/ipc/registry.ts';
import { httpQueryCore } from '../../src/main/vandrel/http-query.ts';
import { vandrelRuntime } from '../../src/main/vandrel/runtime.ts';
import type { BatchSearchProgress, BatchSearchResult } from '../../src/shared/batch-search.ts';
import { channelOf } from '../../src/shared/bridge/channel-names.ts';
import type { RequestName } from '../../src/shared/channels.ts';
import { toRecordInput } from '../../src/shared/vandrel-adapters.ts';
import { submitMutation } from '../../src/shared/vandrel-documents.ts';
import { SliceReader, WrittenValue } from '../../src/shared/wire/value-slices.ts';
import { runningEngines } from './running-engines.ts';

const registry = new HandlerRegistry();
/** As the page would: long answers come in slices. */
// biome-ignore lint/suspicious/noExplicitAny: each call has its own answer
async function call(name: RequestName, ...args: unknown[]): Promise<any> {
  const answer = await registry.answer(channelOf(name), args);
  if (!(answer instanceof WrittenValue)) return answer;
  const reader = new SliceReader();
  for await (const slice of answer.slices) await reader.add(slice);
  return reader.value;
}

const progress: BatchSearchProgress[] = [];
let endpointUrl: string;
let profileId: string;

beforeAll(async () => {
  registerAllIpcHandlers(registry);
  broadcastTo(() => [
    {
      send: (event, payload) =>
        event === channelOf('batchSearch.onProgress') && progress.push(payload as BatchSearchProgress),
    },
  ]);
  await buildEngine();
});
afterAll(() => vandrelRuntime.shutdown());

async function newProfile(): Promise<string> {
  const { id } = await call('profiles.upsert', { name: 'Screening', useCaseId: 'person' });
  const state = await call('runtime.activate', id);
  if (state.status !== 'ready') throw new Error(JSON.stringify(state));
  ({ endpointUrl } = state);
  return id;
}

beforeEach(async () => {
  profileId = await newProfile();
  progress.length = 0;
});

async function submit(...records: Record<string, string>[]): Promise<void> {
  for (const record of records) {
    await httpQueryCore(endpointUrl, submitMutation('person'), {
      input: { records: [toRecordInput(record, 'person')] },
    });
  }
}

const anna = { firstName: 'Anna', lastName: 'Berg', dateOfBirth: '1980-02-03', source: 'crm' };
const ben = { firstName: 'Ben', lastName: 'Linden', dateOfBirth: '1990-05-06', source: 'shop' };
const columnMapping = { first: 'firstName', last: 'lastName', born: 'dateOfBirth' };

let files = 0;
function fileOf(...lines: string[]): string {
  const path = join(appDataDir, `queries-${++files}.csv`);
  writeFileSync(path, `${['id,first,last,born,status', ...lines].join('\n')}\n`);
  return path;
}

it('finds the entities of each row of a file, and exports them', async () => {
  await submit({ id: 'a1', ...anna }, { id: 'a2', ...anna, source: 'web' }, { id: 'b1', ...ben });
  const filePath = fileOf(
    '1,Anna,Berg,1980-02-03,"new, ""x"""',
    ',,,,',
    '3,,,,no name',
    '4,Ben,Linden,1990-05-06,old',
    '5,Zoe,Unheard,2001-01-01,old',
    '6,Anna,Berg,1980-02-03,left out',
  );
  expect(await call('batchSearch.plan')).toMatchObject({
    ruleSets: [
      { name: 'default', ruleCount: 9 },
      { name: 'related', ruleCount: 6 },
    ],
    ruleConfigKnown: true,
    canSelectRuleSet: true,
  });
  expect(await call('batchSearch.preflight', { filePath, columnMapping })).toMatchObject({
    rows: 6,
    columns: ['id', 'first', 'last', 'born', 'status'],
    issues: [{ code: 'rules-unreachable' }],
    reachableRules: ['NAME_BIRTH', 'ALL_GIVEN', 'SIMILAR_NAME'],
  });

  const rowFilter = { column: 'status', values: ['new, "x"', 'no name', 'old', ''] };
  const runId = 'bs_1a2b3c';
  const result: BatchSearchResult = await call('batchSearch.start', { runId, filePath, columnMapping, rowFilter });
  expect(result.metadata).toMatchObject({
    runId,
    profile: { profileId, name: 'Screening', schema: 'person' },
    columnMapping,
    contextColumns: ['id', 'status'],
    outcome: 'complete',
    counts: { rows: 6, matched: 2, noHit: 1, skipped: 2, filtered: 1, notRun: 0, error: 0, hits: 2, uniqueEntities: 2 },
  });
  expect(progress.map(({ phase }) => phase)).toEqual(['reading', 'searching', 'done']);
  expect(progress.at(-1)).toMatchObject({ total: 6, done: 6, matched: 2, noHit: 1, skipped: 2, filtered: 1 });

  const { rows, total, profiles } = await call('batchSearch.rows', { runId, offset: 0, limit: 10, withProfiles: true });
  expect(total).toBe(6);
  expect(profiles['input.status']).toMatchObject({ total: 6, empty: 1 });
  expect(rows.map(({ row, status, reason }: Record<string, unknown>) => [row, status, reason])).toEqual([
    [1, 'matched', undefined],
    [2, 'skipped', 'empty-row'],
    [3, 'skipped', 'no-searchable-value'],
    [4, 'matched', undefined],
    [5, 'no-hit', undefined],
    [6, 'filtered', undefined],
  ]);
  const [{ hits, totalHits, moreHits }] = rows;
  expect({ totalHits, moreHits }).toEqual({ totalHits: 1, moreHits: false });
  expect(hits).toMatchObject([
    {
      rank: 1,
      label: 'Anna Berg 1980-02-03',
      recordCount: 2,
      sources: ['crm', 'web'],
      rulesFired: expect.arrayContaining(['NAME_BIRTH']),
      matchedFields: ['firstName', 'lastName', 'dateOfBirth'],
      fingerprint: { firstName: 1, lastName: 1, dateOfBirth: 1 },
      coherence: 'strong',
    },
  ]);
  expect(Object.keys(hits[0].hitsByRecord)).toEqual(['a1', 'a2']);

  const lines = (await call('batchSearch.csv', runId)).split('\n');
  expect(lines).toHaveLength(7);
  expect(lines[0]).toMatch(/^row,status,reason,error,hitRank,entityId,.*,input.id,input.first,/);
  expect(lines[1]).toMatch(/^1,matched,,,1,.*,"a1\|a2",2,"crm\|web",1,false,1,Anna,Berg,1980-02-03,"new, ""x"""$/);

  await call('batchSearch.discard', runId);
  await expect(call('batchSearch.rows', { runId, offset: 0, limit: 1 })).rejects.toThrow(
    `No batch search result "${runId}" is held any more. Run it again.`,
  );
});

it('ends when it is cancelled, and when its engine does', async () => {
  await submit({ id: 'a1', ...anna });
  const filePath = fileOf(...Array.from({ length: 20_000 }, (_, n) => `${n},Anna,Berg,1980-02-03,`));
  const start = (runId: string) => call('batchSearch.start', { runId, filePath, columnMapping });

  const cancelled = start('cancelled');
  await expect(start('second')).rejects.toThrow('A batch search is already running.');
  await expect.poll(() => progress.at(-1)?.matched).toBeGreaterThan(0);
  await call('batchSearch.cancel', 'second');
  await call('batchSearch.cancel', 'cancelled');
  const { metadata }: BatchSearchResult = await cancelled;
  expect(metadata).toMatchObject({ outcome: 'canceled', counts: { rows: 20_000, error: 0 } });
  expect(metadata.counts.matched + metadata.counts.notRun).toBe(20_000);
  const lastPage = await call('batchSearch.rows', { runId: 'cancelled', offset: 19_999, limit: 10 });
  expect(lastPage.rows).toEqual([{ row: 20_000, input: expect.anything(), status: 'not-run', hits: [] }]);

  progress.length = 0;
  const killed = start('killed');
  await expect.poll(() => progress.at(-1)?.matched).toBeGreaterThan(0);
  const died = once(vandrelRuntime, 'change');
  process.kill(runningEngines(profileId)[0]!, 'SIGKILL');
  await died;
  expect((await killed).metadata).toMatchObject({
    outcome: 'failed',
    error: { code: 'connection-changed', detail: 'The profile disconnected or changed during the run.' },
    counts: { error: 0 },
  });
});
