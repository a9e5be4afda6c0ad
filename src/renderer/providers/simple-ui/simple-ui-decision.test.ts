/*
 * Checks which accounts get the reduced interface and which profiles they are given. The table
 * runs `decideSimpleUi` over combinations of local profiles and roles; the last test looks at the
 * lists and the map.
 */
import { expect, it } from 'vitest';
import { decideSimpleUi } from './simple-ui-decision.ts';

const profile = (instanceId: string, role: string | null, isDeployed = true) => ({ instanceId, role, isDeployed });

// One local profile is enough for the full interface, even beside a VIEWER role. Null roles don't
// count.
it.each([
  ['nobody is signed in', 0, [], [], 'full'],
  ['a local profile', 1, ['VIEWER'], [], 'full'],
  ['a viewer', 0, ['VIEWER', null], [], 'simple'],
  ['a reviewer of one profile', 0, [null], [profile('a', 'REVIEWER')], 'reviewer'],
  ['an analyst of one profile', 0, ['VIEWER'], [profile('a', 'ANALYST')], 'full'],
  ['a role of a later version', 0, ['AUDITOR'], [], 'full'],
])('%s', (_case, localProfileCount, organizationRoles, profileRoles, expected) => {
  const { simple, reviewer } = decideSimpleUi({ localProfileCount, organizationRoles, profileRoles });
  expect(simple ? (reviewer ? 'reviewer' : 'simple') : 'full').toBe(expected);
});

it('names each assigned profile once', () => {
  // Profile b comes twice, first without a role: its id is listed once, and the map takes REVIEWER
  // from the second entry.
  const profileRoles = [profile('a', 'VIEWER', false), profile('b', null), profile('b', 'REVIEWER')];
  expect(decideSimpleUi({ localProfileCount: 0, organizationRoles: [], profileRoles })).toMatchObject({
    assignedProfileIds: ['a', 'b'],
    connectableProfileIds: ['b'],
    roleByProfileId: new Map([
      ['a', 'VIEWER'],
      ['b', 'REVIEWER'],
    ]),
  });
});
