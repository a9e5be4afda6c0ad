/*
 * Runs small tab objects through workspaceStateSchema to pin down which stored states parse. Each
 * table row lists only the fields its case is about; the shared base adds a valid id and opening
 * time, so a refusal comes from the row's own fields.
 */
import { expect, it } from 'vitest';
import { workspaceStateSchema } from './workspace.ts';

const base = { id: 'tab-1', openedAt: 1_700_000_000_000 };
const listId = '7b0d6f3e-5a1c-4f0e-9d2b-3c4d5e6f7a8b';

it.each([
  ['a review of an external connection', { kind: 'review' }, true],
  ['a batch without its use case', { kind: 'batch', batchId: 'b1' }, false],
  ['a search without parameters', { kind: 'explore', params: null }, true],
  ['a recent search that is final', { kind: 'explore', recentSearch: { id: 'r1', final: true } }, true],
  ['a recent search that is "not final"', { kind: 'explore', recentSearch: { id: 'r1', final: false } }, false],
  ['a screening list', { kind: 'batch-search', listId, filePath: 'x'.repeat(4096) }, true],
  ['a screening list that is no list id', { kind: 'batch-search', listId: 'watchlist' }, false],
  ['a path that is too long', { kind: 'batch-search', filePath: 'x'.repeat(4097) }, false],
  ['an unknown kind', { kind: 'search' }, false],
])('a tab with %s', (_case, fields, passes) => {
  // The active id matches no tab here, and rows still pass: the schema does not tie activeTabId to
  // the list.
  const state = { tabs: [{ ...base, ...fields }], activeTabId: 'elsewhere' };
  expect(workspaceStateSchema.safeParse(state).success).toBe(passes);
});

it("drops another kind's fields and refuses a 21st tab", () => {
  const tab = { ...base, kind: 'entity', entityId: 'e1' };
  // The stray batchId is stripped, not refused, because an entity tab does not declare it; the
  // result equals the tab without it.
  expect(workspaceStateSchema.parse({ tabs: [{ ...tab, batchId: 'b1' }], activeTabId: null }).tabs).toEqual([tab]);
  const tabs = (count: number) => Array.from({ length: count }, (_, i) => ({ ...tab, id: `tab-${i}` }));
  expect(workspaceStateSchema.safeParse({ tabs: tabs(20), activeTabId: null }).success).toBe(true);
  expect(workspaceStateSchema.safeParse({ tabs: tabs(21), activeTabId: null }).success).toBe(false);
});
