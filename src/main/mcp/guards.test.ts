/*
 * Sets up a connection state with `connect` and then calls the guards directly, without a server
 * or an agent. The guards read the state anew at each call, so a test connects first, and a second
 * `connect` changes what the same guard answers. Much of what is checked is the wording of a
 * refusal, because that text tells the agent its next step.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { derive } from '../../shared/external-schema/test-instance.ts';
import type { ExternalState } from '../../shared/external-state.ts';
import { connect } from '../services/test-connection.ts';
import {
  profileSummary,
  refuseWhenExternal,
  refuseWithoutReviewQueue,
  requireActiveConnection,
  requireProfileIsActive,
  whileProfileIsActive,
} from './guards.ts';

// A spy set during one test must not answer for the next one.
afterEach(() => vi.restoreAllMocks());

const instance = { instanceId: 'u0123456789ab', name: 'Ours', apiUrl: 'http://x', origin: 'unmanaged' } as const;
/**
 * The schema has a `record` query and no review operations, so it connects as ready but gives
 * `refuseWithoutReviewQueue` a reason to throw.
 */
const withoutReview: ExternalState = {
  status: 'ready',
  instance,
  schema: derive('type Query { record: Record } type Record { id: ID! }'),
};

describe('an instance', () => {
  it('is refused by its name and tags, with the way out', () => {
    connect({ external: withoutReview });
    expect(() => refuseWhenExternal('it has none.')).toThrow(
      'Not available for "Ours" (tags: external): it has none. Activate a profile tagged `local` with vandrel_amblet_activate_profile to use this tool.',
    );
    expect(refuseWithoutReviewQueue).toThrow(
      /^Not available for "Ours" \(tags: external\): its Vandrel does not answer/,
    );
  });

  // A failed connection carries no instance and so no name, and the message falls back to "this
  // profile".
  it('that was never found is refused, too', () => {
    connect({ external: { status: 'failed', error: { code: 'not-found', detail: 'no instance x' } } });
    expect(() => refuseWhenExternal('it has none.')).toThrow('"this profile" (tags: external)');
  });

  // While it connects there is no schema yet, and the guard throws only when a schema is there and
  // lacks the review operations.
  it('is not said to lack a review queue while it connects', () => {
    connect({ external: { status: 'connecting', instance } });
    expect(refuseWithoutReviewQueue).not.toThrow();
  });
});

// These guards look at the kind of the connection, not at `ready`. The two bare calls are checks
// as well: a throw would fail the test.
it('lets a local profile pass while its engine starts', () => {
  connect({ runtime: { status: 'starting', profileId: 'p' } });
  expect(requireActiveConnection()).toMatchObject({ kind: 'local', ready: false });
  refuseWhenExternal('it has none.');
  refuseWithoutReviewQueue();
  expect([requireProfileIsActive(), requireProfileIsActive('p')]).toEqual(['p', 'p']);
  expect(() => requireProfileIsActive('other')).toThrow('Profile other is not the active profile (p).');
});

it('says what to do where nothing is active', () => {
  connect({ activeId: null });
  expect(requireActiveConnection).toThrow('Activate one with vandrel_amblet_activate_profile.');
  expect(() => requireProfileIsActive('p')).toThrow('Create one with vandrel_amblet_create_profile');
  expect(profileSummary()).toEqual({ profileId: null, name: null, tags: [], schema: null, ready: false });
});

it('lets nothing go on with another profile than it began with', () => {
  connect({ runtime: { status: 'starting', profileId: 'p' } });
  // The id is remembered here, at the call. The returned check compares it with the current one
  // each time, so it passes once and throws after the switch.
  const requireSameProfile = whileProfileIsActive();
  requireSameProfile();
  connect({ external: withoutReview });
  expect(requireSameProfile).toThrow('Another profile was activated meanwhile');
});
