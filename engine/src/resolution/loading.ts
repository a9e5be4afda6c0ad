import type { RuleBook } from '../matching/rule-book.ts';
import type { Values } from '../matching/texts.ts';
import type { RecordContent } from '../record.ts';
import type { EntityGraph, Member } from './entity-graph.ts';
import type { Store } from './store.ts';

// Each probe of the caller is given up after 250 ms.
const SLICE_MS = 40;
const PAGE = 500;

type RecordRow = { arrival: number; content: string; entity: string | null };
type EdgeRow = { later: number; earlier: number };

/**
 * Brings the records and edges of the file into memory, in slices that leave the process free to answer probes. Gives the
 * new records that the run before left unlinked, and the number of those that can't be read.
 */
export async function loadGraph(
  store: Store,
  { graph, rules, signal }: { graph: EntityGraph; rules: RuleBook; signal: AbortSignal },
): Promise<{ unlinked: { member: Member; values: Values }[]; unreadable: number }> {
  const byArrival = new Map<number, Member>();
  const unlinked: { member: Member; values: Values }[] = [];
  const recordPage =
    store.prepare<RecordRow>(`SELECT arrival, content, entity FROM records LEFT JOIN members ON record = arrival
    WHERE arrival > ? ORDER BY arrival LIMIT ${PAGE}`);
  const recordsAfter = (last?: RecordRow) => recordPage.all(last?.arrival ?? 0);
  let unreadable = 0;
  await inSlices(signal, recordsAfter, ({ arrival, content, entity }) => {
    const record = readContent(content);
    if (!record) {
      unreadable++;
      return;
    }
    const member = graph.register(arrival, record.id);
    const values = rules.values(record);
    byArrival.set(arrival, member);
    if (entity === null) unlinked.push({ member, values });
    else graph.load(member, entity, values);
  });

  const edgePage = store.prepare<EdgeRow>(`SELECT later, earlier FROM edges
    WHERE (later, earlier) > (?, ?) ORDER BY later, earlier LIMIT ${PAGE}`);
  const edgesAfter = (last?: EdgeRow) => edgePage.all(last?.later ?? 0, last?.earlier ?? 0);
  await inSlices(signal, edgesAfter, (edge) => {
    const [later, earlier] = [byArrival.get(edge.later), byArrival.get(edge.earlier)];
    if (later && earlier) graph.loadLink(later, earlier);
  });
  return { unlinked, unreadable };
}

/** Null for a text that was damaged on the disk: one record must not keep the others from their users. */
function readContent(text: string): RecordContent | null {
  try {
    const content: Partial<RecordContent> | null = JSON.parse(text);
    return typeof content?.id === 'string' ? (content as RecordContent) : null;
  } catch {
    return null;
  }
}

/** Reads page after page, each from behind the last row of the one before. */
async function inSlices<Row>(
  signal: AbortSignal,
  readPage: (last: Row | undefined) => Row[],
  take: (row: Row) => void,
): Promise<void> {
  let sliceEnd = performance.now() + SLICE_MS;
  let last: Row | undefined;
  for (;;) {
    const rows = readPage(last);
    for (const row of rows) {
      take(row);
      if (performance.now() < sliceEnd) continue;
      await new Promise(setImmediate);
      signal.throwIfAborted();
      sliceEnd = performance.now() + SLICE_MS;
    }
    if (rows.length < PAGE) return;
    last = rows.at(-1);
  }
}
