import { log } from '../logger.ts';
import { SaasUnavailableError, saasConfigured, saasField } from './client.ts';

const PAGE_SIZE = 20;
const MAX_PAGES = 25;

/** Reads a list that the account service gives in pages; `what` names it in the log. */
export async function allPages<Entry>(
  what: string,
  readPage: (page: { page: number; pageSize: number }) => Promise<{ entries: Entry[]; total: number }>,
): Promise<Entry[]> {
  const all: Entry[] = [];
  for (let page = 1; page <= MAX_PAGES; page++) {
    const { entries, total } = await readPage({ page, pageSize: PAGE_SIZE });
    all.push(...entries);
    if (entries.length === 0 || all.length >= total) return all;
  }
  log.warn(`[saas] stopped listing ${what} after ${MAX_PAGES} pages - the list may be truncated`);
  return all;
}

/** Nobody signed in, or no service to ask: then there are none. */
export async function unlessUnavailable<Entry>(what: string, read: () => Promise<Entry[]>): Promise<Entry[]> {
  try {
    return await read();
  } catch (error) {
    if (!(error instanceof SaasUnavailableError)) throw error;
    log.info(`[saas] not listing ${what}:`, error.message);
    return [];
  }
}

/** Asks about one thing; null when the account can't see any with this id, and without an id or a service to ask. */
export async function askAbout<Node>(document: string, id: string, more?: object): Promise<Node | null> {
  return saasConfigured && id !== '' ? saasField<Node | null>(document, { id, ...more }) : null;
}
