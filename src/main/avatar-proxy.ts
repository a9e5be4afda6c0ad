/*
 * Serves pictures to the page from a cache on disk, and asks the upstream service when the stored
 * copy is absent or no longer fresh. A picture is kept as a `.bin` file with its bytes and a
 * `.json` file with its metadata; a known absence needs only the latter. Requests for the same
 * picture share one fetch, and a fetch that fails falls back to the old copy. Pruning works apart
 * from this, on the age of the files alone.
 */
import { readdir, readFile, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { appDataDir } from './app-data-dir.ts';
import { type AvatarKind, type AvatarMeta, type AvatarSource, isFresh, resolveAvatarUrl } from './avatar-source.ts';
import { RequestError, request } from './internet/request.ts';
import { log } from './logger.ts';
import type { ServedResource } from './shell/page-serving.ts';
import { writeAtomic } from './write-atomic.ts';

/**
 * `image` is null exactly when `missing` is true.
 */
interface Avatar extends AvatarMeta {
  image: Uint8Array | null;
}

const PRUNE_AFTER_MS = 30 * 24 * 60 * 60 * 1000;
const MAX_IMAGE_BYTES = 524_288;
const cacheDir = join(appDataDir, 'avatar-cache');

/** By kind and cache key: a picture that many rows show is fetched once. */
const inFlight = new Map<string, Promise<Avatar>>();

const cacheFile = ({ kind, cacheKey }: AvatarSource, extension: 'json' | 'bin') =>
  join(cacheDir, kind, `${cacheKey}.${extension}`);

/** Answers an `avatar:` address of the page from the disk, or from the service that has the picture. */
export async function serveAvatar(address: string): Promise<ServedResource> {
  const source = resolveAvatarUrl(address);
  if (!source) return { status: 400, type: 'text/plain', body: 'bad request' };
  const { image, contentType } = await lookup(source);
  if (!image) return { status: 404, type: 'text/plain', body: 'no image' };
  return { type: contentType, body: image, headers: { 'cache-control': 'private, max-age=3600' } };
}

async function lookup(source: AvatarSource): Promise<Avatar> {
  const stored = await readStored(source);
  if (stored && isFresh(stored, Date.now())) return stored;
  const key = `${source.kind}/${source.cacheKey}`;
  let fetching = inFlight.get(key);
  if (!fetching) {
    // Nothing is awaited between the look into the map and the entry, so two callers can't both
    // start a fetch. The entry goes when the fetch settles, and a later lookup can try again.
    fetching = fetchAvatar(source, stored).finally(() => inFlight.delete(key));
    inFlight.set(key, fetching);
  }
  return fetching;
}

async function readStored(source: AvatarSource): Promise<Avatar | null> {
  try {
    const meta: AvatarMeta = JSON.parse(await readFile(cacheFile(source, 'json'), 'utf8'));
    // If either file can't be read, the picture counts as not stored. For a missing one the `.bin`
    // file is not touched, so bytes left from earlier are not served.
    return { ...meta, image: meta.missing ? null : await readFile(cacheFile(source, 'bin')) };
  } catch {
    return null;
  }
}

async function fetchAvatar(source: AvatarSource, stale: Avatar | null): Promise<Avatar> {
  const { kind, upstreamUrl } = source;
  // The stand-by answer for a failure: the old picture whatever its age, or else none. It is not
  // stored, so the next lookup asks the service again.
  const instead = stale ?? { fetchedAt: 0, missing: true, contentType: '', image: null };
  if (upstreamUrl === null) return instead;
  try {
    const response = await answerOf(upstreamUrl, kind);
    // A 404 goes on, since it is a real answer: it is stored as missing and holds for a day. A 500
    // says nothing about the picture and must not replace the old copy.
    if (response && !response.ok && response.status !== 404) {
      log.info(`[avatar] ${kind} lookup answered ${response.status}`);
      return instead;
    }
    const type = (response?.ok && response.headers.get('content-type')) || '';
    // A picture that is too large (null) and a 200 with an HTML page end as missing, too.
    const image = response && type.startsWith('image/') ? await response.bytes() : null;
    const avatar = { fetchedAt: Date.now(), missing: image === null, contentType: image ? type : '', image };
    await store(source, avatar);
    return avatar;
  } catch (error) {
    log.info(`[avatar] ${kind} lookup failed:`, error);
    return instead;
  }
}

/** Null for a picture that is larger than we keep. */
async function answerOf(address: string, kind: AvatarKind): Promise<Response | null> {
  try {
    return await request(address, { maxBytes: MAX_IMAGE_BYTES });
  } catch (error) {
    // Only the size is a lasting answer, stored as missing; other errors go on to `fetchAvatar`,
    // which stores nothing.
    if (!(error instanceof RequestError) || error.code !== 'too-large') throw error;
    log.info(`[avatar] ${kind} image larger than ${MAX_IMAGE_BYTES} bytes, ignored`);
    return null;
  }
}

async function store(source: AvatarSource, { image, ...meta }: Avatar): Promise<void> {
  try {
    // The bytes go first, because `readStored` starts from the metadata. If this write fails, the
    // metadata is not written either and can't announce a picture that isn't there.
    if (image) await writeAtomic(cacheFile(source, 'bin'), image);
    await writeAtomic(cacheFile(source, 'json'), JSON.stringify(meta));
  } catch (error) {
    log.warn('[avatar] cache write failed:', error);
  }
}

/** Pictures that are still shown are fetched again each week; what is older belongs to nobody seen any more. */
export async function pruneAvatarCache(now = Date.now()): Promise<void> {
  let pruned = 0;
  for (const kind of ['logo', 'gravatar'] satisfies AvatarKind[]) {
    const folder = join(cacheDir, kind);
    for (const name of await readdir(folder).catch(() => [])) {
      try {
        const file = join(folder, name);
        // Storing a picture anew resets this time, so the 30 days count from the last write.
        if (now - (await stat(file)).mtimeMs <= PRUNE_AFTER_MS) continue;
        await rm(file);
        pruned++;
      } catch {
        // Left for the next start.
      }
    }
  }
  if (pruned > 0) log.info(`[avatar] pruned ${pruned} old cache files`);
}
