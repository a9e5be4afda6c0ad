import { matchModelOf } from '../MatchExplainer/match-path.ts';
import { analyzeHealthOf, type ClusterHealthFindings } from './cluster-health.ts';
import { type PackedPairs, unpackPairs } from './packed-pairs.ts';

export interface LinkedRecords {
  recordIds: string[];
  pairs: PackedPairs;
}

/** As a thread is asked for it: it leaves out what nobody is shown, which would take long to hand over. */
export function findWeakPoints({ recordIds, pairs }: LinkedRecords): ClusterHealthFindings {
  const { problematicEdges, problematicNodes, counts } = analyzeHealthOf(matchModelOf(recordIds, unpackPairs(pairs)));
  return { problematicEdges, problematicNodes, counts };
}
