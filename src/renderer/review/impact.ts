import type { Record as EntityRecord } from '../../shared/record-fields.ts';
import { edgesWithin, pairKey, pairsOf, parseEdge } from '../lib/entity-graph.ts';
import { UnionFind } from '../lib/union-find.ts';

/** Two linked records; a case may name them with a version. */
export interface RecordLink {
  readonly a: string;
  readonly b: string;
}

/** What a decision does to an entity. */
export interface ReviewImpact {
  /** "peel": single records come off. "join": the case asks whether entities belong together. */
  kind: 'none' | 'separate' | 'split' | 'peel' | 'join';
  /** How many records each part has, the largest first; for "join" each entity. */
  parts: number[];
  /** The number of parts with two records or more. */
  groups: number;
}

/** Cases name a record that was submitted again with its version, "r1:2"; entities and their edges never do. */
export function bareRecordId(id: string): string {
  return id.replace(/:\d+$/, '');
}

/** Where more is known of a record, it tells which others were written the same. */
type NamedRecord = Pick<EntityRecord, 'id'> & Partial<EntityRecord>;

/** The same for both orders of a link, with versions or without. */
export function linkPairKey(a: string, b: string): string {
  return pairKey(bareRecordId(a), bareRecordId(b));
}

export function linkKeys(links: readonly RecordLink[]): Set<string> {
  return new Set(links.map(({ a, b }) => linkPairKey(a, b)));
}

/**
 * The parts that an entity's records form once the links are gone, the largest first. What other open cases ask about
 * (`openLinks`) holds nobody together between whom one of these links was.
 */
export function splitComponents(
  records: readonly NamedRecord[],
  edges: readonly string[],
  links: readonly RecordLink[],
  openLinks: readonly RecordLink[] = [],
): string[][] {
  const ids = [...new Set(records.map(({ id }) => id))];
  const positions = new Map(ids.map((id, at) => [id, at]));
  const placed = (pairs: readonly RecordLink[]) =>
    pairs.flatMap(({ a, b }) => {
      const [from, to] = [positions.get(bareRecordId(a)), positions.get(bareRecordId(b))];
      return from === undefined || to === undefined ? [] : [[from, to] as const];
    });
  const pairs = pairsOf(edges);
  const gone = withThoseOfTwins(records, links);
  const [parting, open] = [linkKeys(gone), linkKeys(openLinks)];
  const joined = new UnionFind(ids.length);
  for (const [from, to] of placed(pairs.filter(({ key }) => !parting.has(key) && !open.has(key))))
    joined.join(from, to);
  const parted = placed(gone);
  // Whoever is linked stays rather than whoever may be as well.
  for (const [from, to] of placed([...pairs.filter(({ key }) => open.has(key)), ...openLinks])) {
    const areParted = parted.some(
      ([a, b]) =>
        (joined.areJoined(a, from) && joined.areJoined(b, to)) ||
        (joined.areJoined(a, to) && joined.areJoined(b, from)),
    );
    if (!areParted) joined.join(from, to);
  }
  return joined.groups(ids);
}

/**
 * What is decided about a record holds for all that were written the same, as when a file was imported twice; but not what is
 * decided about one that is told from these.
 */
function withThoseOfTwins(records: readonly NamedRecord[], links: readonly RecordLink[]): RecordLink[] {
  if (links.length === 0) return [];
  const contentByID = new Map(records.map((record) => [record.id, contentOf(record)]));
  for (const [a, b] of links.map((link) => [bareRecordId(link.a), bareRecordId(link.b)] as const))
    if (contentByID.get(a) === contentByID.get(b)) for (const id of [a, b]) contentByID.set(id, id);
  const twins = Map.groupBy(contentByID.keys(), (id) => contentByID.get(id));
  const twinsOf = (id: string) => twins.get(contentByID.get(bareRecordId(id))) ?? [id];
  return links.flatMap((link) => twinsOf(link.a).flatMap((a) => twinsOf(link.b).map((b) => ({ a, b }))));
}

const contents = new WeakMap<NamedRecord, string>();
/** Reviewers see what each click would do, also among thousands of records. */
function contentOf(record: NamedRecord): string {
  const known = contents.get(record);
  if (known !== undefined) return known;
  const { id, source, sourceID, recordedAt, normalized, ...fields } = record;
  const content = Object.keys(fields).length === 0 ? id : JSON.stringify(fields);
  contents.set(record, content);
  return content;
}

/** What removing all of the links does. */
export function analyzeReviewImpact(
  records: readonly Pick<EntityRecord, 'id'>[],
  edges: readonly string[],
  links: readonly RecordLink[],
): ReviewImpact {
  const parts = splitComponents(records, edges, links).map((part) => part.length);
  const groups = parts.filter((size) => size >= 2).length;
  return { kind: kindOf(parts.length, groups), parts, groups };
}

function kindOf(parts: number, groups: number): ReviewImpact['kind'] {
  if (parts < 2) return 'none';
  if (parts > 2) return 'separate';
  return groups === 2 ? 'split' : 'peel';
}

/** One part of a split as an entity of its own, without the links that the decision removes inside it. */
export function componentSubset(
  records: readonly EntityRecord[],
  edges: readonly string[],
  memberIds: readonly string[],
  removed: readonly RecordLink[],
): { records: EntityRecord[]; edges: string[] } {
  const members = new Set(memberIds);
  const removedKeys = linkKeys(removed);
  return {
    records: records.filter(({ id }) => members.has(id)),
    edges: edgesWithin(edges, members).filter((text) => {
      const { a, b } = parseEdge(text)!;
      return !removedKeys.has(pairKey(a, b));
    }),
  };
}
