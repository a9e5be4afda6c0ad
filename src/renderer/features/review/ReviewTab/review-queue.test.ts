import { expect, it } from 'vitest';
import type { ReviewCase } from '../../../review/engine.ts';
import { orderedQueue } from './review-queue.ts';

it('holds each case once, the claimed ones first', () => {
  const cases = (...ids: string[]) => ids.map((id) => ({ id }) as ReviewCase);
  // While they were read, "b" was claimed, and "c" moved from one page to the next.
  const order = orderedQueue(cases('b'), cases('a', 'b', 'c', 'c', 'd'));
  expect(order.map(({ id }) => id)).toEqual(['b', 'a', 'c', 'd']);
});
