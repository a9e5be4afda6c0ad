/*
 * Lists the sample files of a use case and saves them, or just its column names, where the user
 * chooses. A `Download` describes what is offered, and `save` does the rest for both kinds:
 * dialog, remembering the folder, writing.
 */
import type { SampleSaveResult } from '../../shared/ipc-contracts/files.ts';
import { type UseCaseId, useCaseCanonicalHeaders } from '../../shared/use-cases.ts';
import { desktop } from '../desktop.ts';
import { rememberFile, startPath } from '../dialog-folder.ts';
import { t } from '../i18n.ts';
import { buildSampleZip, listSamples } from '../sample-data/sample-files.ts';
import { writeAtomic } from '../write-atomic.ts';
import type { Registry } from './registry.ts';

interface Download {
  title: string;
  name: string;
  filter: string;
  /**
   * A function, so that nothing is built until a path has been chosen.
   */
  content(): string | Promise<Uint8Array>;
}

async function save({ title, name, filter, content }: Download): Promise<SampleSaveResult> {
  // The filter's extension is what follows the last dot of the name: "vandrel-person-headers.csv"
  // gives "csv".
  const savedPath = await desktop().dialogs.save({
    title: t(`main.dialog.${title}`),
    startPath: await startPath(name),
    filters: [{ name: t(`main.fileFilter.${filter}`), extensions: [name.slice(name.lastIndexOf('.') + 1)] }],
  });
  // Cancelling is an ordinary answer, not an error, and leaves the remembered folder as it was.
  if (savedPath === null) return { ok: false, canceled: true };
  // Comes before writing, so the choice is remembered even if the write fails.
  rememberFile(savedPath);
  await writeAtomic(savedPath, await content());
  return { ok: true, savedPath };
}

const zipOf = (useCaseId: UseCaseId): Download => ({
  title: 'downloadSampleFiles',
  name: `vandrel-${useCaseId}-sample-data.zip`,
  filter: 'zip',
  content: () => buildSampleZip(useCaseId),
});

const headerOf = (useCaseId: UseCaseId): Download => ({
  title: 'downloadCsvHeader',
  name: `vandrel-${useCaseId}-headers.csv`,
  filter: 'csvFile',
  content: () => `${useCaseCanonicalHeaders[useCaseId].join(',')}\n`,
});

export function registerSampleDataHandlers({ handle }: Registry): void {
  handle('sampleData.listFiles', (useCaseId) => listSamples(useCaseId));
  handle('sampleData.downloadZip', (useCaseId) => save(zipOf(useCaseId)));
  handle('sampleData.downloadHeader', (useCaseId) => save(headerOf(useCaseId)));
}
