/*
 * Tests the file calls through a real handler registry, with the desktop's dialogs and its
 * show-in-folder call mocked. The tests depend on order: the second uses the folder that the first
 * creates, and within the first each dialog's start depends on where the one before it ended.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it, vi } from 'vitest';
import { channelOf } from '../../shared/bridge/channel-names.ts';
import type { RequestName } from '../../shared/channels.ts';
import { provideDesktop } from '../desktop.ts';
import { initMainI18n } from '../i18n.ts';
import type { Shell } from '../shell/shell.ts';
import { registerFsHandlers } from './fs.ts';
import { HandlerRegistry } from './registry.ts';

const registry = new HandlerRegistry();
registerFsHandlers(registry);
const call = (name: RequestName, ...args: unknown[]) => registry.answer(channelOf(name), args);

const folder = join(process.env.VANDREL_USER_DATA!, 'files');
const open = vi.fn();
const chooseFolder = vi.fn();
const showItemInFolder = vi.fn();
// Only the parts of the shell that these handlers use are given, hence the cast.
provideDesktop({ dialogs: { open, folder: chooseFolder }, showItemInFolder } as unknown as Shell);

it('opens each dialog where the last one ended', async () => {
  await initMainI18n();
  mkdirSync(join(folder, 'exports'), { recursive: true });
  open.mockResolvedValue([join(folder, 'people.csv')]);
  expect(await call('fs.pickFile')).toBe(join(folder, 'people.csv'));
  expect(open.mock.lastCall?.[0].filters[0]).toEqual({
    name: 'Data Files',
    extensions: ['csv', 'tsv', 'xlsx', 'xls', 'json', 'jsonl'],
  });

  // The file picked above lay directly in folder, so this dialog has to start there.
  chooseFolder.mockResolvedValue(join(folder, 'exports'));
  expect(await call('fs.pickDirectory')).toBe(join(folder, 'exports'));
  expect(chooseFolder).toHaveBeenLastCalledWith({ title: 'Choose an Export Folder', startPath: folder });

  // The last dialog ended in exports, so this one must start there, although it is then cancelled
  // and answers null.
  open.mockResolvedValue(null);
  expect(await call('fs.pickFile')).toBeNull();
  expect(open).toHaveBeenLastCalledWith(expect.objectContaining({ startPath: join(folder, 'exports') }));
});

it('finds and shows only files that exist', async () => {
  writeFileSync(join(folder, 'a.csv'), '');
  expect(await call('fs.existingFiles', folder, ['b.csv', 'a.csv'])).toEqual(['a.csv']);
  // An empty dir is refused by the argument check, whose message begins with the field's name.
  await expect(call('fs.existingFiles', '', ['a.csv'])).rejects.toThrow(/^dir: /);

  // A missing file, a relative path and an existing absolute path: only the last may reach the
  // desktop.
  for (const path of [join(folder, 'b.csv'), 'a.csv', join(folder, 'a.csv')]) await call('fs.showItemInFolder', path);
  expect(showItemInFolder.mock.calls).toEqual([[join(folder, 'a.csv')]]);
});
