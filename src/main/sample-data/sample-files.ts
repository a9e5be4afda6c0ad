/*
 * Finds the sample files of a use case in the resources folder, lists them and packs them into a
 * zip. Both exported functions go through `existing`, so a sample that isn't there shortens the
 * result instead of failing it.
 */
import { readFile, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { zipSync } from 'fflate';
import type { SampleFile } from '../../shared/ipc-contracts/files.ts';
import type { UseCaseId } from '../../shared/use-cases.ts';
import { resourcesDir } from '../program-files.ts';

const SAMPLE_NAMES: Readonly<Record<UseCaseId, readonly string[]>> = {
  person: ['crm.csv', 'newsletter.csv', 'support.csv'],
  company: ['crm.csv', 'erp.csv', 'registry.csv'],
};
/**
 * Goes into the archive only; `listSamples` doesn't mention it.
 */
const DESCRIPTION = 'README.txt';

const sampleDir = join(resourcesDir, 'sample-data');

async function existing(folder: string, names: readonly string[]): Promise<SampleFile[]> {
  const files = names.map(async (name) => {
    const absPath = join(folder, name);
    // Any failure of `stat` counts as a missing file. Its empty array vanishes in `flat`, and the
    // others keep the order of `names`.
    const found = await stat(absPath).catch(() => undefined);
    return found ? [{ name, absPath, sizeBytes: found.size }] : [];
  });
  return (await Promise.all(files)).flat();
}

export function listSamples(useCaseId: UseCaseId, folder = sampleDir): Promise<SampleFile[]> {
  return existing(join(folder, useCaseId), SAMPLE_NAMES[useCaseId]);
}

/** An archive of the sample files and, where there is one, what is to say about them. */
export async function buildSampleZip(useCaseId: UseCaseId, folder = sampleDir): Promise<Uint8Array> {
  const files = await existing(join(folder, useCaseId), [...SAMPLE_NAMES[useCaseId], DESCRIPTION]);
  // A file that disappears after `existing` found it fails the whole archive.
  const entries = files.map(async ({ name, absPath }) => [name, await readFile(absPath)] as const);
  return zipSync(Object.fromEntries(await Promise.all(entries)));
}
