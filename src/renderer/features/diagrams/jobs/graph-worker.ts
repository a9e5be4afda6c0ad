import { GRAPH_JOBS } from './graph-jobs.ts';

// The thread that does one job for a diagram, and ends with it.

addEventListener('message', ({ data: { name, input } }) => {
  postMessage(GRAPH_JOBS[name as keyof typeof GRAPH_JOBS](input));
});
