/*
 * Checks the names that paths and workspace tabs are counted under, above all where several
 * patterns look alike.
 */
import { expect, it } from 'vitest';
import type { WorkspaceTab } from '../../shared/ipc-contracts/workspace.ts';
import { derivePageName } from './page-name.ts';

/**
 * The cast lets a row give only the fields that matter to it.
 */
const explore = (fields: object) => ({ id: 'x', kind: 'explore', openedAt: 1, ...fields }) as WorkspaceTab;

// An empty params object still counts as a search, since only its presence is tested.
// "invitations/7" isn't taken for a member, because that pattern stops at a slash.
it.each([
  ['/organizations/members/invite', null, 'invite_member'],
  ['/organizations/members/7', null, 'member'],
  ['/organizations/members/invitations/7', null, 'invitation'],
  ['/instances/abc/export', null, 'export'],
  ['/nowhere', null, 'unknown'],
  ['/exploration', null, 'exploration'],
  ['/exploration', explore({}), 'explore'],
  ['/exploration', explore({ params: {} }), 'search'],
  ['/exploration', explore({ query: 'Berg' }), 'search'],
])('%s is %s', (path, tab, name) => {
  expect(derivePageName(path, tab)).toBe(name);
});
