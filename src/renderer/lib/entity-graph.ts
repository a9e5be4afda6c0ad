import { comparable } from '../../shared/column-profile/cell-values.ts';
import { type Record as EntityRecord, entityValueReader, getDisplayFieldValue } from '../../shared/record-fields.ts';
import { Turns } from '../../shared/turns.ts';
import type { SchemaConfig } from '../../shared/use-cases.ts';

export interface Edge {
  a: string;
  b: string;
  rule: string;
}

/** Two linked records, however many rules fired on them. */
export interface AdjacencyPair {
  key: string;
  /** The smaller id by code units. */
  a: string;
  b: string;
  rules: string[];
  primary: string;
}

export interface RecordGroup {
  id: string;
  label: string;
  records: EntityRecord[];
}

/** Stands for the group of the records that have no value. */
export const NO_VALUE = '—';

/** Reads `recordA:recordB:rule`. Only the rule may hold colons itself. */
export function parseEdge(edge: string): Edge | null {
  const first = edge.indexOf(':');
  const second = edge.indexOf(':', first + 1);
  if (first < 1 || second <= first + 1 || second === edge.length - 1) return null;
  return { a: edge.slice(0, first), b: edge.slice(first + 1, second), rule: edge.slice(second + 1) };
}

/** The edges between records that are both kept. */
export function edgesWithin(edges: readonly string[], recordIds: ReadonlySet<string>): string[] {
  return edges.filter((text) => {
    const edge = parseEdge(text);
    return edge && recordIds.has(edge.a) && recordIds.has(edge.b);
  });
}

/** The same for both orders of the two ids. */
export function pairKey(a: string, b: string): string {
  return a < b ? `${a}|${b}` : `${b}|${a}`;
}

export function buildAdjacency(edges: readonly string[]): AdjacencyPair[] {
  const folding = foldEdges(edges);
  for (;;) {
    const { done, value } = folding.next();
    if (done) return value;
  }
}

const EDGES_A_STEP = 2000;

/** In steps, between which the page may do something else: a large entity has 200,000 edges. */
function* foldEdges(edges: readonly string[]): Generator<undefined, AdjacencyPair[]> {
  const rulesByPair = new Map<string, { a: string; b: string; rules: Set<string> }>();
  for (let at = 0; at < edges.length; at++) {
    if (at % EDGES_A_STEP === 0) yield;
    const edge = parseEdge(edges[at]!);
    if (!edge) continue;
    const key = pairKey(edge.a, edge.b);
    const known = rulesByPair.get(key);
    if (known) known.rules.add(edge.rule);
    else {
      const [a, b] = edge.a < edge.b ? [edge.a, edge.b] : [edge.b, edge.a];
      rulesByPair.set(key, { a, b, rules: new Set([edge.rule]) });
    }
  }
  yield;
  const rankOf = localeRanks([...rulesByPair.values()].flatMap(({ a, b }) => [a, b]));
  yield;
  const pairs = Array.from(rulesByPair, ([key, { a, b, rules }]) => {
    const sorted = [...rules].sort();
    return { key, a, b, rules: sorted, primary: sorted[0] ?? '' };
  });
  yield;
  return pairs.sort((x, y) => rankOf.get(x.a)! - rankOf.get(y.a)! || rankOf.get(x.b)! - rankOf.get(y.b)!);
}

/** Each text's place in the locale's order: comparing places is far faster than comparing texts once for every pair. */
function localeRanks(texts: readonly string[]): Map<string, number> {
  const { compare } = new Intl.Collator();
  const ranks = new Map<string, number>();
  let last: string | undefined;
  let rank = 0;
  for (const text of [...new Set(texts)].sort(compare)) {
    if (last !== undefined && compare(last, text) !== 0) rank++;
    ranks.set(text, rank);
    last = text;
  }
  return ranks;
}

/** The pairs of one edge list, made once for all that draw it. Nobody changes them. */
export function pairsOf(edges: readonly string[]): readonly AdjacencyPair[] {
  const known = pairsByEdges.get(edges);
  if (known) return known;
  const pairs = buildAdjacency(edges);
  pairsByEdges.set(edges, pairs);
  return pairs;
}

/** The same without holding up the page. */
export async function pairsInTurns(edges: readonly string[]): Promise<readonly AdjacencyPair[]> {
  const folding = foldEdges(edges);
  const turns = new Turns();
  for (;;) {
    const known = pairsByEdges.get(edges); // others may not have waited
    if (known) return known;
    const { done, value } = folding.next();
    if (done) pairsByEdges.set(edges, value);
    else if (turns.isOver) await turns.next();
  }
}

const pairsByEdges = new WeakMap<readonly string[], readonly AdjacencyPair[]>();

/** Values that a filter finds together, such as "CRM" and "crm", are one group. */
export function groupRecords(records: readonly EntityRecord[], fieldId: string, config: SchemaConfig): RecordGroup[] {
  const groups = new Map<string, RecordGroup>();
  const readValue = entityValueReader(records, config, fieldId);
  for (const record of records) {
    const id = readValue(record) || NO_VALUE;
    const key = comparable(id);
    const group = groups.get(key);
    if (group) group.records.push(record);
    else {
      const label = id === NO_VALUE ? NO_VALUE : getDisplayFieldValue(record, config, fieldId) || id;
      groups.set(key, { id, label, records: [record] });
    }
  }
  return [...groups.values()].sort((x, y) => x.id.localeCompare(y.id));
}

export function recordsById(records: readonly EntityRecord[]): Map<string, EntityRecord> {
  return new Map(records.filter(({ id }) => id).map((record) => [record.id, record]));
}
