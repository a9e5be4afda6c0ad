import { existsSync } from 'node:fs';
import { readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { z } from 'zod';
import type { CountBySource, SourceOverlapAggregate } from '../../../shared/external-datasets.ts';
import { isObject } from '../../../shared/is-object.ts';
import { parsedJson } from '../../parsed-json.ts';
import { externalInstanceDir } from '../../vandrel/profile-dirs.ts';
import { moveOnto, temporaryPath, writeAtomic } from '../../write-atomic.ts';
import { EntityListReader } from './entity-list/reader.ts';
import type { EntityListCheckpoint } from './entity-list/rows.ts';

const metaSchema = z.object({
  totalCount: z.number(),
  /** In the service's own words. */
  resultTime: z.string().nullable().catch(null),
  /** What made the list. */
  statement: z.string().catch(''),
  /** The instance's own name of the field that the sources are from; null for a list without them. */
  sourceField: z.string().nullable().catch(null),
  completedAt: z.string().catch(''),
});
export type EntityListMeta = z.output<typeof metaSchema>;

const indexSchema = z
  .object({ checkpoints: z.array(z.object({ rowIndex: z.number(), byteOffset: z.number() })) })
  .catch({ checkpoints: [] });

/** As it is: a record of the schema library would leave a source called "__proto__" out. */
const countsSchema = z.custom<CountBySource>(
  (counts) => isObject(counts) && Object.values(counts).every((count) => typeof count === 'number'),
);
const overlapSchema: z.ZodType<SourceOverlapAggregate> = z.object({
  combos: z.array(z.object({ sources: z.array(z.string()), count: z.number() })),
  sourceSizes: countsSchema,
  sourceRecords: countsSchema,
  truncated: z.boolean(),
});

function filesOf(instanceId: string) {
  const folder = externalInstanceDir(instanceId);
  return {
    list: join(folder, 'entities.csv'),
    index: join(folder, 'entities-index.json'),
    overlap: join(folder, 'source-overlap.json'),
    meta: join(folder, 'entities-meta.json'),
  };
}

/** For a list on its way: each has its own, and the next start deletes it when the program is killed. */
export const downloadPath = (instanceId: string) => temporaryPath(filesOf(instanceId).list);

/** A file that is written and waits to take the place of the one before. */
const nextOf = (path: string) => `${path}.part`;

const readJson = async (path: string) => parsedJson(await readFile(path, 'utf8').catch(() => ''));

async function readMeta(path: string): Promise<EntityListMeta | undefined> {
  return metaSchema.safeParse(await readJson(path)).data;
}

/**
 * The new files are all there as soon as the new metadata is, and only have to be renamed. It goes last, so that whoever
 * comes after a program that was killed in between finishes its work.
 */
async function takeOver(instanceId: string): Promise<void> {
  const files = filesOf(instanceId);
  const next = await readMeta(nextOf(files.meta));
  if (!next) return;
  const move = (path: string) =>
    moveOnto(nextOf(path), path).catch((error) => {
      if (error.code !== 'ENOENT') throw error; // it has moved before
    });
  await move(files.list);
  await move(files.index);
  if (next.sourceField === null) await rm(files.overlap, { force: true });
  else await move(files.overlap);
  await move(files.meta);
}

export interface NewList {
  /** The file that was downloaded: it is moved. */
  path: string;
  meta: EntityListMeta;
  checkpoints: readonly EntityListCheckpoint[];
  /** Only of a list with sources. */
  overlap: SourceOverlapAggregate | undefined;
}

async function store(instanceId: string, { path, meta, checkpoints, overlap }: NewList): Promise<void> {
  const files = filesOf(instanceId);
  const writeNext = (file: string, content: object) =>
    writeAtomic(nextOf(file), JSON.stringify(content), { flush: true });
  await takeOver(instanceId);
  await writeNext(files.index, { checkpoints });
  if (overlap) await writeNext(files.overlap, overlap);
  await moveOnto(path, nextOf(files.list));
  try {
    await writeNext(files.meta, meta);
  } catch (error) {
    await rm(nextOf(files.list), { force: true }).catch(() => {});
    throw error;
  }
  await takeOver(instanceId);
}

export interface StoredList {
  readonly meta: EntityListMeta;
  readonly reader: EntityListReader;
}

async function openList(instanceId: string): Promise<StoredList | undefined> {
  await takeOver(instanceId);
  const files = filesOf(instanceId);
  const meta = await readMeta(files.meta);
  // Without its file, a list could never be read, and nobody would ask for a new one.
  if (!meta || !existsSync(files.list)) return undefined;
  const { checkpoints } = indexSchema.parse(await readJson(files.index));
  return { meta, reader: new EntityListReader(files.list, meta.totalCount, checkpoints) };
}

/** Null when it can't be read. */
export async function readOverlap(instanceId: string): Promise<SourceOverlapAggregate | null> {
  return overlapSchema.safeParse(await readJson(filesOf(instanceId).overlap)).data ?? null;
}

/**
 * The lists of entities on disk, one for each cloud instance. A list and what belongs to it are read side by side, and
 * replaced together while nobody reads.
 */
export class StoredLists {
  #opened: { instanceId: string; list: StoredList } | undefined;
  readonly #reads = new Set<Promise<unknown>>();
  #replacement: Promise<void> | undefined;

  /** Nothing when there is no list. */
  async read<Answer>(instanceId: string, use: (list: StoredList) => Promise<Answer>): Promise<Answer | undefined> {
    while (this.#replacement) await this.#replacement.catch(() => {});
    const reading = this.#listOf(instanceId).then((list) => list && use(list));
    this.#reads.add(reading);
    return reading.finally(() => this.#reads.delete(reading));
  }

  /** Fails without a change when the signal comes first. */
  async replace(instanceId: string, next: NewList, signal: AbortSignal): Promise<void> {
    // Asked in the same turn that goes on: of several that have waited, only one may begin.
    while (this.#replacement) await this.#replacement.catch(() => {});
    this.#replacement = Promise.allSettled(this.#reads)
      .then(() => {
        signal.throwIfAborted();
        return store(instanceId, next);
      })
      .finally(() => {
        this.#opened = undefined;
        this.#replacement = undefined;
      });
    return this.#replacement;
  }

  async #listOf(instanceId: string): Promise<StoredList | undefined> {
    if (this.#opened?.instanceId === instanceId) return this.#opened.list;
    const list = await openList(instanceId);
    this.#opened = list && { instanceId, list };
    return list;
  }
}
