/*
 * Checks which owners are offered for a profile, which found accounts can be chosen, and how the
 * filter text matches. The first two tests share one source and override single fields of it.
 * Organizations use their id as name, so the expected labels can be read as ids.
 */
import { expect, it } from 'vitest';
import type { SaasOrganization, SaasOrganizationMember } from '../../../../shared/saas-organization.ts';
import { buildTransferTargets, canTransferToUser, foundTargets, matchesTarget } from './transfer-targets.ts';

/**
 * Only the fields that the code reads are filled in, hence the cast. The second domain is there to
 * show that the search goes beyond the first.
 */
const organization = (id: string, viewerRole: string | null) =>
  ({ id, name: id, domains: [`${id}.example`, 'mail.example'], viewerRole }) as SaasOrganization;
const source = {
  ownerOrganizationId: 'nordhaf',
  organizations: [
    organization('nordhaf', 'ADMIN'),
    organization('winter', 'ANALYST'),
    organization('kestrel', 'REVIEWER'),
    organization('fjordmark', 'STEWARD'),
    organization('brannick', null),
  ],
  members: [
    { id: 'u-priya', name: 'Priya', email: 'priya@nordhaf.example' },
    { id: 'u-bram', name: null, email: 'bram@nordhaf.example' },
  ] as SaasOrganizationMember[],
  isPlatformAdmin: false,
};
const labels = (targets: { label: string }[]) => targets.map(({ label }) => label);

it('offers organizations that the user may bring something into, and the members of the owner', () => {
  const { organizations, members } = buildTransferTargets(source);
  // "nordhaf" is missing as the present owner despite the ADMIN role, "kestrel" because REVIEWER
  // ranks too low, and "brannick" because the user has no role there. The rest is sorted by name,
  // not in the order given.
  expect(labels(organizations)).toEqual(['fjordmark', 'winter']);
  // Without a name, the address becomes the label and the hint stays null. The order also shows
  // that case doesn't decide: by character codes, "P" would come before "b".
  expect(members.map(({ label, hint }) => [label, hint])).toEqual([
    ['bram@nordhaf.example', null],
    ['Priya', 'priya@nordhaf.example'],
  ]);
  const forAdmin = buildTransferTargets({ ...source, isPlatformAdmin: true });
  // A platform administrator needs no role, so "kestrel" and "brannick" join in; the present owner
  // still stays out.
  expect(labels(forAdmin.organizations)).toEqual(['brannick', 'fjordmark', 'kestrel', 'winter']);
  expect(buildTransferTargets({ ...source, ownerOrganizationId: null }).members).toEqual([]);
});

it('lists a found account once, and lets only platform administrators choose a stranger', () => {
  const { members } = buildTransferTargets(source);
  const users = ['u-priya', 'u-clara'].map((id) => ({ id, name: id, email: '' }));
  // "u-priya" is already listed as a member and is dropped.
  expect(labels(foundTargets(users, members))).toEqual(['u-clara']);
  expect(canTransferToUser('u-clara', source)).toBe(false);
  expect(canTransferToUser('u-clara', { ...source, isPlatformAdmin: true })).toBe(true);
});

it.each([
  ['', true],
  [' WINT', true],
  ['mail.ex', true],
  ['priya', false],
])('finds an organization by its name and each of its domains: %j', (text, expected) => {
  const [winter] = buildTransferTargets({ ...source, organizations: [organization('winter', 'ADMIN')] }).organizations;
  expect(matchesTarget(winter!, text)).toBe(expected);
});
