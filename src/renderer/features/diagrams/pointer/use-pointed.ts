import { useState } from 'react';

/**
 * What is under the pointer. It is gone with the `layout` that it lies in: nobody is told that the pointer has left what a
 * filter has taken away.
 */
export function usePointed<Mark>(layout: unknown): [Mark | null, (mark: Mark | null) => void] {
  const [last, setLast] = useState<{ mark: Mark | null; layout: unknown }>();
  return [last?.layout === layout ? (last?.mark ?? null) : null, (mark) => setLast({ mark, layout })];
}
