import type { ReviewCase } from '../../../review/engine.ts';

/** The cases as the table and the steps between them follow: the claimed ones first, each once. */
export function orderedQueue(held: readonly ReviewCase[], open: readonly ReviewCase[]): ReviewCase[] {
  const ids = new Set<string>();
  // Two pages name the same case when others have left the queue, or come into it, between them.
  return [...held, ...open].filter(({ id }) => !ids.has(id) && ids.add(id));
}
