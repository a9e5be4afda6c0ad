import type { ReviewCase } from '../../../review/engine.ts';

/** The cases as the table and the steps between them follow: the claimed ones first, each once. */
export function orderedQueue(held: readonly ReviewCase[], open: readonly ReviewCase[]): ReviewCase[] {
  const heldIds = new Set(held.map(({ id }) => id));
  return [...held, ...open.filter(({ id }) => !heldIds.has(id))];
}
