import { useEffect, useMemo, useState } from 'react';
import { TableIndex } from '../../../../../shared/column-profile.ts';
import type { DatasetEntity } from '../../../../../shared/dataset-overlap.ts';
import type { EntityRow } from '../../../../../shared/entity-rows.ts';
import type { SchemaConfig } from '../../../../../shared/use-cases.ts';
import { vandrelBridge } from '../../../../lib/bridge.ts';
import { EntityFactsReader } from './entity-facts-reader.ts';
import { findRows, orderedBySize, type RowQuery } from './find-rows.ts';
import type { MatchedEntityRow } from './matched-entity-row.ts';

const NOTHING: ReadonlyMap<string, EntityRow> = new Map();
const NO_ENTITIES: readonly DatasetEntity[] = [];

export interface MatchedRowsOptions {
  profileId: string;
  config: SchemaConfig;
  entities: readonly DatasetEntity[];
  /** Names what the entities are of: rows stay on screen while the same list is read again. */
  listKey: string;
  /** Another one when the entities' records may have changed. */
  version: number;
  query: RowQuery;
  /** How many rows to show. */
  count: number;
}

interface MatchedRows {
  rows: readonly MatchedEntityRow[];
  /** All that the search leaves, once that is known. */
  total: number;
  /** No row can be shown yet. */
  isLoading: boolean;
  /** What is shown is about to change. */
  isRefreshing: boolean;
  /** For a file: all of them, in the order shown. */
  readAll: () => Promise<MatchedEntityRow[]>;
}

interface Found {
  query: RowQuery;
  listKey: string;
  /** There were no entities to search. */
  amongNone: boolean;
  rows: readonly MatchedEntityRow[];
}

/**
 * The rows of a table of entities, whose records are read only for what is shown: all of them for a search and for every
 * order but the one by size.
 */
export function useMatchedRows(options: MatchedRowsOptions): MatchedRows {
  const { profileId, config, entities, listKey, version, query, count } = options;
  const isBySize = query.term === '' && query.column === 'size';
  const reader = useMemo(
    () => new EntityFactsReader((ids) => vandrelBridge().batches.loadEntityRecords(profileId, ids), config),
    [profileId, config],
  );
  const bySize = useMemo(
    () => (isBySize ? orderedBySize(entities, query.dir) : NO_ENTITIES),
    [isBySize, entities, query.dir],
  );
  const wanted = useMemo(() => (isBySize ? bySize.slice(0, count) : entities), [isBySize, bySize, count, entities]);

  const [read, setRead] = useState({ wanted: NO_ENTITIES, facts: NOTHING });
  useEffect(() => {
    const round = new AbortController();
    const ids = wanted.map(({ id }) => id);
    reader
      .read(ids, version, round.signal)
      .catch((error) => {
        if (!round.signal.aborted) console.error('[overlap] failed to load entity records', error);
      })
      // After a failure the rows are shown with what is known.
      .then(() => !round.signal.aborted && setRead({ wanted, facts: reader.facts }));
    return () => round.abort();
  }, [reader, wanted, version]);

  const isRead = read.wanted === wanted;
  const rowsBySize = useMemo(() => (isBySize ? rowsOf(wanted, read.facts) : []), [isBySize, wanted, read.facts]);
  const index = useMemo(
    () => (isBySize || !isRead ? undefined : new TableIndex(rowsOf(wanted, read.facts))),
    [isBySize, isRead, wanted, read.facts],
  );

  const [found, setFound] = useState<Found>();
  useEffect(() => {
    if (!index) return;
    const round = new AbortController();
    findRows(index, query, round.signal).then(
      (rows) => setFound({ query, listKey, amongNone: index.rows.length === 0, rows }),
      () => {}, // only when another query has taken its place
    );
    return () => round.abort();
  }, [index, query, listKey]);
  // A filter that was there before the entities has found nothing yet, which is no answer to show.
  const isOutdated = found && (found.listKey !== listKey || (found.amongNone && entities.length > 0));
  if (found && (isBySize || isOutdated)) setFound(undefined);

  return {
    rows: isBySize ? rowsBySize : (found?.rows.slice(0, count) ?? []),
    total: found ? found.rows.length : entities.length,
    isLoading: !isBySize && !found,
    isRefreshing: !isBySize && found !== undefined && (found.query !== query || !isRead),
    async readAll() {
      await reader.read(
        entities.map(({ id }) => id),
        version,
      );
      const all = new TableIndex(rowsOf(entities, reader.facts));
      return findRows(all, query, new AbortController().signal);
    },
  };
}

function rowsOf(entities: readonly DatasetEntity[], facts: ReadonlyMap<string, EntityRow>): MatchedEntityRow[] {
  return entities.map((entity) => ({ entity, facts: facts.get(entity.id) }));
}
