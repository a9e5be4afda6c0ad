import type { EntityGraph, Member } from './entity-graph.ts';
import type { ReadAhead } from './read-ahead.ts';
import type { Store } from './store.ts';

/** Callers wait so long for the entities that they ask for meanwhile. */
const SLICE_MS = 10;
const PAGE = 500;

type PlaceRow = { arrival: number; id: unknown; entity: string | null };
type ContentRow = { arrival: number; content: string };
type EdgeRow = { later: number; earlier: number };

/** The records by their arrival. */
export type Members = ReadonlyMap<number, Member>;

/** Brings into memory which records there are, who is in which entity and who is linked. */
export async function loadPlaces(
  store: Store,
  { graph, signal }: { graph: EntityGraph; signal: AbortSignal },
): Promise<{ members: Members; unreadable: number }> {
  const members = new Map<number, Member>();
  let unreadable = 0;
  // No id, or that of another record: the text was damaged on the disk. One record must not keep the others from their users.
  const placePage =
    store.prepare<PlaceRow>(`SELECT arrival, iif(json_valid(content), content ->> 'id', NULL) AS id, entity
    FROM records LEFT JOIN members ON record = arrival WHERE arrival > ? ORDER BY arrival LIMIT ${PAGE}`);
  const placesAfter = (last?: PlaceRow) => placePage.all(last?.arrival ?? 0);
  await inSlices(signal, placesAfter, ({ arrival, id, entity }) => {
    if (typeof id !== 'string' || graph.record(id)) {
      unreadable++;
      return;
    }
    const member = graph.register(arrival, id);
    members.set(arrival, member);
    if (entity !== null) graph.load(member, entity);
  });

  const edgePage = store.prepare<EdgeRow>(`SELECT later, earlier FROM edges
    WHERE (later, earlier) > (?, ?) ORDER BY later, earlier LIMIT ${PAGE}`);
  const edgesAfter = (last?: EdgeRow) => edgePage.all(last?.later ?? 0, last?.earlier ?? 0);
  await inSlices(signal, edgesAfter, (edge) => {
    const [later, earlier] = [members.get(edge.later), members.get(edge.earlier)];
    if (later && earlier) graph.loadLink(later, earlier);
  });
  return { members, unreadable };
}

/** Fills the index. Gives the new records that the run before left unlinked. */
export async function loadValues(
  store: Store,
  members: Members,
  { graph, readAhead, signal }: { graph: EntityGraph; readAhead: ReadAhead; signal: AbortSignal },
): Promise<{ member: Member; content: string }[]> {
  const unlinked: { member: Member; content: string }[] = [];
  const contentPage = store.prepare<ContentRow>(
    `SELECT arrival, content FROM records WHERE arrival > ? ORDER BY arrival LIMIT ${PAGE}`,
  );
  const contentsAfter = (last?: ContentRow) => {
    const rows = contentPage.all(last?.arrival ?? 0);
    readAhead.announce(rows.flatMap(({ arrival, content }) => (members.get(arrival)?.entity ? content : [])));
    return rows;
  };
  await inSlices(signal, contentsAfter, ({ arrival, content }) => {
    const member = members.get(arrival);
    if (!member) return;
    if (member.entity) graph.index.add(member.handle, readAhead.valuesOf(content));
    else unlinked.push({ member, content });
  });
  return unlinked;
}

/**
 * Reads page after page, each from behind the last row of the one before, and leaves the process free in between. The
 * next one is read before a page is taken, so that it can be made ready meanwhile.
 */
async function inSlices<Row>(
  signal: AbortSignal,
  readPage: (last: Row | undefined) => Row[],
  take: (row: Row) => void,
): Promise<void> {
  let sliceEnd = performance.now() + SLICE_MS;
  let rows = readPage(undefined);
  while (rows.length > 0) {
    const next = rows.length < PAGE ? [] : readPage(rows.at(-1));
    for (const row of rows) {
      take(row);
      if (performance.now() < sliceEnd) continue;
      await new Promise(setImmediate);
      signal.throwIfAborted();
      sliceEnd = performance.now() + SLICE_MS;
    }
    rows = next;
  }
}
