/*
 * Calls the registered handlers by name, as a page would, and checks answers, refusals and stored
 * effects. Arguments pass the registry's checks first, so the tables show both which input is
 * repaired and which is rejected. The registry and the persistence behind it are shared by the
 * tests, so a row or test can see what an earlier one stored.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import { channelOf } from '../../shared/bridge/channel-names.ts';
import type { RequestName } from '../../shared/channels.ts';
import { provideDesktop } from '../desktop.ts';
import type { Shell } from '../shell/shell.ts';
import { registerAllIpcHandlers } from './index.ts';
import { HandlerRegistry } from './registry.ts';

const registry = new HandlerRegistry();
beforeAll(() => registerAllIpcHandlers(registry));
const call = (name: RequestName, ...args: unknown[]) => registry.answer(channelOf(name), args);

// The rows build on each other: the second tableColumns row still expects the profiles columns
// stored by the first. Odd input is repaired here. Of the widths, 120.6 is rounded to 121 and '80'
// becomes 80, while 0, -5 and 'wide' are dropped. A column order loses its empty and repeated
// names, and a vars height of 5 is raised to 12.
it.each<[RequestName, unknown[], unknown]>([
  ['theme.set', ['dark'], 'dark'],
  ['tableColumns.set', ['app', 'profiles', ['note', 3]], { profiles: ['note', '3'] }],
  ['tableColumns.set', ['app', 'exports', 'everything'], { profiles: ['note', '3'], exports: [] }],
  [
    'tableColumnWidths.set',
    ['p1', 'records', { name: 120.6, city: '80', note: 0, size: -5, kind: 'wide' }],
    { records: { name: 121, city: 80 } },
  ],
  ['tableColumnOrder.set', ['p1', 'records', ['city', '', 'name', 'city']], { records: ['city', 'name'] }],
  ['diagramHeights.set', ['radar', 412.6], { radar: 413 }],
  ['diagramHeights.set', ['radar', null], {}],
  ['applyFilterToDiagrams.get', ['p1'], true],
  ['applyFilterToDiagrams.set', ['p1', 0], false],
  ['fingerprintAxes.get', ['p1'], null],
  ['gqlConsole.setVarsHeight', [5], 12],
  ['recentEntity.set', ['p1', null], null],
  ['review.removeLock', ['p1', 'case-1'], []],
])('%s(%j)', async (name, args, answer) => {
  expect(await call(name, ...args)).toEqual(answer);
});

// These arguments are refused instead of repaired: 'Dark' is not lowered to 'dark', the text
// 'true' is no boolean, and 2.5 is no count.
it.each<[RequestName, unknown[], RegExp]>([
  ['theme.set', ['Dark'], /Invalid option/],
  ['autoHideUI.set', ['true'], /expected boolean/],
  ['recents.setResultCount', ['p1', 'r1', 2.5], /^recents.setResultCount expects a count$/],
  ['templates.list', [''], /Too small/],
  ['workspaces.set', ['p1', { tabs: [] }], /^activeTabId: /],
])('%s(%j) is refused', async (name, args, message) => {
  await expect(call(name, ...args)).rejects.toThrow(message);
});

it('keeps a template under its id', async () => {
  const draft = { name: 'CRM export', useCaseId: 'person', columnMapping: { Mail: 'email' } };
  // The draft has no id; the answer to the first save brings it.
  const saved = (await call('templates.save', draft)) as { id: string };
  const renamed = { ...saved, name: 'CRM' };
  // Saving again under the same id replaces the template, so the list below holds one entry, not
  // two.
  await call('templates.save', renamed);
  expect(await call('templates.list', 'person')).toEqual([renamed]);
  await call('templates.remove', saved.id);
  expect(await call('templates.list', 'person')).toEqual([]);
});

it('lifts a search that was made before', async () => {
  const search = { params: { name: 'Ada', city: 'Bern' }, label: 'Ada, Bern' };
  const first = (await call('recents.save', 'p1', search)) as { id: string };
  await call('recents.setResultCount', 'p1', first.id, 7);
  await call('recents.save', 'p1', { params: { name: 'Bob' }, label: 'Bob' });
  // The same params in another key order count as the same search. It moves ahead of Bob and keeps
  // its first id and its count of 7.
  await call('recents.save', 'p1', { ...search, params: { city: 'Bern', name: 'Ada' } });
  expect(await call('recents.list', 'p1')).toMatchObject([{ id: first.id, resultCount: 7 }, { label: 'Bob' }]);
});

it('tells what the program is and under which terms it may be used', async () => {
  // The test run does not count as a development build, so isPackaged is true.
  expect(await call('app.getInfo')).toEqual({ version: expect.stringMatching(/^\d+\.\d+\.\d+$/), isPackaged: true });
  expect(await call('legal.getEula')).toMatch('LICENSE AGREEMENT');
  // As a path segment, '..' would lead out to the parent directory.
  await expect(call('app.defaultDataDir', '..')).rejects.toThrow('not a folder name');
});

it('copies an image, or says which call could not', async () => {
  const clipboard = { writeText: vi.fn(), writeImage: vi.fn() };
  provideDesktop({ clipboard } as unknown as Shell);
  const image = Uint8Array.of(1, 2, 3);
  // The call passes two positional arguments; the handler receives them as one object with mime
  // and data.
  await call('clipboard.writeImage', 'image/png', image);
  expect(clipboard.writeImage).toHaveBeenCalledWith(image);
  // Fails once only. The message must name both the call and the MIME type ahead of the first
  // error's text.
  clipboard.writeImage.mockRejectedValueOnce(new Error('No window is open.'));
  await expect(call('clipboard.writeImage', 'image/png', image)).rejects.toThrow(
    'clipboard.writeImage (image/png): No window is open.',
  );
  await expect(call('clipboard.writeImage', 'image/png', 'abc')).rejects.toThrow('data must be a byte array');
});
