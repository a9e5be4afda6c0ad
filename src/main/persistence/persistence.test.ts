/*
 * Runs the persistence methods against real JSON files, each in a temporary folder of its own.
 * Every test begins with `open`, which can first write a file in an older, newer or damaged shape,
 * and then works through the methods it returns. Some expectations look at what the methods
 * answer, others parse the file again through `onDisk`, because the two can differ. `batch` and
 * `entityTab` build the small records that several tests share.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import type { BatchHistoryEntry } from '../../shared/ipc-contracts/batches.ts';
import type { WorkspaceState, WorkspaceTab } from '../../shared/ipc-contracts/workspace.ts';
import { appDataDir } from '../app-data-dir.ts';
import { openStore } from '../store.ts';
import { createPersistence } from './index.ts';

/**
 * Without `stored` no file exists before the store opens, so the test begins from the defaults.
 * `onDisk` parses the file anew at each call, which lets a test compare its content before and
 * after a step.
 */
function open(stored?: object) {
  // `mkdtempSync` adds random characters to the prefix, so no two calls share a file. The parent
  // folder has to exist already.
  const file = join(mkdtempSync(join(appDataDir, 'settings-')), 'vandrel-amblet.json');
  if (stored) writeFileSync(file, JSON.stringify(stored));
  const store = openStore(file);
  return { ...createPersistence(() => store), file, onDisk: () => JSON.parse(readFileSync(file, 'utf8')) };
}

/**
 * The cast lets a test name only the fields it cares about. `counts` is spread last and therefore
 * overrides the zero in `totalRecords`.
 */
const batch = (profileId: string, id: string, counts: Partial<BatchHistoryEntry> = {}) =>
  ({ id, profileId, totalRecords: 0, ...counts }) as BatchHistoryEntry;
/**
 * The id follows the `entity:` pattern that the tests also expect from tabs converted out of the
 * older open-entities shape.
 */
const entityTab = (entityId: string): WorkspaceTab => ({
  id: `entity:${entityId}`,
  kind: 'entity',
  openedAt: 1,
  entityId,
});

it('files batches newest first, replaces them in place and counts the live records of the other profiles', () => {
  const settings = open();
  settings.saveBatch(batch('q', 'a', { totalRecords: 100 }));
  settings.saveBatch(batch('q', 'b', { totalRecords: 50, currentRecords: 20 }));
  settings.saveBatch(batch('p', 'c', { totalRecords: 7 }));
  // The second save of `a` changes its total to 101 but not its place, so `b` stays in front of
  // it.
  settings.saveBatch(batch('q', 'a', { totalRecords: 101 }));
  expect(settings.listBatches('q').map(({ id }) => id)).toEqual(['b', 'a']);
  // For `a` the total of 101 counts, as it has no `currentRecords`; for `b` the 20 live records
  // count instead of its total of 50. That makes 121 for `q`, while `p` has its own 7.
  expect([settings.sumRecordsExcept('p'), settings.sumRecordsForProfile('p')]).toEqual([121, 7]);

  const before = settings.onDisk();
  // Counts for a batch that is not in the list must neither create one nor alter the file.
  settings.patchBatchCounts('q', new Map([['gone', { duplicateGroups: 1, singletons: 1, currentRecords: 1 }]]));
  expect(settings.onDisk()).toEqual(before);
  // Now `a` has 30 live records in place of its total, and with the 20 of `b` the sum is 50.
  settings.patchBatchCounts('q', new Map([['a', { duplicateGroups: 1, singletons: 2, currentRecords: 30 }]]));
  expect(settings.sumRecordsExcept('p')).toBe(50);
});

it('knows that a cut-off import is whole once all its records are there', () => {
  const settings = open();
  // Two live records of three: whether an import is whole then depends on how many records failed.
  const counts = { duplicateGroups: 0, singletons: 2, currentRecords: 2 };
  const begun = { startedAt: 1, totalRecords: 3, recordsAdded: 0, recordsFailed: 0, importState: 'running' } as const;
  // Batch `a` reaches its total, with 2 live records and 1 failed making 3. Batch `b` has no
  // failed record and stays at 2 of 3.
  settings.saveBatch(batch('p', 'a', { ...begun, ...counts, recordsFailed: 1 }));
  settings.saveBatch(batch('p', 'b', begun));
  // Batch `a` already holds these very numbers, so the later call must settle its state although
  // no count changes.
  const count = () => settings.patchBatchCounts('p', new Map(['a', 'b'].map((id) => [id, counts])));
  count();
  // While an import is running, a count does not end it, not even for `a`, whose numbers add up.
  expect(settings.listBatches('p').map(({ importState }) => importState)).toEqual(['running', 'running']);
  // With `Infinity` both imports, which started at 1, are cut off; only after that can a count
  // declare one whole.
  settings.cutOffImports(Infinity);
  count();
  // The list is newest first, so the first answer belongs to `b`, still one record short, and the
  // second to `a`, whose state is gone.
  expect(settings.listBatches('p').map(({ importState }) => importState)).toEqual(['cut-off', undefined]);
});

it('knows what became of imports although that can not be written, and writes it with the next change', () => {
  const settings = open();
  // These saves also create the file, which the `rmSync` below needs, since it throws on a missing
  // path.
  for (const id of ['ended', 'left']) settings.saveBatch(batch('p', id, { importState: 'running', startedAt: 1 }));
  // Stands where the file has to be, as a full disk would.
  rmSync(settings.file);
  // A folder under the file's own name makes the next write fail on any system.
  mkdirSync(settings.file);
  const ended = batch('p', 'ended', { recordsAdded: 3 });
  // Holding a batch must not throw here, although the file can't be written; the cut-off after it
  // does throw.
  settings.holdBatch(ended);
  expect(() => settings.cutOffImports(Infinity)).toThrow();
  // `left` was saved last and so stands first. `ended` was replaced in its place by a record
  // without an import state, so the cut-off leaves it alone.
  const known = [batch('p', 'left', { importState: 'cut-off', startedAt: 1 }), ended];
  expect(settings.listBatches('p')).toEqual(known);
  // `recursive` is needed because a folder stands at this path now.
  rmSync(settings.file, { recursive: true });
  settings.saveBatch(batch('p', 'next'));
  // One successful save brings the held batch and the cut-off to disk together with the new batch.
  expect(settings.onDisk().batches.p).toEqual([batch('p', 'next'), ...known]);
});

it('remembers profiles, instances and organizations by their ids alone', () => {
  const settings = open({ profiles: [{ id: 'p', name: 'People', useCaseId: 'person', lastEndpoint: 'http://x' }] });
  // A port for an unknown profile is ignored; the list below still holds one profile.
  settings.updateProfilePort('unknown', 5000);
  settings.updateProfilePort('p', 5001);
  // The stored `lastEndpoint` is gone: setting the port also drops that older field.
  expect(settings.listProfiles()).toEqual([{ id: 'p', name: 'People', useCaseId: 'person', port: 5001 }]);
  // Written and read in different letter case, the address has to lead to the same entry, and
  // clearing it in a third spelling has to remove that entry.
  settings.setActiveOrganizationId('Anna@Example.org', 'org');
  expect(settings.getActiveOrganizationId('anna@example.ORG')).toBe('org');
  settings.setActiveOrganizationId('anna@example.org', null);
  expect(settings.getActiveOrganizationId('Anna@Example.org')).toBeNull();
  // Every plain object inherits a property named `constructor`, so a lookup that didn't check for
  // own entries would answer a function here.
  expect(settings.getExternalFieldRoles('constructor')).toBeNull();
  const installationId = settings.getInstallationId();
  expect(settings.getInstallationId()).toBe(installationId);
});

it('reads the shapes of older versions', () => {
  // With its params, this search becomes an explore tab. The one in `empty` has none and is
  // dropped.
  const search = { id: 'search:abc', kind: 'search', openedAt: 2, params: { lastName: 'Berg' } };
  const settings = open({
    externalGoldenFields: { inst: ['email', 3, 'phone'] },
    recentEntities: { one: { entityId: 'e', openedAt: 1 }, bad: 'text' },
    openEntities: { old: { openIds: ['a', 'b'], activeId: 'b', meta: { b: { type: 'company', name: 'B' } } } },
    workspaces: {
      mixed: {
        tabs: [
          { id: 'explore:1', kind: 'explore', openedAt: 1 },
          search,
          { id: 'external-search:x', kind: 'external-search', openedAt: 3 },
          { id: 'later:1', kind: 'of a later version', openedAt: 4 },
        ],
        activeTabId: 'search:abc',
      },
      empty: { tabs: [{ id: 'search:y', kind: 'search', openedAt: 3 }], activeTabId: 'search:y' },
    },
    diagramHeights: 'no map',
    tableColumnsHidden: { key: 3 },
  });
  // The older shape was a bare list of hidden fields; entries that are not text, such as the 3,
  // are left out.
  expect(settings.getExternalGoldenFields('inst')).toEqual({ hidden: ['email', 'phone'] });
  expect(settings.getExternalGoldenFields('other')).toEqual({});
  expect(settings.listRecentEntities('one')).toEqual([{ entityId: 'e', openedAt: 1 }]);
  // A text where a list belongs reads as an empty list instead of throwing.
  expect(settings.listRecentEntities('bad')).toEqual([]);
  const opened = settings.getWorkspace('old');
  expect(opened?.activeTabId).toBe('entity:b');
  // The older shape holds no times, so they are made while reading. Only their distance from the
  // first tab can be checked: 0 and 1.
  expect(opened?.tabs.map(({ openedAt }) => openedAt - (opened.tabs[0]?.openedAt ?? 0))).toEqual([0, 1]);
  // Without `meta`, as for `a`, the use case falls back to `person`; for `b` it comes from the
  // stored type.
  expect(opened?.tabs).toMatchObject([{ useCaseId: 'person' }, { useCaseId: 'company', name: 'B' }]);
  // The id changes its prefix from `search:` to `explore:`, and the active tab has to follow it.
  // The external search and the unknown kind are dropped.
  expect(settings.getWorkspace('mixed')).toEqual({
    tabs: [
      { id: 'explore:1', kind: 'explore', openedAt: 1 },
      { id: 'explore:abc', kind: 'explore', openedAt: 2, params: { lastName: 'Berg' } },
    ],
    activeTabId: 'explore:abc',
  });
  // Once the only tab is dropped, no active tab may be left pointing at it.
  expect(settings.getWorkspace('empty')).toEqual({ tabs: [], activeTabId: null });
  expect(settings.getDiagramHeights()).toEqual({});
  expect(settings.getTableColumnsHidden('key')).toEqual({});
});

it('reads choices of a newer version as the usual ones, and leaves them in the file', () => {
  const settings = open({ locale: 'fr', theme: 'sepia' });
  expect([settings.getLocale(), settings.getTheme()]).toEqual(['system', 'light']);
  // Any write will do here: it shows that saving one setting does not replace the unknown choices
  // with the defaults that were read.
  settings.setAutoHideUI(true);
  // The file holds just what was stored or set; the other defaults are not written out.
  expect(settings.onDisk()).toEqual({ locale: 'fr', theme: 'sepia', autoHideUI: true });
});

it('stores only the tabs that survive a restart, and answers all of them', () => {
  const settings = open();
  // Only `entity:e` and `z` are expected back: `s`, `x`, `y` and `d` do not outlive a restart.
  const state: WorkspaceState = {
    tabs: [
      entityTab('e'),
      { id: 's', kind: 'batch-search', openedAt: 1 },
      { id: 'x', kind: 'explore', openedAt: 1, params: null },
      { id: 'y', kind: 'explore', openedAt: 1, params: {}, query: 'Anna Berg' },
      { id: 'z', kind: 'explore', openedAt: 1, params: { lastName: 'Berg' } },
      { id: 'd', kind: 'external-datasets', openedAt: 1, instanceId: 'i', preview: true },
    ],
    activeTabId: 's',
  };
  // `toBe` checks for the very same object, so the page keeps the tabs that are not stored.
  expect(settings.setWorkspace('key', state)).toBe(state);
  // The active tab `s` is not stored, so `entity:e` becomes the active one.
  expect(settings.getWorkspace('key')).toEqual({ tabs: [state.tabs[0], state.tabs[4]], activeTabId: 'entity:e' });
});

// Each row holds a title, the rewrites and the ids expected afterwards. The list before each case
// is A, B, C, with A the newest.
it.each([
  ['the survivor takes the place of the newest', [{ from: ['A'], to: 'C' }], ['C', 'B']],
  ['deleted entities go', [{ from: ['B'], to: null }], ['A', 'C']],
  [
    'the later of two targets counts',
    [
      { from: ['A'], to: 'X' },
      { from: ['A'], to: 'Y' },
    ],
    ['Y', 'B', 'C'],
  ],
  ['nothing to rewrite', [], ['A', 'B', 'C']],
])('follows merged and deleted entities: %s', (_case, rewrites, expected) => {
  const settings = open();
  // Saved in the order C, B, A, as each save goes to the front. All times are equal, so the places
  // come from the order of saving.
  for (const entityId of ['C', 'B', 'A']) settings.setRecentEntity('key', { entityId, openedAt: 1 });
  settings.applyEntityRewrites('key', rewrites);
  expect(settings.listRecentEntities('key').map(({ entityId }) => entityId)).toEqual(expected);
});

it('bounds and cleans lists and sizes', () => {
  const settings = open();
  // Twelve entries go in and ten stay, 11 down to 2. Opening 5 again moves it to the front without
  // pushing another one out.
  for (let id = 0; id < 12; id++) settings.setRecentEntity('key', { entityId: `${id}`, openedAt: id });
  settings.setRecentEntity('key', { entityId: '5', openedAt: 20 });
  expect(
    settings
      .listRecentEntities('key')
      .map(({ entityId }) => entityId)
      .join(),
  ).toBe('5,11,10,9,8,7,6,4,3,2');

  // Widths are rounded, and a width of 0 is dropped instead of stored.
  expect(settings.setTableColumnWidths('key', 'records', { a: 120.4, b: 0, c: 300 })).toEqual({
    records: { a: 120, c: 300 },
  });
  expect(settings.setTableColumnOrder('key', 'records', ['x', '', 'y', 'x'])).toEqual({ records: ['x', 'y'] });
  // `map` calls the method detached from `settings` and passes it an index as well, so it may rely
  // neither on `this` nor on further arguments. 5 and 95 are moved to the limits, 37.5 is kept
  // unrounded.
  expect([5, 95, 37.5].map(settings.setGqlVarsHeight)).toEqual([12, 80, 37.5]);
  expect(settings.setDiagramHeight('map', 240.5)).toEqual({ map: 241 });
  // A height of 0 removes the entry, so the diagram has no stored height any more.
  expect(settings.setDiagramHeight('map', 0)).toEqual({});

  const entry = { hid: 'h', op: 'A', status: 200, ms: 1, error: false, time: '', query: '', vars: '', resultText: '' };
  // A result text of this length is not kept: the entry is stored with an empty text.
  const answered = { ...entry, resultText: 'x'.repeat(100_001) };
  expect(settings.addGqlHistory('key', answered)).toEqual([entry]);
  const upload = { ...entry, query: 'mutation A { a }', vars: 'x'.repeat(100_001) };
  // Variables that are too long are emptied, too, and the entry is then marked as partial. The
  // newest entry stands at index 0.
  expect(settings.addGqlHistory('key', upload)[0]).toEqual({ ...upload, vars: '', isPartial: true });
});

it('gives the console only the saved queries that it can show, and keeps the others', () => {
  const query = { id: 'q', name: 'Query 1', op: 'A', query: '{ a }', vars: '', timestamp: 1 };
  // The name is an object where a text belongs, so this query can't be listed.
  const damaged = { ...query, id: 'd', name: { first: 'Query' } };
  const settings = open({ gqlSavedQueries: { key: [damaged] } });
  expect(settings.listGqlSaved('key')).toEqual([]);
  expect(settings.saveGqlQuery('key', query)).toEqual([query]);
  // The new query goes in front, and the damaged one is still in the file although `listGqlSaved`
  // leaves it out.
  expect(settings.onDisk().gqlSavedQueries).toEqual({ key: [query, damaged] });
});

it('clears what a removed connection leaves behind, and nothing else', () => {
  const settings = open();
  settings.setWorkspace('saas:i', { tabs: [entityTab('e')], activeTabId: null });
  settings.setWorkspace('other', { tabs: [entityTab('e')], activeTabId: null });
  settings.saveTemplate({ id: 't1', name: 'T', useCaseId: 'saas:i', columnMapping: {} });
  settings.saveTemplate({ id: 't2', name: 'T', useCaseId: 'person', columnMapping: {} });
  // Stored under the instance id `i`, not under the connection key `saas:i`, which is why it
  // outlives the clearing below.
  settings.setExternalGoldenFields('i', { labelCount: 1 });
  settings.clearProfileData('saas:i');
  expect(settings.getWorkspace('saas:i')).toBeNull();
  expect(settings.getWorkspace('other')).not.toBeNull();
  expect([settings.listTemplates('saas:i').length, settings.listTemplates('person').length]).toEqual([0, 1]);
  expect(settings.getExternalGoldenFields('i')).toEqual({ labelCount: 1 });
});
