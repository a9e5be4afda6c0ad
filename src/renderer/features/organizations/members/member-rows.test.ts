/*
 * Checks that buildMemberRows gives members and invitations distinct row ids and the right tags,
 * including for missing emails, a missing account and no invitations.
 */
import { expect, it } from 'vitest';
import type { SaasOrganizationMember } from '../../../../shared/saas-organization.ts';
import { buildMemberRows } from './member-rows.ts';

/**
 * The cast lets the fixture leave out the fields that the checks don't look at.
 */
const member = (id: string, email: string | null, external = false) =>
  ({ id, email, external, name: null, role: 'VIEWER' }) as SaasOrganizationMember;

it('tells the own row, guests and invitations apart', () => {
  // A member and an invitation share the id 'ida' on purpose: only the prefix keeps their rows
  // apart.
  const people = {
    members: [member('ida', 'Ida@Nordhaf.example', true), member('bram', 'bram@nordhaf.example'), member('old', null)],
    invitations: [{ id: 'ida', email: 'clara@winter.example', invited: '2026-12-21' }],
  };
  const rows = buildMemberRows(people, 'ida@nordhaf.EXAMPLE');
  expect(rows.map(({ id, userId, tags }) => [id, userId, tags])).toEqual([
    ['ida', 'ida', ['you', 'external']],
    ['bram', 'bram', []],
    ['old', 'old', []],
    ['invitation:ida', 'ida', ['invited']],
  ]);
  // Without an account, the member whose email is null must not count as the user's own.
  expect(buildMemberRows({ ...people, invitations: null }, null).flatMap(({ tags }) => tags)).toEqual(['external']);
});
