import { useEffect, useMemo, useState } from 'react';
import type { EntityListRow } from '../../../../shared/external-datasets.ts';
import type { SchemaConfig } from '../../../../shared/use-cases.ts';
import { vandrelBridge } from '../../../lib/bridge.ts';
import type { MatchedEntityRow } from '../overlap/matched-entities/matched-entity-row.ts';
import { ListedRows } from './listed-rows.ts';

const TOGETHER_MS = 50;

/** The rows of entities of an instance, whose records are read for those that are shown. */
export function useListedRows(
  entities: readonly EntityListRow[],
  instanceId: string,
  config: SchemaConfig,
): readonly MatchedEntityRow[] {
  const reading = useMemo(() => {
    const listed = new ListedRows((id) => vandrelBridge().external.entity(id, instanceId), config);
    return { listed, end: new AbortController() };
  }, [instanceId, config]);
  useEffect(() => () => reading.end.abort(), [reading]);

  const [reads, setReads] = useState(0);
  useEffect(() => {
    let isWaiting = false;
    // Entities that arrive one after the other are drawn together.
    const onRead = () => {
      if (isWaiting) return;
      isWaiting = true;
      setTimeout(() => {
        isWaiting = false;
        setReads((before) => before + 1);
      }, TOGETHER_MS);
    };
    void reading.listed.read(entities, onRead, reading.end.signal);
  }, [reading, entities]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each read changes a row
  return useMemo(() => entities.map((entity) => reading.listed.rowOf(entity)), [entities, reading, reads]);
}
