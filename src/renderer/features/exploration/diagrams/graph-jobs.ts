/*
 * Maps job names to the functions that do the slow layout and health work. The input and result
 * types are derived from this map, so a new entry brings its own types along.
 */
import { analyzeClusterHealth } from '../../../lib/cluster-health.ts';
import { layOutOverlap } from '../AttributeOverlap/lay-out-overlap.ts';
import { placeRecords } from '../DetailedGraph/place-records.ts';

/** What takes seconds for an entity of thousands of records. */
export const GRAPH_JOBS = {
  place: placeRecords,
  overlap: layOutOverlap,
  // Takes both values in one object, because GraphJobInput reads the first parameter of a job and
  // no other.
  health: ({ records, edges }: { records: readonly { id: string }[]; edges: readonly string[] }) =>
    analyzeClusterHealth(records, edges),
};

export type GraphJobs = typeof GRAPH_JOBS;
export type GraphJobInput<Name extends keyof GraphJobs> = Parameters<GraphJobs[Name]>[0];
export type GraphJobResult<Name extends keyof GraphJobs> = ReturnType<GraphJobs[Name]>;
