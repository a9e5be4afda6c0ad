import { useMemo, useState } from 'react';
import type { Entity } from '../../../../shared/record-fields.ts';
import type { MatchExplainerSelection } from './context.ts';
import { buildMatchModel, connectRecords } from './match-path.ts';

interface Pair {
  a: string | null;
  b: string | null;
}

const NO_PAIR: Pair = { a: null, b: null };

/** The pair after a click on a record: the newest of the two gives way, and a click on A takes it out. */
export function pairAfterClick({ a, b }: Pair, recordId: string): Pair {
  if (recordId === a) return { a: b, b: null };
  if (recordId === b) return { a, b: null };
  return a === null ? { a: recordId, b } : { a, b: recordId };
}

/** Explains how two records of the entity are connected. `isOffered`: the diagram shown now can do that. */
export function useMatchExplainer({ id, records, edges }: Entity, isOffered: boolean): MatchExplainerSelection {
  const [isOn, setIsOn] = useState(false);
  const [picked, setPicked] = useState({ entityId: id, pair: NO_PAIR });
  const pair = picked.entityId === id ? picked.pair : NO_PAIR;
  const enabled = isOn && isOffered;
  // Thousands of records make a large model, which nobody needs until the switch is on.
  const model = useMemo(() => (enabled ? buildMatchModel(records, edges) : null), [enabled, records, edges]);
  const connection = useMemo(() => model && connectRecords(model, pair.a, pair.b), [model, pair]);
  return useMemo(
    () => ({
      enabled,
      setEnabled: setIsOn,
      selectNode: (recordId) =>
        setPicked((before) => ({
          entityId: id,
          pair: pairAfterClick(before.entityId === id ? before.pair : NO_PAIR, recordId),
        })),
      selectEdge: (a, b) => setPicked({ entityId: id, pair: { a, b } }),
      selA: pair.a,
      selB: pair.b,
      connection,
    }),
    [enabled, id, pair, connection],
  );
}
