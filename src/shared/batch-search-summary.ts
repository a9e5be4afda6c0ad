/*
 * Boils the rows of an index down to figures: rows per status, entities that several rows hit,
 * histograms of hits and scores, tallies per rule, and how file columns went with the outcome.
 * Rows are addressed by zero-based place and entities by their position in `index.entities`, so
 * typed arrays can do the counting. `summarizeBatchSearch` covers the whole index and combines its
 * own pass with the results of the other functions. Row counts and shared entities also accept a
 * list of places, which lets a filtered table get the same figures for its subset.
 */
import {
  type BatchSearchRowCounts,
  type BatchSearchSummary,
  type ContextColumn,
  MAX_HITS_PER_ROW,
  type SharedEntity,
} from './batch-search.ts';
import { allRows, type BatchSearchIndex } from './batch-search-index.ts';
import { cellOf } from './file-profile.ts';
import type { ColumnMapping } from './ipc-contracts/common.ts';
import { BATCH_SEARCH_STATUS_ORDER } from './ipc-contracts/screening.ts';

// The rows are given by their places in the file, in that order.

/** More of them would help nobody. */
export const MAX_SHARED_ENTITIES = 500;

export function countBatchSearchRows(index: BatchSearchIndex, rows = allRows(index)): BatchSearchRowCounts {
  // One counter for each status, in the order of BATCH_SEARCH_STATUS_ORDER; `index.statuses` holds
  // positions in that list.
  const byStatus = BATCH_SEARCH_STATUS_ORDER.map(() => 0);
  const found = new Uint8Array(index.entities.length);
  let hits = 0;
  let uniqueEntities = 0;
  for (const at of rows) {
    byStatus[index.statuses[at]!]!++;
    hits += index.hitCounts[at]!;
    for (let number = 0; number < index.hitCounts[at]!; number++) {
      const entity = index.entityOf(at, number);
      // Adds 1 the first time an entity turns up and 0 after that, because `found` is set right
      // below.
      uniqueEntities += 1 - found[entity]!;
      found[entity] = 1;
    }
  }
  // These names have to follow BATCH_SEARCH_STATUS_ORDER. The cast keeps the compiler from
  // noticing a reordered list, which would put counts under the wrong names.
  const [matched, noHit, skipped, error, notRun, filtered] = byStatus as [
    number,
    number,
    number,
    number,
    number,
    number,
  ];
  return { rows: rows.length, matched, noHit, skipped, error, notRun, filtered, hits, uniqueEntities };
}

/**
 * `compare` comes bound to its collator, so it can be taken off it. Digits are compared as
 * characters here: "R10" sorts before "R2".
 */
const { compare } = new Intl.Collator();

/** The entities that more than one row hit, those of the most rows first, and how many rows hit any of them. */
export function sharedEntities(
  index: BatchSearchIndex,
  limit = MAX_SHARED_ENTITIES,
  rows = allRows(index),
): { shared: SharedEntity[]; sharedRows: number } {
  const { entities, hitCounts } = index;
  const rowCounts = new Uint32Array(entities.length);
  // A row that hits an entity twice counts once.
  const lastRow = new Int32Array(entities.length).fill(-1);
  for (const at of rows) {
    for (let number = 0; number < hitCounts[at]!; number++) {
      const entity = index.entityOf(at, number);
      // All hits of a row are visited in one go, so remembering the last row per entity is enough
      // to spot a repeat. The initial -1 is no valid place.
      if (lastRow[entity] !== at) rowCounts[entity]!++;
      lastRow[entity] = at;
    }
  }

  const ids = [...rowCounts.keys()].filter((entity) => rowCounts[entity]! > 1);
  const byRows = (a: number, b: number) =>
    rowCounts[b]! - rowCounts[a]! || entities[b]!.recordCount - entities[a]!.recordCount;
  // Most are alike in both, and comparing all their ids would take the longest: only the last ones listed need that.
  ids.sort(byRows);
  // The entity in the last listed position, or undefined if there are fewer than `limit`.
  // Everything that ties with it must stay in until ids have decided. With a limit of 2, row
  // counts 5, 3, 3, 3, 2 and equal record counts, the first four are kept, sorted by id among
  // equals, and then cut to two.
  const last = ids[limit - 1];
  const listed = last === undefined ? ids : ids.slice(0, ids.findLastIndex((entity) => byRows(entity, last) <= 0) + 1);
  listed.sort((a, b) => byRows(a, b) || compare(entities[a]!.entityId, entities[b]!.entityId));
  const details = new Map(
    listed.slice(0, limit).map((entity) => [entity, { rowNumbers: [] as number[], rules: new Set<string>() }]),
  );

  // A second pass, since only now is it known which entities are shared. A row counts as soon as
  // it hits any shared entity, even one beyond `limit`, so `isShared` is set before the lookup of
  // details.
  let sharedRows = 0;
  for (const at of rows) {
    let isShared = false;
    for (let number = 0; number < hitCounts[at]!; number++) {
      const entity = index.entityOf(at, number);
      if (rowCounts[entity]! < 2) continue;
      isShared = true;
      const detail = details.get(entity);
      if (!detail) continue;
      // Takes the first three distinct rows, which are the smallest only because places come in
      // ascending order. The look at the last number skips a second hit of the same row.
      if (detail.rowNumbers.length < 3 && detail.rowNumbers.at(-1) !== at + 1) detail.rowNumbers.push(at + 1);
      for (const rule of index.ruleSets[index.rulesOf(at, number)]!) detail.rules.add(rule);
    }
    sharedRows += Number(isShared);
  }
  const shared = Array.from(details, ([entity, { rowNumbers, rules }]) => ({
    ...entities[entity]!,
    rows: rowCounts[entity]!,
    rowNumbers,
    rules: [...rules].sort(),
  }));
  return { shared, sharedRows };
}

/** The ranges in which hits are counted: the last is open, since a row keeps no more hits than `cap`. */
export function hitsPerRowBins(cap = MAX_HITS_PER_ROW): BatchSearchSummary['hitsPerRow'] {
  const ranges: [from: number, to: number][] = [
    [1, 1],
    [2, Math.min(5, cap - 1)],
    [6, cap - 1],
  ];
  // A cap of 100 gives 1, 2–5, 6–99 and 100 or more; a cap of 4 gives 1, 2–3 and 4 or more, as 6–3
  // is dropped. With a cap of 1 the range 1–1 would overlap the open bin, hence the extra test.
  const closed = ranges.filter(([from, to]) => cap > 1 && from <= to).map(([from, to]) => ({ from, to, count: 0 }));
  return [...closed, { from: cap, to: null, count: 0 }];
}

export interface SummaryOptions {
  columnMapping: ColumnMapping;
  contextColumns: readonly string[];
  /** The engine gives hit scores. */
  hitScore: boolean;
}

export function summarizeBatchSearch(
  index: BatchSearchIndex,
  { columnMapping, contextColumns, hitScore }: SummaryOptions,
): BatchSearchSummary {
  const { hits, uniqueEntities } = countBatchSearchRows(index);
  const hitsPerRow = hitsPerRowBins();
  const deciles = Array.from({ length: 10 }, (_, at) => ({ from: at / 10, to: (at + 1) / 10, count: 0 }));
  const corroboration = { one: 0, two: 0, threePlus: 0 };
  const rules = new Map<string, { hits: number; rows: number; alone: number; lastRow: number }>();
  for (let at = 0; at < index.length; at++) {
    const hitCount = index.hitCounts[at]!;
    if (!index.isMatched(at) || hitCount === 0) continue;
    // A row with more hits than were kept has no known total, so it goes to the open bin however
    // few it holds.
    const bin = index.hasMoreHits(at) ? undefined : hitsPerRow.find(({ to }) => to !== null && hitCount <= to);
    (bin ?? hitsPerRow.at(-1)!).count++;
    const score = index.topHitScores[at]!;
    // NaN means no score. A score of 0.456 lands in decile 4; exactly 1 would give 10 and is held
    // at 9.
    if (!Number.isNaN(score)) deciles[Math.min(Math.max(Math.floor(score * 10), 0), 9)]!.count++;
    for (let number = 0; number < hitCount; number++) {
      const fired = index.ruleSets[index.rulesOf(at, number)]!;
      // Hits without any rule are left out, so the three counts may add up to less than the number
      // of hits.
      if (fired.length > 0) corroboration[fired.length === 1 ? 'one' : fired.length === 2 ? 'two' : 'threePlus']++;
      for (const id of fired) {
        const rule = rules.get(id) ?? { hits: 0, rows: 0, alone: 0, lastRow: -1 };
        rules.set(id, rule);
        rule.hits++;
        if (rule.lastRow !== at) rule.rows++;
        rule.lastRow = at;
        if (fired.length === 1) rule.alone++;
      }
    }
  }
  return {
    hitsPerRow,
    topHitScore: hitScore ? deciles : null,
    rules: Array.from(rules, ([id, { hits, rows, alone }]) => ({ id, hits, rows, alone })).sort(
      (a, b) => b.hits - a.hits || compare(a.id, b.id),
    ),
    corroboration,
    entities: sharedEntities(index).shared,
    resolution: {
      hits,
      uniqueEntities,
      records: index.entities.reduce((records, { recordCount }) => records + recordCount, 0),
      sources: new Set(index.entities.flatMap(({ sources }) => sources)).size,
    },
    context: summarizeContext(index, contextColumns),
    fillRates: Object.entries(columnMapping)
      .filter(([, fieldId]) => fieldId !== '')
      .map(([column, fieldId]) => ({
        column,
        fieldId,
        filled: index.inputs.reduce((filled, input) => filled + Number(cellOf(input, column).trim() !== ''), 0),
      })),
  };
}

const MAX_CONTEXT_VALUES = 50;
const SHOWN_CONTEXT_VALUES = 8;

/** How the values of a column went with the outcome. One with many different values tells nothing, and is left out. */
export function summarizeContext(index: BatchSearchIndex, columns: readonly string[]): ContextColumn[] {
  return columns.flatMap((column) => {
    const byValue = new Map<string, { rows: number; matched: number }>();
    for (let at = 0; at < index.length; at++) {
      const value = cellOf(index.inputs[at]!, column).trim();
      if (!value) continue;
      const counts = byValue.get(value) ?? { rows: 0, matched: 0 };
      // Only the first sighting stores the object; later rows change that same object in place.
      if (counts.rows++ === 0) byValue.set(value, counts);
      if (index.isMatched(at)) counts.matched++;
      // Gives up at the 51st different value, without reading the remaining rows.
      if (byValue.size > MAX_CONTEXT_VALUES) return [];
    }
    if (byValue.size === 0) return [];
    const values = Array.from(byValue, ([value, counts]) => ({ value, ...counts })).sort(
      (a, b) => b.rows - a.rows || compare(a.value, b.value),
    );
    // Ten different values would show the eight most frequent and add up the other two in `other`.
    const rest = values.slice(SHOWN_CONTEXT_VALUES);
    const sum = (count: 'rows' | 'matched') => rest.reduce((total, value) => total + value[count], 0);
    const other = rest.length > 0 ? { rows: sum('rows'), matched: sum('matched') } : null;
    return [{ column, values: values.slice(0, SHOWN_CONTEXT_VALUES), other }];
  });
}
