/*
 * Holds the switch for the weak-link marks and has a worker analyse the records and links while
 * the switch is on, the overlay is offered and the diagram can draw it. Otherwise the request is
 * null. The identity of the request ties an answer to the data it was computed from, so the memo
 * around it matters.
 */
import { useMemo, useState } from 'react';
import type { Entity } from '../../../../shared/record-fields.ts';
import { pairsOf } from '../../../lib/entity-graph.ts';
import { graphJob, useGraphJob } from '../use-graph-job.ts';
import type { ClusterHealthOverlay } from './context.ts';
import type { findWeakPoints } from './find-weak-points.ts';
import { packPairs } from './packed-pairs.ts';

const findInThread = graphJob<typeof findWeakPoints>(
  () => new Worker(new URL('./weak-points-worker.ts', import.meta.url), { type: 'module' }),
);

/** Marks the weak links of what is shown. `isDrawn`: the diagram shown now can do that. */
export function useClusterHealthOverlay(
  { records, edges }: Entity,
  { isOffered, isDrawn }: { isOffered: boolean; isDrawn: boolean },
): ClusterHealthOverlay {
  const [isOn, setIsOn] = useState(false);
  const enabled = isOn && isOffered && isDrawn;
  const request = useMemo(
    () => (enabled ? { input: { recordIds: records.map(({ id }) => id), pairs: packPairs(pairsOf(edges)) } } : null),
    [enabled, records, edges],
  );
  const analyzed = useGraphJob(findInThread, request);
  // An answer to an earlier request is dropped: health stays null until the current one is
  // answered.
  const health = analyzed && analyzed.request === request ? analyzed.result : null;
  return useMemo(() => ({ enabled, setEnabled: setIsOn, health, available: isOffered }), [enabled, health, isOffered]);
}
