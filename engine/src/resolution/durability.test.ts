import { execFileSync } from 'node:child_process';
import { closeSync, openSync, writeSync } from 'node:fs';
import { mkdir, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { afterEach, beforeAll, beforeEach, describe, expect, it, onTestFinished } from 'vitest';
import { buildEngine } from '../../build.ts';
import { RunningEngine } from '../../test/running-engine.ts';
import type { RecordContent } from '../record.ts';
import { person, personRules, stopClock, TestEngine } from './test-engine.ts';

const SUBMIT = 'mutation ($input: SubmitInput!) { submit(input: $input) { recordsAdded } }';
const REMOVE = 'mutation ($input: DisassembleInput!) { disassemble(input: $input) { __typename } }';
const ENTITY = 'query ($id: ID!) { entityByRecord(input: {id: $id}) { entity { id records { id } } } }';

let dataDir: string;
let engine: RunningEngine;
beforeAll(() => buildEngine());
beforeEach(async () => {
  dataDir = await mkdtemp(join(tmpdir(), 'engine-'));
  engine = await RunningEngine.start({ dataDir });
});
afterEach(async () => {
  await engine.stop();
  await rm(dataDir, { recursive: true });
});

/** Of all people, no two dates are alike: who is who never depends on how many others are known. */
const birthOf = (somebody: number) =>
  new Date(Date.UTC(1940 + ((somebody * 7) % 50), somebody % 12, 1 + ((somebody * 11) % 28)))
    .toISOString()
    .slice(0, 10);

/** Households, namesakes and people who delivered different things at different times. */
function townspeople(count: number): RecordContent[] {
  return Array.from({ length: count }, (_, number) => {
    const somebody = (number * 7919) % Math.ceil(count / 3);
    return person(`r${number}`, {
      firstName: ['Anna', 'Bruno', 'Carla', 'Dora', 'Emil'][somebody % 5]!,
      lastName: ['Berger', 'Schmidt', 'Wagner'][somebody % 3]!,
      ...(number % 2 && { email: `mail${somebody}@example.com` }),
      ...(number % 3 && { phone: `+49 30 ${1_000_000 + Math.floor(somebody / 2)}` }),
      ...(number % 5 === 0 && { dateOfBirth: birthOf(somebody) }),
    });
  });
}

/** Sends records, 16 at a time, until all are acknowledged or the engine is gone. */
async function submitAll(records: Iterator<RecordContent>, onAcknowledged: (id: string) => void): Promise<void> {
  await Promise.allSettled(
    Array.from({ length: 16 }, async () => {
      for (let next = records.next(); !next.done; next = records.next()) {
        await engine.query(SUBMIT, { input: { records: [next.value] } });
        onAcknowledged(next.value.id);
      }
    }),
  );
}

/** Whoever came first stands first, and a killed engine links in another order. */
const together = (ids: readonly string[]) => ids.toSorted().join(' ');

async function groupsOf(ids: Iterable<string>): Promise<Set<string>> {
  const groups = new Set<string>();
  for (const id of ids) {
    const { entity } = (await engine.query(ENTITY, { id })).entityByRecord;
    groups.add(together(entity.records.map((record: { id: string }) => record.id)));
  }
  return groups;
}

it('loses nothing that it has acknowledged when it is killed, and groups as if nothing had happened', async () => {
  const acknowledged = new Set<string>();
  const records = townspeople(900).values();
  for (const killAfter of [200, 450, 700]) {
    await submitAll(records, (id) => {
      if (acknowledged.add(id).size === killAfter) engine.process.kill('SIGKILL');
    });
    await engine.stop('SIGKILL');
    engine = await RunningEngine.start({ dataDir });
  }
  await submitAll(records, (id) => acknowledged.add(id));
  await engine.assembled();
  const groups = await groupsOf(acknowledged);
  await engine.stop();

  const db = new DatabaseSync(join(dataDir, 'engine.db'));
  const stored = db.prepare('SELECT content FROM records ORDER BY arrival').all();
  db.close();
  const undisturbed = await TestEngine.start(await personRules());
  await undisturbed.send(...stored.map(({ content }) => JSON.parse(content as string)));
  const expected = undisturbed.groups(...acknowledged).map(together);
  await undisturbed.remove();
  expect(groups).toEqual(new Set(expected));
  expect(groups.size).toBeGreaterThan(100);
});

it('still knows the claims and decisions of a run that was killed', async () => {
  const actor = { kind: 'HUMAN', id: 'rita', name: 'Rita' };
  const CLAIM = 'mutation ($input: ClaimReviewCaseInput!) { claimReviewCase(input: $input) { lock } }';
  const RESOLVE = 'mutation ($input: ResolveReviewCaseInput!) { resolveReviewCase(input: $input) { triggered } }';
  const CASES = '{ reviewCases(input: {status: CLAIMED}) { openCount cases { id claimedBy { name } } } }';
  const claimFirst = async () => {
    const { cases } = (await engine.query('{ reviewCases { cases { id candidates { links { a b } } } } }')).reviewCases;
    const { lock } = (await engine.query(CLAIM, { input: { id: cases[0].id, actor } })).claimReviewCase;
    return { id: cases[0].id, lock, links: cases[0].candidates[0].links as { a: string; b: string }[] };
  };
  // Two pairs, each linked by its phone number while the e-mail addresses speak against it.
  for (const [id, lastName] of Object.entries({ a: 'Berger', b: 'Berger', c: 'Wagner', d: 'Wagner' })) {
    const record = person(id, { lastName, phone: '+49 30 1234567', email: `${id}@example.com` });
    await engine.query(SUBMIT, { input: { records: [record] } });
  }
  await engine.assembled();
  const { links, ...decided } = await claimFirst();
  const verdicts = links.map((link) => ({ ...link, keep: false }));
  await engine.query(RESOLVE, { input: { ...decided, verdicts, actor } });
  const held = await claimFirst();
  await engine.stop('SIGKILL');

  engine = await RunningEngine.start({ dataDir });
  expect(await groupsOf(['a', 'b', 'c', 'd'])).toEqual(new Set(['a', 'b', 'c d']));
  expect((await engine.query(CASES)).reviewCases).toEqual({
    openCount: 0,
    cases: [{ id: held.id, claimedBy: { name: 'Rita' } }],
  });
  const keep = held.links.map((link) => ({ ...link, keep: true }));
  await engine.query(RESOLVE, { input: { id: held.id, lock: held.lock, verdicts: keep, actor } });
});

it('shows records that were damaged on the disk, as far as they can be read', async () => {
  await engine.query(SUBMIT, { input: { records: [person('a'), person('b')] } });
  await engine.assembled();
  await engine.stop();
  const file = new DatabaseSync(join(dataDir, 'engine.db'));
  file.exec(`UPDATE records SET normalized = substr(normalized, 1, 9) WHERE content LIKE '%"a"%';
    UPDATE records SET content = replace(replace(content, 'source', 'sou?ce'), 'address', 'add?ess'),
      normalized = replace(normalized, 'address', 'add?ess') WHERE content LIKE '%"b"%'`);
  file.close();
  engine = await RunningEngine.start({ dataDir });
  const { entityByRecord } = await engine.query(
    '{ entityByRecord(input: {id: "a"}) { entity { records { source address { city } normalized { firstName address { city } } } } } }',
  );
  const rest = { address: { city: null }, normalized: { firstName: 'anna', address: { city: null } } };
  expect(entityByRecord.entity.records).toEqual([
    { source: 'test', ...rest },
    { source: '', ...rest },
  ]);
});

it.runIf(process.platform === 'linux')('loses nothing either when the disk is full', async () => {
  const acknowledged = new Set<string>();
  const records = townspeople(3000).values();
  await engine.query(SUBMIT, { input: { records: [records.next().value] } });
  await engine.assembled();
  const limitFiles = (bytes: number) =>
    execFileSync('prlimit', ['--pid', String(engine.process.pid), `--fsize=${bytes}:`]);
  limitFiles(1000);
  await expect(engine.query(REMOVE, { input: { recordIDs: ['r0'] } })).rejects.toThrow("the change can't be stored: ");
  limitFiles(1_000_000);
  await submitAll(records, (id) => acknowledged.add(id));
  expect(records.next().done).toBe(false); // it has refused or ended in the middle
  await engine.stop();
  engine = await RunningEngine.start({ dataDir });
  await engine.assembled();
  await groupsOf(acknowledged);
});

describe.runIf(process.getuid?.() === 0)('on a small disk', () => {
  let disk: string;
  const mount = (folder: string) => {
    disk = folder;
    execFileSync('mount', ['-t', 'tmpfs', '-o', 'size=24m', 'tmpfs', disk]);
  };
  afterEach(async () => {
    await engine.stop();
    execFileSync('umount', ['--lazy', disk]);
  });

  /** Takes so many bytes of the disk, or all that are left. */
  function fill(name: string, bytes = Number.POSITIVE_INFINITY): void {
    const file = openSync(join(disk, name), 'w');
    try {
      for (let written = 0; written < bytes; written += 4096) writeSync(file, Buffer.alloc(4096));
    } catch (error) {
      expect(error).toMatchObject({ code: 'ENOSPC' });
    } finally {
      closeSync(file);
    }
  }

  it('deletes records when it is full, and takes new ones after that', async () => {
    await engine.stop();
    mount(dataDir);
    engine = await RunningEngine.start({ dataDir });
    const acknowledged = new Set<string>();
    await submitAll(townspeople(300).values(), (id) => acknowledged.add(id));
    await engine.assembled();
    fill('filling');

    const more = { records: [person('more')] };
    await expect(engine.query(SUBMIT, { input: more })).rejects.toThrow('full');
    for (const id of acknowledged) await engine.query(REMOVE, { input: { recordIDs: [id] } });
    await rm(join(dataDir, 'filling'));
    await expect.poll(() => engine.query(SUBMIT, { input: more })).toBeTruthy();
    await engine.assembled();
    expect(await groupsOf(['more'])).toEqual(new Set(['more']));
  });

  it('opens what an earlier version has left on a full one', async () => {
    await engine.stop();
    mount(dataDir);
    engine = await RunningEngine.start({ dataDir });
    await engine.query(SUBMIT, { input: { records: [person('a')] } });
    await engine.assembled();
    await engine.stop();
    const db = new DatabaseSync(join(dataDir, 'engine.db'));
    db.exec('PRAGMA user_version = 4');
    db.close();
    fill('filling');
    engine = await RunningEngine.start({ dataDir });
    expect(await groupsOf(['a'])).toEqual(new Set(['a']));
  });

  // In this process: the disk has to be full between two moments of the engine, however fast the machine is.
  it('links doubtful records that found it full as soon as there is room', async () => {
    const test = await TestEngine.start(await personRules());
    onTestFinished(() => test.remove());
    mount(test.dataDir);
    await test.restart();
    await test.send(person('first', { lastName: 'Zorn' }));
    fill('room', 2_000_000);
    fill('filling');
    await rm(join(disk, 'room'));
    const records = [
      // So many that they are an import.
      ...Array.from({ length: 50 }, (_, at) => person(`r${at}`, { firstName: 'Otto', lastName: `Name ${at}` })),
      person('a', { dateOfBirth: '1975-05-04', email: 'anna@example.com' }),
      person('b', { dateOfBirth: '1975-05-14', lastName: 'Bergr' }),
    ];
    stopClock();
    await Promise.all(records.map((record) => test.submit([record])));
    while (!test.find('b')) await new Promise(setImmediate);
    fill('room');
    await expect(test.assembled()).rejects.toThrow('the disk is full');
    expect(test.groups('a', 'b')).toEqual([['a'], ['b']]);
    await rm(join(disk, 'filling'));
    await expect.poll(() => test.assembled().catch(() => 'full')).toBeUndefined();
    expect(test.groups('a', 'b')).toEqual([['a', 'b']]);
  });
});

it.runIf(process.platform !== 'win32')(
  'ends when its file is deleted, instead of taking records for nothing',
  async () => {
    await engine.query(SUBMIT, { input: { records: townspeople(2) } });
    await engine.assembled();
    await rm(dataDir, { recursive: true });
    await engine.query(SUBMIT, { input: { records: townspeople(4).slice(2) } });
    await expect(engine.assembled()).rejects.toThrow();
    expect(await engine.stop()).toBe(1);
    expect(engine.errorOutput).toContain(dataDir);
    await mkdir(dataDir);
  },
);
