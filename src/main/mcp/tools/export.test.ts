/*
 * Runs the export tools through an agent session, on imported files written straight into the
 * batch store and on an older deployment behind a test account service. The order matters: the
 * servers start first, then the program's modules are loaded, then the fixtures are written. The
 * tests share these fixtures and one session. The last test activates a cloud profile, so those
 * before it can count on none being active, and a test that adds a batch removes it again.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it, onTestFinished, vi } from 'vitest';
import { startAccountService } from '../../../../test/account-service/account-service.ts';
import { signInTo } from '../../../../test/account-service/main-process.ts';
import { recordTables } from '../../../../test/account-service/record-tables.ts';
import { startOlderDeployment } from '../../../../test/deployments/older-service.ts';
import { freePort } from '../../../../test/free-port.ts';
import type { BatchHistoryEntry } from '../../../shared/ipc-contracts/batches.ts';

// What is exported of imported files, which needs no engine, and of an instance of years ago, which knows no scores.
// The built program exports from our own engine.

const cloud = await startOlderDeployment({ isOpen: true });
/**
 * Needs the deployment's address, so that one has to be started before: the account service hands
 * it out as the address of `claimsdb`.
 */
const service = await startAccountService({
  redirectPorts: [await freePort()],
  instanceUrls: { claimsdb: cloud.apiUrl },
});
const { signInAs } = await signInTo(service);
/**
 * These modules are loaded after the sign-in setup, as static imports would be evaluated before
 * the servers exist.
 */
const { Agent, startAgentServer } = await import('../../../../test/agent.ts');
const { initMainI18n } = await import('../../i18n.ts');
const { persistence } = await import('../../persistence/index.ts');
const { writeReconciled, writeRecords } = await import('../../vandrel/datasets/batch-files.ts');

const agent = await Agent.connect(await startAgentServer());
/**
 * Adds the common prefix, so the tests name tools by their short names. It returns refusals as
 * answers, whereas `agent.json` is used where a refusal should fail the test.
 */
const call = (tool: string, args: object = {}) => agent.call(`vandrel_amblet_${tool}`, { ...args });
/**
 * The variable must be set by the time this line runs, since `join` throws on undefined.
 */
const folder = join(process.env.VANDREL_USER_DATA!, 'exports');

/** The lines of a CSV document, with its note behind them; a refusal fails the test. */
async function csv(tool: string, args: object = {}): Promise<string[]> {
  // `args` comes last, so a test could ask for another format.
  const { isError, texts } = await call(`export_${tool}`, { format: 'csv', ...args });
  if (isError) throw new Error(texts[0]);
  // A note is a text of its own behind the document, so it turns up here as the last line.
  return texts.flatMap((text) => text.split('\n'));
}

/**
 * Writes one record for each element of `entities`, which serves both as its first name and as the
 * id of its entity. For id "a" with Ada, Bob, Bob, the records are a0 in Ada, and a1 and a2 in
 * Bob.
 */
async function importPeople(id: string, entities: string[], entry: Partial<BatchHistoryEntry> = {}) {
  const records = entities.map((entityId, n) => ({
    id: `${id}${n}`,
    source: 'crm',
    firstName: entityId,
    email: `${id}@x`,
    phone: `${n}`,
  }));
  await writeRecords('people', id, records);
  // Pairs of record id and entity id stand in for what an engine would have resolved.
  await writeReconciled(
    'people',
    id,
    records.map((record, n) => [record.id, entities[n]!]),
  );
  const totalRecords = records.length;
  const profile = { profileId: 'people', useCaseId: 'person' } as const;
  // `entry` is spread last, so that a test can blank the file name or mark the import as running.
  persistence.saveBatch({ ...profile, id, fileName: `${id}.csv`, totalRecords, ...entry } as BatchHistoryEntry);
}

beforeAll(async () => {
  await initMainI18n();
  await signInAs('u-priya');
  persistence.saveProfiles([
    { id: 'people', name: 'People', useCaseId: 'person' },
    { id: 'firms', name: 'Firms', useCaseId: 'company' },
  ]);
  // With the next batch this makes five records in three entities: Ada has a0 and b0, Bob has a1
  // and a2, Cy has b1. Ada alone spans both files.
  await importPeople('a', ['Ada', 'Bob', 'Bob']);
  // Without a file name the batch goes by its id, which is why the expected rows say "b" and not
  // "b.csv".
  await importPeople('b', ['Ada', 'Cy'], { fileName: '' });
});
afterAll(async () => {
  await agent.endSession();
  for (const server of [cloud, service]) server.close();
});

it.each([
  ['records', {}, 'Provide either entityId or both profileId and batchId.'],
  ['records', { entityId: 'e' }, 'Activate one with vandrel_amblet_activate_profile'],
  ['records', { profileId: 'people', batchId: 'gone' }, 'Batch gone not found in profile people.'],
  ['datasets', {}, 'No profile is active. Pass profileId, or activate one first.'],
  ['datasets', { profileId: 'people', recordsPerFile: 2, savePath: undefined }, 'pass savePath too'],
  ['datasets', { profileId: 'claimsdb' }, 'not the one the Amblet is connected to. Activate it first.'],
  ['datasets', { profileId: 'u0123456789ab' }, 'a deployment you run yourself'],
  ['search', { params: { firstName: 'Ada' } }, 'Activate one with vandrel_amblet_activate_profile'],
  ['overlap', {}, 'No profile is active. Pass profileId, or activate one first.'],
  ['overlap', { profileId: 'claimsdb' }, 'Activate it with vandrel_amblet_activate_profile'],
  ['related', { entityId: 'e' }, 'Activate one with vandrel_amblet_activate_profile'],
  ['matched_entities', {}, 'No profile is active. Pass profileId, or activate one first.'],
  [
    'matched_entities',
    { profileId: 'people', datasetIds: ['a', 'x', 'y'] },
    'No such dataset(s) in profile people: x, y.',
  ],
  ['matched_entities', { limit: 501 }, 'limit'],
])('says why it exports no %s: %o', async (tool, args, refusal) => {
  // The default path points into a folder that doesn't exist yet. `args` can override it, as the
  // case does that splits files without a path.
  const { isError, texts } = await call(`export_${tool}`, { savePath: join(folder, 'refused', '/'), ...args });
  expect({ isError, text: texts[0] }).toEqual({ isError: true, text: expect.stringContaining(refusal) });
  // A refused export must leave nothing behind, not even the folder it would have written to.
  expect(() => readdirSync(join(folder, 'refused'))).toThrow('ENOENT');
});

it('exports imported files without their engine', async () => {
  const profileId = 'people';
  expect(await csv('records', { profileId, batchId: 'b' })).toEqual([
    expect.stringMatching(/^id,firstName,.*,address\.street,.*,source,/),
    expect.stringMatching(/^b0,Ada,.*,crm,/),
    expect.stringMatching(/^b1,Cy,.*,crm,/),
  ]);
  // Each entity is counted under its exact set of files: Ada under both, Cy under b, Bob under
  // a.csv. Ada isn't counted again for the single files.
  expect(await csv('overlap', { profileId })).toEqual([
    'datasets,datasetCount,entityCount',
    'a.csv ∩ b,2,1',
    'b,1,1',
    'a.csv,1,1',
  ]);
  // A profile without imports gives a header and no rows; as JSON, further down, it gives an empty
  // array.
  expect(await csv('overlap', { profileId: 'firms' })).toEqual(['datasets,datasetCount,entityCount']);

  const header = 'id,entity,coherence,records,datasets';
  // Ada and Bob have two records each and come before Cy, who has one.
  const all = [header, 'Ada,Ada b@x,moderate,2,"a.csv | b"', 'Bob,Bob a@x,moderate,2,a.csv', 'Cy,Cy b@x,strong,1,b'];
  expect(await csv('matched_entities', { profileId })).toEqual(all);
  // The ids are given in reverse order and still find Ada, the header's only companion here. Bob
  // and Cy have records in one of the files, which isn't exactly these two.
  expect(await csv('matched_entities', { profileId, datasetIds: ['b', 'a'] })).toEqual(all.slice(0, 2));
  expect(await agent.json('vandrel_amblet_export_matched_entities', { profileId: 'firms' })).toEqual([]);
});

it('exports a whole profile as text or into files, and says what it left out', async () => {
  // Only the date is faked, so that timers which the server or the session may need keep running.
  // At the last millisecond of the UTC day, a name made from the local day would differ in zones
  // ahead of UTC.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-31T23:59:59.999Z') });
  onTestFinished(() => void vi.useRealTimers());
  const all = { profileId: 'people', savePath: `${folder}/` };
  const name = 'datasets-People-2026-12-31';
  const { texts } = await call('export_datasets', { ...all, recordsPerFile: 2 });
  // Five records at two per file make three files, of 2, 2 and 1.
  const parts = [1, 2, 3].map((part) => join(folder, `${name}-part-00${part}.csv`));
  expect(texts).toEqual([['Wrote 5 record(s) to 3 file(s):', ...parts].join('\n')]);
  // Each part starts with the header, so it can be read without the others.
  expect(parts.map((part) => readFileSync(part, 'utf8').split('\n')[0])).toEqual(
    parts.map(() => expect.stringMatching(/^dataset,entity,id,/)),
  );

  const [text, note] = (await call('export_datasets', { profileId: 'people', format: 'jsonl', limit: 4 })).texts;
  // The records of b come first, then those of a; the limit of 4 cuts off the second Bob.
  expect(text!.split('\n').map((line) => JSON.parse(line)._entityId)).toEqual(['Ada', 'Cy', 'Ada', 'Bob']);
  expect(note).toBe('Stopped at the 4-record limit.');
  // Six lines are the header and five records. A limit that equals the number of records leaves
  // nothing out, so no note follows as a seventh line.
  expect(await csv('datasets', { profileId: 'people', limit: 5, enrichEntityId: false })).toHaveLength(6);
});

it('says beside all records that an import is still bringing some', async () => {
  const profileId = 'people';
  await importPeople('c', ['Dot'], { importState: 'running' });
  // Batch a is complete, so its export carries no note although another import of the same profile
  // is running.
  const { texts: left } = await call('export_records', { profileId, batchId: 'a' });
  expect(left).toHaveLength(1);
  // The calls cover both text and saved files, and two tools that aren't exports but share the
  // note.
  const answers = [
    await call('export_records', { profileId, batchId: 'c' }),
    await call('export_datasets', { profileId }),
    await call('export_datasets', { profileId, savePath: `${folder}/` }),
    await call('export_overlap', { profileId }),
    await call('export_matched_entities', { profileId }),
    await call('dataset_overlap', { profileId }),
    await call('batch_detail', { profileId, batchId: 'c' }),
  ];
  expect(answers.map(({ texts }) => texts[1])).toEqual(
    answers.map(() => 'An import is still running. Records that it has yet to bring in will be missing.'),
  );
  // Restores the two batches of the setup, on which the last test relies again.
  persistence.removeBatch(profileId, 'c');
});

it('exports what the sources of an instance share, and tells whom it could not read', async () => {
  // From here on `claimsdb` is the active profile, so the calls below can leave `profileId` out.
  await agent.json('vandrel_amblet_activate_profile', { id: 'claimsdb' });
  for (const [id, given, data_source] of [
    ['1', 'Ada', 'crm'],
    ['2', 'Ada', 'web'],
    ['3', 'Bob', 'crm'],
  ]) {
    const record = { id, name: { given, family: 'Moss' }, email: `${given}@x`, data_source };
    await agent.json('vandrel_amblet_submit_record', { record });
  }
  // The records name their origin in `data_source`; this tells the profile to read that field as
  // the source.
  await agent.json('vandrel_amblet_update_profile', { id: 'claimsdb', fieldRoles: { source: 'data_source' } });
  // One row per record, as the analytics table would list them: e-1 has two, e-3 one and e-gone
  // three. No submitted record belongs to e-gone, so the table knows it but the engine can't
  // return it.
  const listed = [
    ['e-1', 'crm', 'web'],
    ['e-3', 'crm'],
    ['e-gone', 'shop', 'crm', 'crm'],
  ].flatMap(([entityId = '', ...sources]) => sources.map((data_source) => ({ entityId, data: { data_source } })));
  service.analytics.tables.set(
    'claimsdb',
    recordTables(() => listed),
  );

  // The two crm records of e-gone count as one dataset, so it falls under crm ∩ shop with a count
  // of 2.
  expect(await csv('overlap')).toEqual([
    'datasets,datasetCount,entityCount',
    'crm,1,1',
    'crm ∩ shop,2,1',
    'crm ∩ web,2,1',
  ]);
  const header = 'id,entity,coherence,records,datasets';
  const ada = 'e-1,Ada Moss,strong,2,"crm | web"';
  // Ordered by 3, 2 and 1 records. The entity that couldn't be read keeps its row, with its id as
  // the label and an empty coherence, and the note counts it.
  expect(await csv('matched_entities', { profileId: 'claimsdb' })).toEqual([
    header,
    'e-gone,e-gone,,3,"crm | shop"',
    ada,
    'e-3,Bob Moss,strong,1,crm',
    '1 row(s) have no label and coherence: their records could not be read.',
  ]);
  // Only e-1 has exactly these two sources. The unreadable entity isn't among the rows, so the
  // note is gone as well.
  expect(await csv('matched_entities', { datasetIds: ['web', 'crm'] })).toEqual([header, ada]);
  // With one row allowed, the largest entity is kept, which is the unreadable one: both remarks
  // end up in the same last line.
  expect((await csv('matched_entities', { limit: 1 })).at(-1)).toMatch(/^Capped at 1 entities .* could not be read/);
  // The two scores are empty between the label and the count, because this deployment gives none.
  expect(await csv('search', { params: { 'name.given': 'Ada' } })).toEqual([
    'entityId,label,score,hitScore,recordCount',
    'e-1,Ada Moss,,,2',
  ]);
  // A profile with imported files can still be read by its id while a cloud profile is the active
  // one.
  expect(await csv('overlap', { profileId: 'people' })).toContain('a.csv ∩ b,2,1');
});
