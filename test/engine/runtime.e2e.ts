/*
 * Runs real engines through `VandrelRuntime` and compares the states it returns and emits with the
 * processes that `ps` shows. `openRuntime` makes a runtime, logs its states as short strings and
 * puts it in `runtimes`, which is emptied and shut down after each test, so no engine outlives its
 * test. Failures are provoked from outside: by other launch paths, shell scripts in the engine's
 * place, signals, a taken port or a `writeFile` that rejects. Engines are found by the beginning
 * of their profile's folder, so ids that run side by side must differ from the start.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { chmodSync, rmSync, writeFileSync } from 'node:fs';
import fs from 'node:fs/promises';
import { syncBuiltinESMExports } from 'node:module';
import { createServer } from 'node:net';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { afterEach, expect, it, vi } from 'vitest';
import { appDataDir } from '../../src/main/app-data-dir.ts';
import { httpQueryCore } from '../../src/main/vandrel/http-query.ts';
import { type LaunchPaths, resolveLaunchPaths } from '../../src/main/vandrel/launch-paths.ts';
import { defaultDataDir } from '../../src/main/vandrel/profile-dirs.ts';
import { VandrelRuntime } from '../../src/main/vandrel/runtime.ts';
import type { Profile, RuntimeState } from '../../src/shared/ipc-contracts/profiles.ts';
import { freePort } from '../free-port.ts';
import { hasIpv6 } from '../has-ipv6.ts';
import { runningEngines } from './running-engines.ts';

const people = (id: string, more: Partial<Profile> = {}): Profile => ({ id, name: id, useCaseId: 'person', ...more });

/**
 * Emptied with `splice` when its runtimes are shut down, so none is shut down again after a later
 * test.
 */
const runtimes: VandrelRuntime[] = [];
/** Each test runs an engine of its own; `paths` replaces shipped files. */
function openRuntime(paths: Partial<LaunchPaths> = {}): { runtime: VandrelRuntime; states: string[] } {
  // The overrides are spread last: `{ configExists: false }` changes that one answer and leaves
  // the others as resolved for the use case.
  const runtime = new VandrelRuntime((useCase) => ({ ...resolveLaunchPaths(useCase), ...paths }));
  const states: string[] = [];
  // `idle` carries no profile id and is logged bare, the others with their id, as in `ready
  // crash`.
  runtime.on('change', (state) =>
    states.push('profileId' in state ? `${state.status} ${state.profileId}` : state.status),
  );
  // Listed before anything is activated, so the engine of a test that fails halfway is shut down
  // too.
  runtimes.push(runtime);
  return { runtime, states };
}

afterEach(() => Promise.all(runtimes.splice(0).map((runtime) => runtime.shutdown())));

/**
 * Sees only a change that comes after the call. One emitted earlier is missed, and the promise
 * then waits for the next.
 */
async function nextState(runtime: VandrelRuntime): Promise<RuntimeState> {
  const [state] = await once(runtime, 'change');
  return state;
}

it('starts an engine that answers, tells when it dies, and starts it again', async () => {
  const { runtime, states } = openRuntime();
  const profile = people('crash');
  const state = await runtime.activate(profile);
  if (state.status !== 'ready') throw new Error(JSON.stringify(state));
  expect(await httpQueryCore(state.endpointUrl, '{ __typename }')).toEqual({ __typename: 'Query' });

  const [pid] = runningEngines('crash');
  // The end of the process is reported in a later turn of the event loop, so the listener that
  // `nextState` sets right after the kill is in time.
  process.kill(pid!, 'SIGKILL');
  expect(await nextState(runtime)).toEqual({
    status: 'failed',
    profileId: 'crash',
    message: 'Vandrel exited unexpectedly (code SIGKILL)',
    wasReady: true,
  });

  expect(await runtime.activate(profile)).toMatchObject({ status: 'ready' });
  await runtime.deactivate();
  // The two states of the first start are cut off. The second start passes through `stopping` and
  // `idle` even though the engine is already dead.
  expect(states.slice(2)).toEqual([
    'failed crash',
    'stopping crash',
    'idle',
    'starting crash',
    'ready crash',
    'stopping crash',
    'idle',
  ]);
});

it('starts again at once after a kill of the program, also of one that was starting its engine', async () => {
  const port = await freePort();
  const profile = people('killed', { port });
  const runtimeModule = join(import.meta.dirname, '../../src/main/vandrel/runtime.ts');
  // A program of its own, because the kill must hit the process that owns the runtime. It prints
  // only when `activate` has settled, which is the sign for the `ready` round.
  const program = `const { vandrelRuntime } = await import(${JSON.stringify(runtimeModule)});
    console.log((await vandrelRuntime.activate(${JSON.stringify(profile)})).status);`;
  for (const moment of ['starting', 'ready']) {
    const killed = spawn(process.execPath, ['--input-type=module', '--eval', program], { stdio: 'pipe' });
    if (moment === 'ready') await once(killed.stdout, 'data');
    while (runningEngines('killed').length === 0) await sleep(10);
    killed.kill('SIGKILL');
    // The port is fixed, so this start succeeds only once the engine of the killed program has let
    // go of it.
    expect(await openRuntime().runtime.activate(profile)).toMatchObject({ status: 'ready' });
    // The other one lets go of its records a moment before it is gone.
    await expect.poll(() => runningEngines('killed')).toHaveLength(1);
    // Both rounds use the same profile and port, so the engine of the first must be gone before
    // the second.
    await Promise.all(runtimes.splice(0).map((runtime) => runtime.shutdown()));
  }
});

it('runs one engine, the one wanted last, however fast it is asked', async () => {
  const { runtime, states } = openRuntime();
  const requests = ['a', 'b', 'a', 'b', 'a'].map((id) => runtime.activate(people(`fast-${id}`)));
  const outcomes = await Promise.all(requests);
  // A set keeps objects apart by identity and its size counts here, so all five promises must give
  // one and the same state object.
  expect(new Set(outcomes)).toEqual(new Set([runtime.getState()]));
  expect(runtime.getState()).toMatchObject({ status: 'ready', profileId: 'fast-a' });
  expect(runningEngines('fast-')).toHaveLength(1);

  const starting = runtime.activate(people('fast-b'));
  // Waits until the start is under way, so that `deactivate` interrupts it. It takes a loop,
  // because the engine of `fast-a` is stopped first.
  while (states.at(-1) !== 'starting fast-b') await nextState(runtime);
  await runtime.deactivate();
  expect(await starting).toEqual({ status: 'idle' });
  expect(runningEngines('fast-')).toEqual([]);

  await runtime.shutdown();
  expect(await runtime.activate(people('fast-a'))).toEqual({ status: 'idle' });
});

it.each(hasIpv6 ? ['127.0.0.1', '::1'] : ['127.0.0.1'])(
  'leaves a port alone that another program holds on %s',
  async (host) => {
    const other = createServer().listen(0, host);
    await once(other, 'listening');
    const { port } = other.address() as { port: number };
    const { runtime } = openRuntime();
    // The failure names `port`, so the profile's own port counts before the one in `lastEndpoint`,
    // here 1.
    const profile = people('taken', { port, lastEndpoint: 'http://localhost:1/graphql' });
    expect(await runtime.activate(profile)).toEqual({
      status: 'failed',
      profileId: 'taken',
      message: `Port ${port} is already in use by another application.`,
      kind: 'port-conflict',
      port,
    });
    // The other server still listens, so only a port other than the profile's can make this one
    // ready.
    expect(await runtime.activate(profile, 0, { freshPort: true })).toMatchObject({ status: 'ready' });
    other.close();
  },
);

it('starts no engine on a port that nobody would ask', async () => {
  const { runtime } = openRuntime();
  const profile = people('unsafe', { port: 10_080 });
  expect(await runtime.activate(profile)).toEqual({
    status: 'failed',
    profileId: 'unsafe',
    message: 'No browser connects to port 10080. Give the profile another one.',
  });
  expect(await runtime.activate(profile, 0, { freshPort: true })).toMatchObject({ status: 'ready' });
});

it('never joins records by a rule that is switched off because the disk is full', async () => {
  const { runtime } = openRuntime();
  const activateOnFullDisk = async (profile: Profile) => {
    const error = new Error('ENOSPC: no space left on device, write');
    const writeFile = vi.spyOn(fs, 'writeFile').mockRejectedValue(error);
    // Modules that import `writeFile` by name see the spy only after this call, and the real
    // function again only after the second one below.
    syncBuiltinESMExports();
    try {
      return await runtime.activate(profile);
    } finally {
      writeFile.mockRestore();
      syncBuiltinESMExports();
    }
  };
  const profile = people('full', { disabledRules: { match: ['EMAIL'] } });
  // The profile needs a configuration without the rule. As that can't be written, the start fails
  // instead of going on with the rule.
  expect(await activateOnFullDisk(profile)).toMatchObject({ status: 'failed', kind: 'disk-full' });

  expect(await runtime.activate(profile)).toMatchObject({ status: 'ready' });
  // The copy of the last start says the same.
  expect(await activateOnFullDisk(profile)).toMatchObject({ status: 'ready' });
  expect(runtime.getConfigPath()).toBe(join(defaultDataDir('full'), 'rule-config.json'));
  // Another strategy needs another configuration, so the copy that served the start before no
  // longer fits and has to be written anew.
  const deferring = await activateOnFullDisk({ ...profile, joinStrategy: 'defer' });
  expect(deferring).toMatchObject({ status: 'failed', kind: 'disk-full' });
});

it('takes the port of an older stored endpoint', async () => {
  const port = await freePort();
  const endpointUrl = `http://localhost:${port}/graphql`;
  const { runtime } = openRuntime();
  expect(await runtime.activate(people('older', { lastEndpoint: endpointUrl }))).toMatchObject({ endpointUrl });
});

/**
 * Puts a shell script in the engine's place. Without the executable bits the system would refuse
 * to start it.
 */
function script(name: string, text: string): string {
  const file = join(appDataDir, name);
  writeFileSync(file, `#!/bin/sh\n${text}\n`);
  chmodSync(file, 0o755);
  return file;
}

// Paths come from functions, so scripts and damaged records are written when their test runs, not
// when the table is read. For the refusal the binary is a folder, which can't be executed.
it.each<[string, () => Partial<LaunchPaths>, object]>([
  ['no executable', () => ({ binaryExists: false }), { message: 'Vandrel binary not bundled yet', kind: 'no-engine' }],
  ['no configuration', () => ({ configExists: false }), { message: 'Vandrel config for "person" not found' }],
  ['a refusal of the system', () => ({ binary: appDataDir }), { message: expect.stringContaining('EACCES') }],
  [
    'an end with a reason',
    () => ({ binary: script('reason', 'echo "no such rule" >&2; exit 2') }),
    { message: 'Vandrel exited during startup (code 2)', detail: 'no such rule' },
  ],
  [
    'a port lost at the last moment',
    () => ({ binary: script('late', 'echo "listen tcp: BIND: Address already in use" >&2; exit 1') }),
    { kind: 'port-conflict', port: expect.any(Number) },
  ],
  [
    'damage to its records',
    () => {
      // The launch paths stay as shipped here, so it is the real engine that meets the broken
      // database.
      writeFileSync(join(defaultDataDir('failing'), 'engine.db'), 'no database'.repeat(99));
      return {};
    },
    { kind: 'damaged-records' },
  ],
])('fails with the reason after %s', async (_case, paths, reason) => {
  const { runtime } = openRuntime(paths());
  expect(await runtime.activate(people('failing'))).toMatchObject({
    status: 'failed',
    profileId: 'failing',
    ...reason,
  });
  await runtime.deactivate();
  expect(runtime.getState()).toEqual({ status: 'idle' });
});

it('takes another port when somebody was faster, unless the profile names one', async () => {
  const engine = resolveLaunchPaths('person').binary;
  const mark = join(appDataDir, 'was-slower');
  const refusal = 'echo "listen tcp: bind: address already in use" >&2; exit 1';
  // The first call leaves the mark and fails as if the port were taken; the next finds the mark
  // and becomes the real engine through `exec`.
  const binary = script('slower', `[ -e "${mark}" ] && exec "${engine}" "$@"; touch "${mark}"; ${refusal}`);
  const { runtime } = openRuntime({ binary });
  const port = await freePort();
  expect(await runtime.activate(people('slower', { port }))).toMatchObject({ kind: 'port-conflict', port });
  // Without the mark the script fails once more, so the profile without a port has to get past a
  // refusal.
  rmSync(mark);
  expect(await runtime.activate(people('slower'))).toMatchObject({ status: 'ready' });
});

it('tells the last words of an engine that ended by itself', async () => {
  const engine = resolveLaunchPaths('person').binary;
  // The shell stays the child of the runtime, with the engine in the background. On HUP it ends
  // the engine, writes a reason and exits with 1.
  const lines = [
    `VANDREL_PARENT_PID= "${engine}" "$@" &`,
    `trap 'kill $!; echo "disk is full" >&2; exit 1' HUP`,
    'wait',
  ];
  const { runtime } = openRuntime({ binary: script('full', lines.join('\n')) });
  expect(await runtime.activate(people('full'))).toMatchObject({ status: 'ready' });
  // Shell and engine both have the folder in their arguments. The shell was started first, so the
  // smaller id is taken as its own.
  process.kill(Math.min(...runningEngines('full')), 'SIGHUP');
  expect(await nextState(runtime)).toEqual({
    status: 'failed',
    profileId: 'full',
    message: 'Vandrel exited unexpectedly (code 1)',
    detail: 'disk is full',
    kind: 'disk-full',
    wasReady: true,
  });
});

it('kills an engine that does not end when asked', async () => {
  const { runtime } = openRuntime();
  await runtime.activate(people('stuck'));
  const [pid] = runningEngines('stuck');
  // A stopped process doesn't act on SIGTERM until it is continued, but SIGKILL ends it all the
  // same.
  process.kill(pid!, 'SIGSTOP');
  await runtime.deactivate();
  // Asked without polling: the engine must be gone by the time `deactivate` resolves.
  expect(runningEngines('stuck')).toEqual([]);
});
