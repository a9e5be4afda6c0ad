/*
 * Maps the name of a job to the function that does it, and derives from that one map the types by
 * which callers are checked. A job takes a single argument, as GraphJobInput reads just the first
 * parameter. Input and result are copied between threads, so they must be plain data.
 */
import { layOutOverlap } from '../AttributeOverlap/lay-out-overlap.ts';
import { analyzeHealthOf, type ClusterHealthFindings } from '../ClusterHealth/cluster-health.ts';
import { placeRecords } from '../DetailedGraph/place-records.ts';
import { matchModelOf } from '../MatchExplainer/match-path.ts';
import { type PackedPairs, unpackPairs } from './packed-pairs.ts';

/** What takes seconds for an entity of thousands of records. */
export const GRAPH_JOBS = {
  place: placeRecords,
  overlap: layOutOverlap,
  health: findWeakPoints,
};

function findWeakPoints({ recordIds, pairs }: { recordIds: string[]; pairs: PackedPairs }): ClusterHealthFindings {
  const { problematicEdges, problematicNodes, counts } = analyzeHealthOf(matchModelOf(recordIds, unpackPairs(pairs)));
  // Picks the members by name, so that nothing else of the analysis is copied to the page.
  return { problematicEdges, problematicNodes, counts };
}

export type GraphJobs = typeof GRAPH_JOBS;
export type GraphJobInput<Name extends keyof GraphJobs> = Parameters<GraphJobs[Name]>[0];
export type GraphJobResult<Name extends keyof GraphJobs> = ReturnType<GraphJobs[Name]>;
