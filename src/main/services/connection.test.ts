/*
 * Checks what the connection module reports for states in which nothing can be searched. `connect`
 * sets up a state, and the functions under test are then asked about it. The summary, the ready
 * profile id and the thrown message have to agree that nothing is ready.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { connectionInfo, getActiveConnection, readyProfileId, requireReadyConnection } from './connection.ts';
import { connect } from './test-connection.ts';

// Restores spied functions, so that no case inherits them from the one before.
afterEach(() => vi.restoreAllMocks());

const instance = {
  instanceId: 'abcdefgh',
  name: 'Cloud',
  apiUrl: 'https://x',
  origin: 'saas',
  hosting: 'managed',
} as const;

// Each row holds a title, the state, the expected part of the summary and the start of the error
// message. An external instance wins over a local engine even if that is ready, and its
// `connecting` is told as `starting`.
it.each<[string, Parameters<typeof connect>[0], object, RegExp]>([
  [
    'nothing',
    { activeId: null },
    { profileId: null, name: null, tags: [], schema: null, status: 'idle', ready: false, endpoint: null },
    /^No profile is active\. Activate one with/,
  ],
  ['a profile that is gone', { activeId: 'gone' }, { profileId: null, status: 'idle' }, /^No profile is active/],
  [
    'an engine that failed',
    { runtime: { status: 'failed', profileId: 'p', message: 'It ended', detail: 'why' } },
    { profileId: 'p', tags: ['local'], status: 'failed', ready: false, error: { message: 'It ended', detail: 'why' } },
    /^The Vandrel engine is not ready \(status: failed\)\./,
  ],
  [
    'an instance on its way, whatever runs here',
    {
      external: { status: 'connecting', instance },
      runtime: { status: 'ready', profileId: 'p', endpointUrl: 'http://x' },
    },
    {
      profileId: 'abcdefgh',
      name: 'Cloud',
      tags: ['managed', 'external'],
      schema: null,
      status: 'starting',
      endpoint: 'https://x',
    },
    /^No profile is ready — still connecting to Cloud\./,
  ],
  [
    'an instance that was never found',
    { external: { status: 'failed', error: { code: 'not-found', detail: 'no instance x' } } },
    { profileId: null, tags: ['external'], status: 'failed', error: { message: 'not-found', detail: 'no instance x' } },
    /^No profile is ready — connecting to the profile failed\./,
  ],
])('tells of %s', (_case, state, info, problem) => {
  connect(state);
  // A partial match: fields that a row leaves out aren't checked.
  expect(connectionInfo()).toMatchObject(info);
  expect(readyProfileId()).toBeNull();
  // Passed uncalled, since `toThrow` has to call it to catch the error.
  expect(requireReadyConnection).toThrow(problem);
});

it('never takes the engine of the profile before for that of the active one', () => {
  // The active profile is left at the default of `connect`, so the running engine belongs to
  // another one and its address must not show.
  connect({ runtime: { status: 'ready', profileId: 'before', endpointUrl: 'http://localhost:1/graphql' } });
  expect(getActiveConnection()).toMatchObject({ kind: 'local', ready: false, endpointUrl: null });
});
