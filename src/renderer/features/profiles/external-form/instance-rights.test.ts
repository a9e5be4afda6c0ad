/*
 * Checks instanceRights with one row for each kind of viewer and instance, comparing the granted
 * rights as a string. Each row names just what differs from a viewer without special rights and
 * from a plain instance.
 */
import { expect, it } from 'vitest';
import { type InstanceViewer, instanceRights } from './instance-rights.ts';

/**
 * Grants nothing by itself, but has the full UI, which is enough to rename where the role isn't
 * known.
 */
const nobody: InstanceViewer = { isPlatformAdmin: false, managesOwner: false, role: undefined, hasFullUi: true };
const reviewer = { role: 'REVIEWER', hasFullUi: false };
/**
 * Neither attached nor in an organization, which instanceRights takes as the viewer's own.
 */
const own = {};
const attached = { attached: true };
const ofOrganization = { organizationId: 'o-1' };

it.each([
  ['whoever owns it', own, {}, 'rename transfer'],
  ['a user, of an attached one', attached, {}, 'rename'],
  ['a platform administrator, of an attached one', attached, { isPlatformAdmin: true }, 'rename transfer'],
  [
    'an admin of its organization, whatever the role on it',
    ofOrganization,
    { ...reviewer, managesOwner: true },
    'rename transfer',
  ],
  ['a member whose role on it is not known', ofOrganization, {}, 'rename'],
  ['a reviewer', ofOrganization, reviewer, ''],
  ['somebody who only looks at data, with no known role on it', ofOrganization, { hasFullUi: false }, ''],
  ['a maintainer', ofOrganization, { role: 'MAINTAINER', hasFullUi: false }, 'rename'],
])('%s', (_case, instance, viewer, expected) => {
  const shown = { id: 'claimsdb', name: 'Claims', state: 'READY', apiUrl: '', ...instance };
  const { mayRename, mayTransfer } = instanceRights(shown, { ...nobody, ...viewer });
  // A right that isn't granted is false and filtered out, so no rights at all give an empty
  // string.
  expect([mayRename && 'rename', mayTransfer && 'transfer'].filter(Boolean).join(' ')).toBe(expected);
});
