/*
 * Checks the sample files from listing to saving, with real files on disk and only the save dialog
 * replaced. Calls go through a registry as the page's would, while `listSamples` and
 * `buildSampleZip` are also used directly, where a test needs a folder of its own. Each test tells
 * the dialog beforehand which path the user picks, or null for cancelling.
 */
import { cpSync, existsSync, mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { strFromU8, unzipSync } from 'fflate';
import { expect, it, vi } from 'vitest';
import { autoMap } from '../../shared/auto-map.ts';
import { channelOf } from '../../shared/bridge/channel-names.ts';
import type { RequestName } from '../../shared/channels.ts';
import type { SampleFile } from '../../shared/ipc-contracts/files.ts';
import { getUseCaseConfig, USE_CASE_IDS } from '../../shared/use-cases.ts';
import { desktop, provideDesktop } from '../desktop.ts';
import { fileReader } from '../file-reader/file-reader.ts';
import { buildSampleZip, listSamples } from '../sample-data/sample-files.ts';
import type { Shell } from '../shell/shell.ts';
import { HandlerRegistry } from './registry.ts';
import { registerSampleDataHandlers } from './sample-data.ts';

const registry = new HandlerRegistry();
registerSampleDataHandlers(registry);
// biome-ignore lint/suspicious/noExplicitAny: each call has its own answer
const call = (name: RequestName, ...args: unknown[]): Promise<any> => registry.answer(channelOf(name), args);

const folder = process.env.VANDREL_USER_DATA!;
// Only the save dialog is provided, as nothing else of the shell is needed here. It must be in
// place before `desktop()` is asked for it.
provideDesktop({ dialogs: { save: vi.fn() } } as unknown as Shell);
const save = vi.mocked(desktop().dialogs.save);

it.each(USE_CASE_IDS)('ships three files that an import understands by itself: %s', async (useCaseId) => {
  const files: SampleFile[] = await call('sampleData.listFiles', useCaseId);
  expect(files).toHaveLength(3);
  for (const { absPath, sizeBytes } of files) {
    const { columns, totalRows } = await fileReader.ask('profileFile', absPath);
    // No column may come out with an empty mapping, or the user would have to assign it by hand.
    expect(Object.values(autoMap(columns, getUseCaseConfig(useCaseId)))).not.toContain('');
    expect(totalRows).toBeGreaterThan(500);
    // The listed size has to be that of the file itself.
    expect(sizeBytes).toBe(readFileSync(absPath).length);
  }
});

it('saves an archive of what is there', async () => {
  const savedPath = join(folder, 'samples.zip');
  save.mockResolvedValueOnce(savedPath);
  expect(await call('sampleData.downloadZip', 'person')).toEqual({ ok: true, savedPath });
  const entries = unzipSync(readFileSync(savedPath));
  // The order counts, too: the three data files, then the readme.
  expect(Object.keys(entries)).toEqual(['crm.csv', 'newsletter.csv', 'support.csv', 'README.txt']);

  const [crm] = await listSamples('person');
  // A folder with only one of the three files: listing and archive then hold just that one,
  // without failing over the rest or adding a readme.
  mkdirSync(join(folder, 'person'));
  cpSync(crm!.absPath, join(folder, 'person', 'crm.csv'));
  expect(await listSamples('person', folder)).toMatchObject([{ name: 'crm.csv' }]);
  const alone = unzipSync(await buildSampleZip('person', folder));
  expect(Object.keys(alone)).toEqual(['crm.csv']);
  expect(strFromU8(alone['crm.csv']!)).toBe(readFileSync(crm!.absPath, 'utf8'));
});

it('saves the columns of a use case, unless the user cancels', async () => {
  const savedPath = join(folder, 'headers.csv');
  // Null is the dialog's answer when the user cancels. It holds for one call; the next is set up
  // further down.
  save.mockResolvedValueOnce(null);
  expect(await call('sampleData.downloadHeader', 'company')).toEqual({ ok: false, canceled: true });
  expect(existsSync(savedPath)).toBe(false);
  // Even the cancelled call has offered a name, in the folder where the test before saved its
  // archive.
  expect(save).toHaveBeenLastCalledWith(
    expect.objectContaining({ startPath: join(folder, 'vandrel-company-headers.csv') }),
  );

  save.mockResolvedValueOnce(savedPath);
  await call('sampleData.downloadHeader', 'company');
  // One line of column names with a line break at its end, and no rows.
  expect(readFileSync(savedPath, 'utf8')).toBe(
    'company_name,registration_number,street,house_number,postal_code,city,country,lat,lng,source,source_id,recorded_at\n',
  );
});
