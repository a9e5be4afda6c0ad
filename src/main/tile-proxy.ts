import { readFile } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { remember } from '../shared/remember.ts';
import { appDataDir } from './app-data-dir.ts';
import { request } from './internet/request.ts';
import { log } from './logger.ts';
import { TILE_SERVICE_URL } from './service-settings.ts';
import type { ServedResource } from './shell/page-serving.ts';
import { writeAtomic } from './write-atomic.ts';

interface Tile {
  type: string;
  body: Uint8Array;
}

const MEM_LRU_MAX = 512;
const cacheDir = join(appDataDir, 'dud-cache');

/** Least recently used first. */
const memory = new Map<string, Tile>();

const CONTENT_TYPES: Record<string, string> = {
  '.pbf': 'application/x-protobuf',
  '.png': 'image/png',
  '.json': 'application/json',
};
const contentTypeByExt = (path: string) => CONTENT_TYPES[extname(path)] ?? 'application/octet-stream';

/** Tiles and sprites; styles change, and stay in memory only. */
const isCacheable = (path: string) => path.endsWith('.pbf') || path.endsWith('.png');

/** The path on the tile service; null for one that would lead out of the cache's folder. */
function upstreamPath(url: URL): string | null {
  const path = url.pathname.replace(/^\/+|\/+$/g, '');
  return path === '' || path.includes('..') || /[\\\0]/.test(decodeURIComponent(path)) ? null : path;
}

const refuse = (status: number, body: string): ServedResource => ({ status, type: 'text/plain', body });
const serve = (tile: Tile): ServedResource => ({ ...tile, headers: { 'cache-control': 'public, max-age=604800' } });

/** Answers a `dud:` address of the map from memory, from the disk or from the tile service. */
export async function serveTile(address: string): Promise<ServedResource> {
  const url = URL.parse(address);
  let path: string | null = null;
  try {
    path = url && upstreamPath(url);
  } catch {
    // A malformed percent-escape.
  }
  if (!url || path === null) return refuse(400, 'bad request');

  // The service may answer the same path differently for each query.
  const key = path + url.search;
  const isKept = url.search === '' && isCacheable(path);
  const keep = (tile: Tile) => serve(remember(memory, key, tile, MEM_LRU_MAX));
  const known = memory.get(key);
  if (known) return keep(known);
  if (isKept) {
    const body = await readFile(join(cacheDir, path)).catch(() => null);
    if (body) return keep({ type: contentTypeByExt(path), body });
  }
  if (TILE_SERVICE_URL === '') return refuse(502, 'fetch failed');
  try {
    const response = await request(TILE_SERVICE_URL + key);
    if (!response.ok) {
      log.warn(`[dud-proxy] upstream ${response.status} for ${path}`);
      return refuse(response.status, `upstream ${response.status}`);
    }
    const body = await response.bytes();
    if (isKept) {
      writeAtomic(join(cacheDir, path), body).catch((error) => {
        log.warn(`[dud-proxy] cache write failed for ${path}:`, error);
      });
    }
    return keep({ type: response.headers.get('content-type') ?? contentTypeByExt(path), body });
  } catch (error) {
    log.warn(`[dud-proxy] fetch failed for ${path}:`, error);
    return refuse(502, 'fetch failed');
  }
}
