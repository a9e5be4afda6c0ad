/*
 * Checks when the owner column is called for, and which columns and search fields each mode
 * offers, in their order.
 */
import { expect, it } from 'vitest';
import type { SaasOrganizationInstance } from '../../../../shared/saas-organization.ts';
import {
  buildOrganizationProfileColumns,
  organizationProfileFields,
  showsOwner,
} from './organization-profile-columns.tsx';

/**
 * Returns the key as its own translation; the assertions compare ids and don't depend on labels.
 */
const t = ((key: string) => key) as unknown as Parameters<typeof organizationProfileFields>[0];
/**
 * Fills in little more than the owner, which is all that showsOwner reads.
 */
const ownedBy = (id: string | null) =>
  ({ owner: id === null ? null : { id, label: id, type: 'USER' }, protected: false }) as SaasOrganizationInstance;

it.each([
  ['the organization itself or nobody', ['o-nordhaf', null], false],
  ['one of them somebody else', ['o-nordhaf', 'u-priya'], true],
])('names the owners when the profiles belong to %s: %s', (_case, owners, isShown) => {
  expect(showsOwner(owners.map(ownedBy), 'o-nordhaf')).toBe(isShown);
});

// The cases are opposite in all three flags. The first keeps all eight columns; the second drops
// owner, members, endpoint and id, and the id then leads the search fields.
it.each([
  [
    { manages: true, simple: false, withOwner: true },
    'name owner schema role members endpoint created id',
    'state tags',
  ],
  [{ manages: false, simple: true, withOwner: false }, 'name schema role created', 'id state tags'],
])('%j: an id that has no column can still be searched for', (shown, columns, fields) => {
  const ids = (all: { id: string }[]) => all.map(({ id }) => id).join(' ');
  expect(ids(buildOrganizationProfileColumns(t, String, shown))).toBe(columns);
  expect(ids(organizationProfileFields(t, shown))).toBe(fields);
});
