import { useEffect, useState } from 'react';
import { pairsInTurns } from '../../lib/entity-graph.ts';

/**
 * How many pairs of records these edges link: the engine names each rule that fired on a pair. Nothing until they are
 * read, which takes its time for a large entity; the last count stays while one that has changed is read.
 */
export function usePairCount(edges: readonly string[] | undefined): number | undefined {
  const [pairs, setPairs] = useState<{ of: readonly string[]; count: number }>();
  const isKnown = pairs?.of === edges;
  useEffect(() => {
    if (isKnown || !edges) return;
    let isWanted = true;
    void pairsInTurns(edges).then(({ length }) => isWanted && setPairs({ of: edges, count: length }));
    return () => {
      isWanted = false;
    };
  }, [isKnown, edges]);
  return pairs?.count;
}
