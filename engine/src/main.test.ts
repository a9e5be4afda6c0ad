import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, readFile, rm, symlink, writeFile } from 'node:fs/promises';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createClient } from 'graphql-ws';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { WebSocket } from 'ws';
import { freePort } from '../../test/free-port.ts';
import { buildEngine } from '../build.ts';
import { engineResources } from '../build-lists.ts';
import { callerOperations } from '../test/caller-operations.ts';
import { engineEnvironment, executableOf, RunningEngine, spawnEngine } from '../test/running-engine.ts';
import type { UseCase } from './record.ts';

const personRules = join(engineResources, 'configs', 'person.json');
let folder: string;
const engines: RunningEngine[] = [];

beforeAll(async () => {
  [folder] = await Promise.all([mkdtemp(join(tmpdir(), 'engine ')), buildEngine()]);
});
afterAll(async () => {
  await Promise.all(engines.map((engine) => engine.stop()));
  await rm(folder, { recursive: true, force: true });
});

async function start(name: string, options: Partial<Parameters<typeof RunningEngine.start>[0]> = {}) {
  const engine = await RunningEngine.start({ dataDir: join(folder, name), ...options });
  engines.push(engine);
  return engine;
}

const source = 'crm';
const parties = {
  person: { source, firstName: 'Anna', lastName: 'Schmidt', email: 'anna@example.org', address: { city: 'Bonn' } },
  company: {
    source,
    companyName: 'Berg Bau GmbH',
    registrationNumber: 'HRB 123',
    address: { city: 'Bonn', lat: '50,7' },
  },
} satisfies Record<UseCase, object>;
const actor = { kind: 'HUMAN', id: 'u1', name: 'Uma' };

describe.each(['person', 'company'] as const)('the %s engine', (useCase) => {
  it('answers every operation that callers send', async () => {
    const engine = await start(useCase, { useCase });
    const operations = callerOperations(useCase);
    const unasked = new Set(Object.keys(operations));
    const ask = async (name: string, variables: object = {}) => {
      unasked.delete(name);
      return Object.values(await engine.query(operations[name]!, variables))[0] as never;
    };
    const party = parties[useCase];
    const record = (id: string) => ({ id, ...party });
    const events = subscribe(engine, operations.EntityEvents!);
    unasked.delete('EntityEvents');

    expect(await ask('BatchSubmit', { input: { records: [record('a')] } })).toMatchObject({
      recordsAdded: 1,
      records: [
        {
          ...record('a'),
          address: { city: 'Bonn', street: null },
          sourceID: null,
          normalized: { address: { city: 'Bonn' } },
        },
      ],
    });
    expect(await ask('McpSubmit', { input: { records: [record('b')] } })).toMatchObject({ recordsAdded: 1 });
    expect(await ask('AmbletExternalSubmit', { input: { records: [record('b')] } })).toEqual({ recordsAdded: 0 });
    await engine.assembled();
    expect(await ask('AssemblyStatus')).toMatchObject({ assemblyStatus: { state: 'READY' } });

    const { entity } = (await ask('ExploreEntityByRecord', { id: 'b' })) as { entity: { id: string } };
    expect(entity).toMatchObject({ records: [{ id: 'a' }, { id: 'b' }], duplicates: {} });
    const byRecord = [
      'ReconcileEntityByRecord',
      'DirectRecord',
      'ReviewEntityByRecord',
      'AmbletExternalEntityByRecord',
    ];
    for (const name of byRecord) expect(await ask(name, { id: 'a' })).toMatchObject({ entity: { id: entity.id } });
    expect(await ask('RecordEntities')).toMatchObject({
      records: ['a', 'b'].map((id) => ({ id, entityID: entity.id })),
    });
    expect(await ask('EntityByRecord', { recordId: 'a' })).toMatchObject({ entity: { id: entity.id } });
    for (const name of ['McpEntity', 'ExploreEntity', 'EntityById', 'AmbletExternalEntity']) {
      expect(await ask(name, { id: entity.id })).toMatchObject({ entity: { records: [{ id: 'a' }, { id: 'b' }] } });
    }
    expect(await ask('RecordInsights', { id: entity.id })).toMatchObject({
      entity: {
        recordInsights: { count: 2, sources: [{ value: 'crm', frequency: 2, percentage: 100 }], address: null },
      },
    });

    const { address, ...fields } = party;
    const parameters = { ...fields, address: { city: address.city } };
    const found = { totalCount: 1, entities: [{ id: entity.id, hitScore: 1 }] };
    for (const name of ['McpSearch', 'LookupSearch'])
      expect(await ask(name, { input: { parameters } })).toMatchObject(found);
    expect(await ask('RelatedEntities', { input: { parameters, searchRules: 'related' } })).toMatchObject({
      totalCount: 1,
    });
    expect(await ask('RecentSearchCount', { input: { parameters } })).toEqual({ totalCount: 1 });
    expect(await ask('SearchPeople', { params: parameters, pageSize: 5 })).toMatchObject(found);
    expect(await ask('AmbletExternalSearch', { parameters })).toMatchObject(found);
    expect(await ask('SubmitPreview', { records: [record('c')] })).toMatchObject({
      entities: [{ records: [{ id: 'a' }, { id: 'b' }, { id: 'c' }] }],
    });
    expect(await ask('ReconcileEntityByRecord', { id: 'c' })).toEqual({ entity: null });

    const created = (await ask('CreateReviewCase', { input: { entityID: entity.id } })) as { case: { id: string } };
    const { id } = created.case;
    expect(await ask('ReviewCases')).toMatchObject({
      openCount: 1,
      cases: [{ id, status: 'OPEN', recordIDs: ['a', 'b'] }],
    });
    await ask('ClaimReviewCase', { input: { id, actor } });
    expect(await ask('ReleaseReviewCase', { input: { id } })).toEqual({ released: true });
    const { lock } = (await ask('ClaimReviewCase', { input: { id, actor } })) as { lock: string };
    const verdicts = [{ a: 'a', b: 'b', keep: false }];
    expect(await ask('ResolveReviewCase', { input: { id, lock, actor, verdicts } })).toEqual({ triggered: true });
    expect(await ask('ReviewDecisions', { input: { recordIDs: ['b'] } })).toMatchObject({
      decisions: [{ actor, verdicts }],
    });

    const log = (await ask('EntityStreamEvents', { limit: 100 })) as { events: { ackToken: string; type: string }[] };
    const ackTokens = log.events.map((event) => event.ackToken);
    expect(await ask('AcknowledgeEntityStreamEvents', { ackTokens: [...ackTokens, 'x'] })).toEqual({
      acknowledged: ackTokens.length,
      invalidAckTokens: ['x'],
    });
    for (const [name, recordID] of Object.entries({
      McpDisassemble: 'a',
      Disassemble: 'b',
      AmbletExternalDisassemble: 'c',
    })) {
      const isKnown = recordID !== 'c';
      expect(await ask(name, { input: { recordIDs: [recordID], meta: { user: 'Uma' } } })).toEqual({
        triggered: isKnown,
      });
    }
    expect([...unasked]).toEqual([]);
    expect(log.events.at(-1)).toMatchObject({ type: 'SPLIT' });
    expect(await events.until('DELETE', 2)).toEqual([...log.events.map((event) => event.type), 'DELETE', 'DELETE']);
    expect(engine.errorOutput).toBe('');
  });
});

/** The types of the events that a subscriber is sent. */
function subscribe(engine: RunningEngine, query: string) {
  const client = createClient({ url: engine.url.replace('http', 'ws') });
  const after = new Date(0).toISOString();
  const events = client.iterate<{ entityEvents: { type: string } }>({ query, variables: { after } });
  return {
    async until(type: string, times: number): Promise<string[]> {
      const types: string[] = [];
      for await (const { data } of events) {
        types.push(data!.entityEvents.type);
        if (types.filter((sent) => sent === type).length === times) break;
      }
      await client.dispose();
      return types;
    },
  };
}

it('stores nothing of a refused submission', async () => {
  const engine = await start('refused');
  const submit = callerOperations('person').AmbletExternalSubmit!;
  const good = { id: 'good', ...parties.person };
  const answer = await engine.ask(submit, {
    input: { records: [good, { ...good, id: 'bad', address: { lat: 'abc' } }] },
  });
  expect(answer).toMatchObject({
    data: null,
    errors: [{ message: 'input.records[1].address.lat: "abc" is no number from -90 to 90', path: ['submit'] }],
  });
  expect(await engine.query(submit, { input: { records: [good] } })).toEqual({ submit: { recordsAdded: 1 } });
});

it('takes a caller who goes before he is answered for no failure', async () => {
  const engine = await start('left');
  const client = new WebSocket(engine.url.replace('http', 'ws'), 'graphql-transport-ws');
  await once(client, 'open');
  client.send('{"type":"connection_init"}');
  await once(client, 'message');
  const payload = { query: '{ reviewCases { openCount } }' };
  for (let id = 0; id < 500; id++) client.send(JSON.stringify({ type: 'subscribe', id: String(id), payload }));
  await once(client, 'message');
  client.terminate();
  await engine.assembled();
  expect(await engine.stop()).toBe(0);
  expect(engine.errorOutput).toBe('');
});

describe.concurrent('a start that fails', () => {
  async function failedStart(args: readonly string[]) {
    const child = spawnEngine(args);
    let errorOutput = '';
    child.stderr.on('data', (chunk) => {
      errorOutput += chunk;
    });
    const [exitCode] = await once(child, 'close');
    return { exitCode, errorOutput };
  }

  it.each([
    ['too few arguments', [], 'four arguments are needed, not 0'],
    ['a wrong port', ['70000', personRules, 'data', '0'], 'PORT must be a number from 1 to 65535, not "70000"'],
    ['a wrong number of records', ['4301', personRules, 'data', '-1'], 'OTHERS must be a whole number, not "-1"'],
  ])('%s', async (_case, args, reason) => {
    expect(await failedStart(args)).toEqual({
      exitCode: 2,
      errorOutput: `${reason}\nusage: vandrel-person PORT CONFIG DATA OTHERS\n`,
    });
  });

  it('a faulty or missing configuration', async () => {
    const faulty = join(folder, 'faulty.json');
    await writeFile(
      faulty,
      (await readFile(personRules, 'utf8')).replace('"matcherIDs": ["m.firstName"]', '"matcherIDs": ["m.x"]'),
    );
    const port = String(await freePort());
    expect(await failedStart([port, faulty, join(folder, 'data'), '0'])).toEqual({
      exitCode: 2,
      errorOutput: 'faulty.json: rules[0].matcherIDs[0]: unknown matcher "m.x"\n',
    });
    const missing = await failedStart([port, join(folder, 'none.json'), join(folder, 'data'), '0']);
    expect(missing).toMatchObject({ exitCode: 2, errorOutput: expect.stringContaining('none.json') });
  });

  it('a port that is taken, on either address', async () => {
    const server = createServer().listen(0, '::1');
    await once(server, 'listening');
    const { port } = server.address() as { port: number };
    expect(await failedStart([String(port), personRules, join(folder, 'taken'), '0'])).toEqual({
      exitCode: 1,
      errorOutput: `listen tcp [::1]:${port}: bind: address already in use\n`,
    });
    server.close();
  });

  it('a folder that another engine holds, or that is none', async () => {
    await start('held');
    const port = String(await freePort());
    const held = failedStart([port, personRules, join(folder, 'held'), '0']);
    await writeFile(join(folder, 'file'), '');
    for (const name of ['file', 'held']) {
      const failed = name === 'held' ? await held : await failedStart([port, personRules, join(folder, name), '0']);
      expect(failed).toMatchObject({ exitCode: 1, errorOutput: expect.stringContaining(join(folder, name)) });
    }
  });
});

it('starts through a link from any folder', async () => {
  await symlink(executableOf('company'), join(folder, 'my engine'));
  const child = spawn('./my engine', { cwd: folder, env: engineEnvironment, stdio: ['ignore', 'ignore', 'pipe'] });
  const [errorOutput] = await once(child.stderr, 'data');
  expect(String(errorOutput)).toContain('four arguments are needed, not 0');
});

describe.concurrent('ends', () => {
  it('on a signal, with every answered record in its store', async () => {
    const engine = await start('ended');
    const submit = callerOperations('person').AmbletExternalSubmit!;
    await engine.query(submit, { input: { records: [{ id: 'a', ...parties.person }] } });
    expect(await engine.stop()).toBe(0);
    const next = await start('ended');
    expect(await next.query(submit, { input: { records: [{ id: 'a', ...parties.person }] } })).toEqual({
      submit: { recordsAdded: 0 },
    });
  });

  it('by itself when the program that started it is gone, however soon', async ({ onTestFinished }) => {
    const args = [executableOf('person'), String(await freePort()), personRules, join(folder, 'orphan'), '0'];
    const parent = spawn('sh', ['-c', 'VANDREL_PARENT_PID=$$ "$@" & echo $! && wait', 'sh', ...args], {
      env: engineEnvironment,
      stdio: ['ignore', 'pipe', 'ignore'],
    });
    const [engine] = await once(parent.stdout, 'data');
    let isOver = false;
    onTestFinished(() => void (isOver || process.kill(Number(engine), 'SIGKILL')));
    parent.kill('SIGKILL');
    await once(parent, 'close'); // the engine has its output, too
    isOver = true;
  });
});
